import type { JsonRecord } from './json';

/** The members that differ from those before. */
export function changedMembers(after: object, before: object): JsonRecord {
  const known = new Map(Object.entries(before));
  return Object.fromEntries(Object.entries(after).filter(([name, value]) => known.get(name) !== value));
}
