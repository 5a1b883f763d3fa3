/** What SQLite's CURRENT_TIMESTAMP writes, in UTC; some writers put a "T", a fraction or a "Z". */
const SQLITE_DATETIME = /^(\d{4})-(\d{2})-(\d{2})[ T](\d{2}):(\d{2}):(\d{2})(?:\.\d+)?Z?$/;

/** Whole Unix seconds; null for a text of another form. */
export function datetimeToUnixSeconds(text: string): number | null {
  const [, ...fields] = SQLITE_DATETIME.exec(text) ?? [];
  if (fields.length === 0) return null;
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0] = fields.map(Number);
  return Date.UTC(year, month - 1, day, hour, minute, second) / 1000;
}
