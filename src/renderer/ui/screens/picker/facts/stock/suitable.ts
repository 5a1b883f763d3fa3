import type { PickType } from '../../../playlists/editor';
import type { StockFolder, StockItem } from './stock-folders';

/** What may be chosen; null is anything. */
export type Types = readonly PickType[] | null;

export const isSuitable = (types: Types, type: string | null): boolean =>
  types === null || types.some((suitable) => suitable === type);

/** A folder from outside: how much in it may be chosen, and a few pictures of that. */
export interface FolderFace {
  readonly count: number;
  readonly pictures: readonly (string | null)[];
}

/** Null for a folder that has nothing to choose from. What stands beside it in an open folder is shown all the same. */
export function folderFace({ items, folders }: StockFolder, types: Types): FolderFace | null {
  const own = items.filter(({ type }) => isSuitable(types, type));
  const nested = folders.flatMap((folder) => folder.items).filter(({ type }) => isSuitable(types, type));
  const count = own.length + nested.length;
  if (count === 0) return null;
  return { count, pictures: spread(own.length > 0 ? own : nested).map(({ pictureUrl }) => pictureUrl) };
}

/** Four from all over the folder: neighbours look alike. */
function spread(items: readonly StockItem[]): readonly StockItem[] {
  const last = items.length - 1;
  if (last < 4) return items;
  return [0, Math.floor(last / 3), Math.floor((2 * last) / 3), last].flatMap((place) => items[place] ?? []);
}

export const allItems = ({ items, folders }: StockFolder): readonly StockItem[] => [
  ...items,
  ...folders.flatMap((folder) => folder.items),
];

/** Without a query all are found. */
export const findByTitle = <Item extends { readonly title: string }>(
  items: readonly Item[],
  query: string,
): readonly Item[] => items.filter(({ title }) => title.toLowerCase().includes(query.toLowerCase()));
