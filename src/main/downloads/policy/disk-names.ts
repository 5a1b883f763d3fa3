import { join } from 'node:path';

/**
 * The names of what is downloaded. Those of files that customers have were made by the same rules, so a real name always
 * comes out as it did.
 */
const MAX_CHARACTERS = 200;
/** What a disk takes, less the longest ending of a file's scratch names. */
const MAX_BYTES = 255 - '.landing'.length;

/** One name within a folder, whatever the service sends: never a path, the folder itself or the one above. */
export function sanitiseFilename(name: string): string {
  const clean = name
    .replace(/[<>:"/\\|?*]/g, '_')
    .replace(/\s+/g, ' ')
    .replace(/\p{Cc}/gu, '_')
    .trim();
  if (/^\.*$/.test(clean)) return '_'.repeat(Math.max(1, clean.length));
  if (fits(clean)) return clean;
  const extension = /\.\w{1,10}$/.exec(clean)?.[0] ?? '';
  let stem = clean.slice(0, MAX_CHARACTERS - extension.length);
  while (!fits(stem + extension)) stem = stem.slice(0, -1);
  return stem + extension;
}

const fits = (name: string): boolean => name.length <= MAX_CHARACTERS && Buffer.byteLength(name) <= MAX_BYTES;

/** The name that a file is kept under, as the store gives it. */
export function fileNameOf({
  filename,
  extension,
}: {
  readonly filename: string | null;
  readonly extension: string | null;
}): string {
  return sanitiseFilename(filename || `file.${extension || 'bin'}`);
}

/** A stock file is named after its title, which has no extension. */
export const stockFileName = (title: string, extension: string | null): string =>
  sanitiseFilename(`${title}.${extension ?? 'mp4'}`);

/** All stock files lie together: each belongs to no item but itself. */
export const stockFolderIn = (downloadsRoot: string): string => join(downloadsRoot, 'stock');

/** The clips of items whose files aren't here. */
export const previewsFolderIn = (downloadsRoot: string): string => join(downloadsRoot, 'previews');

export interface FolderItem {
  /** The word for the item that whoever queues it knows; folders of customers are named "undefined" for none. */
  readonly type: string | undefined;
  readonly productId: string;
  readonly variantId: string | null;
  readonly title: string | null;
}

/** An item's folder below that of all downloads. */
export function itemFolderSegments({ type, productId, variantId, title }: FolderItem, lapses: boolean): string[] {
  return [
    lapses ? 'subscription' : 'library',
    sanitiseFilename(`${type}_${variantId || productId}`),
    sanitiseFilename(title || productId),
  ];
}

/** Where a transfer writes until its file is whole. */
export const tempPathFor = (localPath: string): string => `${localPath}.tmp`;
/** Where the previous copy stands while a new one takes its name. */
export const asidePathFor = (localPath: string): string => `${localPath}.old`;
/** Where a song's pack is unpacked. */
export const landingPathFor = (localPath: string): string => `${localPath}.landing`;
