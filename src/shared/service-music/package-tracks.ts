import { fileIdFor, itemIdFor } from '../files/stock-files';
import { isObject, nonEmptyString } from '../values/json';
import { totalBytes } from './package-size';
import { normaliseSelection, packageId, packageLabel, type ServiceMusicSelection } from './selection';

/** A track of the brand's service-music feed, as far as its packages read it. */
export interface ServiceMusicFeedItem {
  /** `service_` and the track's slug. */
  readonly id: string;
  readonly tags?: readonly string[];
  /** In bytes; some feeds write it as text. */
  readonly file_size?: number | string | null;
  readonly key?: string | null;
  readonly thumbnail_url?: string | null;
}

export interface ServiceMusicPackage<Item> {
  readonly packageId: string;
  readonly label: string;
  readonly selection: ServiceMusicSelection;
  /** The members, in the feed's order. */
  readonly items: readonly Item[];
  readonly ids: readonly string[];
  readonly totalBytes: number;
}

export interface ServiceMusicPackageDownloads<Item> extends ServiceMusicPackage<Item> {
  /** The ids of all members, as `ids`. */
  readonly all: readonly string[];
  readonly downloaded: readonly string[];
  readonly downloadedItems: readonly Item[];
  readonly downloadedBytes: number;
}

/**
 * The variant of every service-music `files` row. It can't name a package, since a track belongs to several, and it
 * selects rows in databases that exist, so it never changes.
 */
export const VARIANT_ID = 'service_music';

/** Whether a feed item belongs to the selection's package. */
function matches(item: unknown, selection: unknown): boolean {
  if (!isObject(item) || !nonEmptyString(item.id)) return false;
  const { theme, piano, christmas } = normaliseSelection(selection);
  const tags: readonly unknown[] = Array.isArray(item.tags) ? item.tags : [];
  return (
    tags.includes('piano') === piano &&
    tags.includes('christmas') === christmas &&
    (theme === 'all' ? !tags.includes('ambient') : tags.includes(theme))
  );
}

/** The members of the selection's package, in the order given. */
export function filterItems<Item>(items: readonly Item[] | null | undefined, selection: unknown): Item[] {
  return (items ?? []).filter((item) => matches(item, selection));
}

export function resolve<Item extends ServiceMusicFeedItem>(
  items: readonly Item[] | null | undefined,
  selection: unknown,
): ServiceMusicPackage<Item> {
  const members = filterItems(items, selection);
  return {
    packageId: packageId(selection),
    label: packageLabel(selection),
    selection: normaliseSelection(selection),
    items: members,
    ids: members.map(({ id }) => id),
    totalBytes: totalBytes(members),
  };
}

/** The package and how much of it is here, by the ids of the `files` rows whose download is complete. */
export function resolveWithDownloads<Item extends ServiceMusicFeedItem>(
  items: readonly Item[] | null | undefined,
  selection: unknown,
  completedFileIds: ReadonlySet<string> | readonly string[] | null | undefined,
): ServiceMusicPackageDownloads<Item> {
  const resolved = resolve(items, selection);
  const completed = completedFileIds instanceof Set ? completedFileIds : new Set(completedFileIds);
  const downloadedItems = resolved.items.filter(({ id }) => completed.has(fileIdFor(id)));
  return {
    ...resolved,
    all: resolved.ids,
    downloaded: downloadedItems.map(({ id }) => id),
    downloadedItems,
    downloadedBytes: totalBytes(downloadedItems),
  };
}

/** The distinct music keys of the items, in their order. */
export function keysFor(items: readonly ServiceMusicFeedItem[] | null | undefined): string[] {
  return [...new Set((items ?? []).map(({ key }) => key).filter(nonEmptyString))];
}

/** Whether a `files` row holds a service-music track. */
export function isServiceMusicFileId(fileId: unknown): boolean {
  return itemIdFor(fileId)?.startsWith('service_') ?? false;
}

/**
 * The record with which a track is queued for download. The queue keeps `category_id` as the row's variant, and it
 * would first fetch a thumbnail that service music never shows.
 */
export function queuePayload<Item extends ServiceMusicFeedItem>({ thumbnail_url: _, ...track }: Item) {
  return { ...track, category_id: VARIANT_ID };
}
