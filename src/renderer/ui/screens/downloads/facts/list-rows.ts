/*
 * Turns held items and own media into the rows of one list, at the root or inside an open folder.
 * The rows are gathered for the place that is open, then filtered by the search text and sorted,
 * so grouping needs no order of its own. At the root, stock items collapse into folders by
 * category unless a search is on, and own media collapse into one folder. The folder key of a row
 * is the same value that comes back as `folder` when it is opened.
 */
import { MY_MEDIA_TITLE } from '../../../../../shared/customer-copy/files';
import type { MyMediaHeldItem } from '../../../../../shared/ipc/user-media';
import { VARIANT_ID as SERVICE_MUSIC } from '../../../../../shared/service-music/package-tracks';
import { FEATURE_NAME } from '../../../../../shared/service-music/selection';
import { capitalised } from '../../../../../shared/values/texts/capitalised';
import { counted } from '../../../../../shared/words/counted';
import { formatFileSize } from '../../../../../shared/words/file-size';
import { bytesOf, type HeldItem, landedAt } from './held-item';
import { mediaFolderLine, mediaKeyOf, mediaNameOf } from './my-media';

export type SortOrder = 'az' | 'latest';

/** One row of the list. `key` is the item, or the folder, that a press opens. */
export type ListRow = { readonly key: string; readonly title: string; readonly latest: number } & (
  | { readonly kind: 'item'; readonly item: HeldItem }
  | { readonly kind: 'media'; readonly media: MyMediaHeldItem }
  | { readonly kind: 'stock-folder' | 'media-folder'; readonly line: string }
  | { readonly kind: 'service-music' }
);

export interface ListFacts {
  /**
   * May be an iterator that can be read once, so rootRows copies it into an array before filtering
   * it three times.
   */
  readonly items: Iterable<HeldItem>;
  readonly media: readonly MyMediaHeldItem[];
  /** The open folder; null at the root. */
  readonly folder: string | null;
  readonly search: string;
  readonly order: SortOrder;
  /** The music before and after a service is one thing, and no folder of tracks. */
  readonly hasServiceMusic: boolean;
  readonly titleOf: (categoryId: string) => string;
}

/**
 * Tested before any category, so this value can't serve as the id of a stock folder.
 */
export const MY_MEDIA = 'my-media';
export { SERVICE_MUSIC };

/**
 * Stands in for the category of a stock item whose variantId is null, so that it still gets a
 * folder that can be opened.
 */
const UNCATEGORISED = 'uncategorised';

/** Letters only, whatever their case or accents. */
const { compare } = new Intl.Collator(undefined, { sensitivity: 'base' });

export function listRows(facts: ListFacts): readonly ListRow[] {
  const { folder, search, order } = facts;
  // Text of nothing but spaces becomes '', which every row includes, so it counts as no search and
  // the folders stay.
  const query = search.trim().toLowerCase();
  const rows =
    folder === MY_MEDIA ? facts.media.map(mediaRow) : folder === null ? rootRows(facts, query) : inFolder(facts);
  const byTitle = (a: ListRow, b: ListRow) => compare(a.title, b.title);
  // The filter makes a new array, so sorting in place touches nothing of the caller's. Rows with
  // equal `latest` fall back to their titles.
  return rows
    .filter((row) => searchedText(row).toLowerCase().includes(query))
    .sort(order === 'latest' ? (a, b) => b.latest - a.latest || byTitle(a, b) : byTitle);
}

/** A search looks into the folders of the stock library. */
function rootRows({ items, media, hasServiceMusic, titleOf }: ListFacts, query: string): ListRow[] {
  const all = [...items];
  // An item goes into exactly one of the three groups below. Without hasServiceMusic no item
  // passes here, and these tracks join the stock items under their own category.
  const isServiceMusic = (item: HeldItem) => hasServiceMusic && categoryOf(item) === SERVICE_MUSIC;
  const music = all.filter(isServiceMusic);
  const stock = all.filter((item) => item.origin === 'stock' && !isServiceMusic(item));
  const others = all.filter((item) => item.origin !== 'stock');
  return [
    ...(music.length > 0 ? [serviceMusicRow(music)] : []),
    ...(query ? stock.map(itemRow) : stockFolders(stock, titleOf)),
    ...others.map(itemRow),
    ...(media.length > 0 ? [mediaFolder(media)] : []),
  ];
}

