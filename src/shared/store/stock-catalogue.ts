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

/** What the folders of the stock library are called, by each id that files are kept under: a folder's own may be another. */
export function stockFolderTitles(feed: unknown): ReadonlyMap<string, string> {
  const titled = recordsIn(recordOf(feed).categories).flatMap((category) => {
    const items = [category, ...recordsIn(category.sub_folders)].flatMap(({ items }) => recordsIn(items));
    const ids = new Set([category.id, ...items.map(({ category_id }) => category_id)]);
    const { title } = category;
    return nonEmptyString(title) ? [...ids].filter(nonEmptyString).map((id) => [id, title] as const) : [];
  });
  return new Map(titled);
}
