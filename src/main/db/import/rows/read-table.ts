import type { Database } from 'better-sqlite3';

/**
 * Every row, its cells in the order of the wanted columns: null for one that the table lacks. No such table has no rows.
 * They come one by one, as lists: a whole table at once, or cells under their names, would take as long as the import.
 */
export function* readTable(sqlite: Database, table: string, wanted: readonly string[]): Generator<unknown[]> {
  const held = columnsOf(sqlite, table);
  if (!wanted.some((column) => held.includes(column))) return;
  const columns = wanted.map((column) => (held.includes(column) ? `"${column}"` : 'NULL'));
  yield* sqlite
    // An index may be damaged where the table isn't.
    .prepare<[], unknown[]>(`SELECT ${columns.join(', ')} FROM "${table}" NOT INDEXED`)
    .raw()
    .iterate();
}

export function countRows(sqlite: Database, table: string): number {
  if (columnsOf(sqlite, table).length === 0) return 0;
  return sqlite.prepare<[], number>(`SELECT count(*) FROM "${table}"`).pluck().get() ?? 0;
}

/** Empty for a name that no table has. */
export function columnsOf(sqlite: Database, table: string): string[] {
  return sqlite
    .prepare<[string], string>(
      `SELECT held.name FROM sqlite_master, pragma_table_info(sqlite_master.name) AS held
       WHERE sqlite_master.type = 'table' AND sqlite_master.name = ?`,
    )
    .pluck()
    .all(table);
}
