import type { Database } from 'better-sqlite3';

/** A row under the names of its columns. */
export type Cells = Record<string, unknown>;

/**
 * Every row, with all the wanted columns: null for one that the table lacks. No such table has no rows. Each row is the
 * same record, filled anew: keeping a whole table would take the garbage collector longer than the import takes.
 */
export function* readTable(sqlite: Database, table: string, wanted: readonly string[]): Generator<Cells> {
  const held = columnsOf(sqlite, table);
  if (!wanted.some((column) => held.includes(column))) return;
  const columns = wanted.map((column) => (held.includes(column) ? `"${column}"` : 'NULL'));
  const rows = sqlite.prepare<[], unknown[]>(`SELECT ${columns.join(', ')} FROM "${table}"`).raw();
  const row: Cells = {};
  for (const cells of rows.iterate()) {
    for (let index = 0; index < wanted.length; index += 1) row[wanted[index] ?? ''] = cells[index];
    yield row;
  }
}

export function countRows(sqlite: Database, table: string): number {
  if (columnsOf(sqlite, table).length === 0) return 0;
  return sqlite.prepare<[], number>(`SELECT count(*) FROM "${table}"`).pluck().get() ?? 0;
}

/** Empty for a name that no table has. */
function columnsOf(sqlite: Database, table: string): string[] {
  return sqlite
    .prepare<[string], string>(
      `SELECT held.name FROM sqlite_master, pragma_table_info(sqlite_master.name) AS held
       WHERE sqlite_master.type = 'table' AND sqlite_master.name = ?`,
    )
    .pluck()
    .all(table);
}
