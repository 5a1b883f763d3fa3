import type { Database } from 'better-sqlite3';
import { attempt } from '../../../../shared/values/attempt';
import { PREVIOUS } from './previous-tables';

/** Tables that an import leaves behind on purpose. */
const DROPPED_TABLES = ['schema_version', 'stores_cache'];

/** The tables, and the columns as `table.column`, that hold something which no import knows of. */
export function unknownContent(source: Database): string[] {
  const known = new Map<string, readonly string[]>();
  for (const { from, columns, dropped } of Object.values(PREVIOUS)) {
    known.set(from, [...(known.get(from) ?? []), ...columns, ...dropped]);
  }
  const holds = (table: string, condition: string) =>
    source.prepare<[], 0 | 1>(`SELECT EXISTS (SELECT 1 FROM "${table}" NOT INDEXED WHERE ${condition})`).pluck().get();
  const columnsOf = source.prepare<[string], { name: string; usual: string | null }>(
    'SELECT name, dflt_value AS usual FROM pragma_table_info(?)',
  );
  const unknownIn = (table: string): string[] => {
    const expected = known.get(table);
    if (!expected) return holds(table, 'true') ? [table] : [];
    return (
      columnsOf
        .all(table)
        .filter(({ name }) => !expected.includes(name))
        // What the schema itself wrote into every row says nothing.
        .filter(({ name, usual }) => holds(table, `"${name}" IS NOT NULL AND "${name}" IS NOT (${usual ?? 'NULL'})`))
        .map(({ name }) => `${table}.${name}`)
    );
  };
  const tables = source
    .prepare<[], string>("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite!_%' ESCAPE '!'")
    .pluck()
    .all();
  return (
    tables
      .filter((table) => !DROPPED_TABLES.includes(table))
      // One that can't be read may hold anything.
      .flatMap((table) => attempt(() => unknownIn(table), [table]))
  );
}
