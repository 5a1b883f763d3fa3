import { isObject, type JsonRecord, nonEmptyString, recordOf } from '../values/json';

/** The items of the stock library by their ids, in the order of its feed. */
export type StockCatalogue = ReadonlyMap<string, JsonRecord>;

export function buildStockCatalogue(feed: unknown): StockCatalogue {
  const categories = recordsIn(recordOf(feed).categories);
  const folders = categories.flatMap((category) => [category, ...recordsIn(category.sub_folders)]);
  const items = folders.flatMap(({ items }) => recordsIn(items));
  return new Map(items.flatMap((item) => (nonEmptyString(item.id) ? [[item.id, item]] : [])));
}

/** The records of a list; whatever else it holds is left out. */
export const recordsIn = (list: unknown): readonly JsonRecord[] => (Array.isArray(list) ? list.filter(isObject) : []);
