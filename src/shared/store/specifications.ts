import { recordOf } from '../values/json';

/** One fact that the seller tells of an item, such as its key. */
export interface Specification {
  readonly heading: string | null;
  readonly value: string | null;
  /** The same in codes, which no translation changes. */
  readonly key?: string;
  readonly value_key?: string;
}

/** The service sends some values as numbers, a song's licence number among them. */
function toSpecText(value: unknown): string | null {
  if (typeof value === 'number') return Number.isFinite(value) ? String(value) : null;
  return typeof value === 'string' && value ? value : null;
}

/** Anything but a list holds none. */
export function toSpecifications(rows: unknown): readonly Specification[] {
  if (!Array.isArray(rows)) return [];
  return rows.map(recordOf).map((row) => {
    const key = toSpecText(row.key);
    const valueKey = toSpecText(row.value_key);
    return {
      heading: toSpecText(row.heading),
      value: toSpecText(row.value),
      ...(key !== null && { key }),
      ...(valueKey !== null && { value_key: valueKey }),
    };
  });
}

/** Those that say something. */
export const usableSpecs = <Row extends { readonly heading?: string | null; readonly value?: string | null }>(
  rows: readonly Row[] | null | undefined,
) =>
  (rows ?? []).flatMap((row) => (row.heading && row.value ? [{ ...row, heading: row.heading, value: row.value }] : []));