const inFolder = (facts: ListFacts): ListRow[] => itemsInFolder(facts).map(itemRow);

/**
 * Items that aren't from stock have the category null, so a null folder yields those items and not
 * an empty list.
 */
export const itemsInFolder = ({ items, folder }: Pick<ListFacts, 'items' | 'folder'>): readonly HeldItem[] =>
  [...items].filter((item) => categoryOf(item) === folder);

/** The folder of a stock item; null for any other. */
const categoryOf = ({ origin, variantId }: HeldItem): string | null =>
  origin === 'stock' ? (variantId ?? UNCATEGORISED) : null;

const itemRow = (item: HeldItem): ListRow => ({
  kind: 'item',
  key: item.key,
  title: item.title,
  latest: landedAt(item),
  item,
});

const mediaRow = (media: MyMediaHeldItem): ListRow => ({
  kind: 'media',
  key: mediaKeyOf(media),
  title: mediaNameOf(media),
  latest: media.addedAt,
  media,
});

/**
 * The 0 keeps an empty list from giving -Infinity.
 */
const latestOf = (items: readonly HeldItem[]) => Math.max(0, ...items.map(landedAt));

const serviceMusicRow = (tracks: readonly HeldItem[]): ListRow => ({
  kind: 'service-music',
  key: SERVICE_MUSIC,
  title: FEATURE_NAME,
  latest: latestOf(tracks),
});

/**
 * Needs at least one item, or `latest` would be -Infinity; rootRows adds the folder when there is
 * media.
 */
const mediaFolder = (media: readonly MyMediaHeldItem[]): ListRow => ({
  kind: 'media-folder',
  key: MY_MEDIA,
  title: MY_MEDIA_TITLE,
  latest: Math.max(...media.map(({ addedAt }) => addedAt)),
  line: mediaFolderLine(media),
});

/**
 * Groups the items by category, one folder for each distinct id. `stock` has to be an array, since
 * it is read again for every category. Sea with 20 MB and Sky with 10 MB in motion_films give one
 * row, "2 items - 30 MB", dated by the later of the two.
 */
function stockFolders(stock: readonly HeldItem[], titleOf: ListFacts['titleOf']): ListRow[] {
  const categories = new Set(stock.map((item) => categoryOf(item) ?? UNCATEGORISED));
  return [...categories].map((key) => {
    const items = itemsInFolder({ items: stock, folder: key });
    const bytes = bytesOf(items.flatMap(({ files }) => files));
    return {
      kind: 'stock-folder',
      key,
      title: titleOf(key),
      latest: latestOf(items),
      line: `${counted(items.length, 'item')} - ${formatFileSize(bytes)}`,
    };
  });
}

/**
 * Folders, service music and own media are found by title alone. An item is also found by its
 * product, variant, store and key; empty fields are dropped, and the space between keeps one field
 * from running into the next.
 */
function searchedText(row: ListRow): string {
  if (row.kind !== 'item') return row.title;
  const { title, productTitle, variantTitle, storeTitle, musicKey } = row.item;
  return [title, productTitle, variantTitle, storeTitle, musicKey].filter(Boolean).join(' ');
}

/** The title of a folder whose own title isn't known, as without a network: "Motion Backgrounds". */
export const titleFromId = (categoryId: string): string =>
  categoryId.split(/[_-]+/).filter(Boolean).map(capitalised).join(' ');

/** Whether the folder still has something in it; one that was emptied is left. */
export const hasFolder = ({ items, media, folder }: Pick<ListFacts, 'items' | 'media' | 'folder'>): boolean =>
  folder === MY_MEDIA ? media.length > 0 : itemsInFolder({ items, folder }).length > 0;
