import { sameList } from '../../../../../shared/values/lists/same-list';
import type { HeldItem } from './held-item';

/**
 * The items as they are now, each that hasn't changed being the same record as before: of hundreds of rows, a view draws again
 * those that have something new to say.
 */
export function keepSame(
  before: ReadonlyMap<string, HeldItem>,
  now: ReadonlyMap<string, HeldItem>,
): ReadonlyMap<string, HeldItem> {
  const kept = [...now].map(([key, item]) => {
    const earlier = before.get(key);
    return [key, earlier && isSameItem(earlier, item) ? earlier : item] as const;
  });
  return sameList([...before], kept, ([keyBefore, itemBefore], [key, item]) => keyBefore === key && itemBefore === item)
    ? before
    : new Map(kept);
}

const isSameItem = (a: HeldItem, b: HeldItem): boolean =>
  isSameRecord({ ...a, files: 0, coming: 0 }, { ...b, files: 0, coming: 0 }) &&
  sameList(a.files, b.files, isSameRecord) &&
  sameList(a.coming, b.coming, isSameRecord);

function isSameRecord(a: object, b: object): boolean {
  const fields = Object.entries(a);
  return fields.length === Object.keys(b).length && fields.every(([name, value]) => Reflect.get(b, name) === value);
}
