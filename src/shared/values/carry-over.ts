import { isObject, type JsonRecord, ownMember, setMember } from './json';

/**
 * Makes of `stored` what a change made of `before`: only what differs between `before` and `after` is written, so that
 * members which they don't know stay. A record that tells of another thing than before is taken whole, since what was
 * said of the old file isn't true of the new one.
 */
export function carryOver(before: JsonRecord, after: JsonRecord, stored: JsonRecord): JsonRecord {
  const result = { ...stored };
  for (const name of new Set([...Object.keys(before), ...Object.keys(after)])) {
    const [was, is, held] = [before, after, stored].map((record) => ownMember(record, name));
    if (sameJson(was, is)) continue;
    if (is === undefined) delete result[name];
    else if (isObject(was) && isObject(is) && isObject(held) && !tellsOfAnother(was, is)) {
      setMember(result, name, carryOver(was, is, held));
    } else setMember(result, name, is);
  }
  return result;
}

/** Absent counts as null. */
export function sameJson(one: unknown, other: unknown): boolean {
  return JSON.stringify(one ?? null) === JSON.stringify(other ?? null);
}

function tellsOfAnother(was: JsonRecord, is: JsonRecord): boolean {
  return ['kind', 'source', 'file_id'].some((name) => !sameJson(was[name], is[name]));
}
