import { songPackMediaType } from '../files/song-packs';
import type { StoreFile } from '../ipc/catalogue';
import { cell, recordOf, textOrNull } from '../values/json';
import { type ItemFileFacts, itemFileFacts, itemFilesFromWire } from './item-file';
import { resourceOf } from './resource';

/** What an item holds, in the service's own words but for its files. */
export interface ItemContent {
  /** Null where the answer lists none. */
  readonly files: readonly StoreFile[] | null;
  readonly [member: string]: unknown;
}

/** Fails for an answer that speaks of no content. */
export function contentFromWire(body: unknown): ItemContent {
  const content = resourceOf(body, 'content');
  return { ...content, files: Array.isArray(content.files) ? itemFilesFromWire(content.files) : null };
}

/** The item's files, each with what the customer may do with it: the service tells the two apart from each other. */
export function mergeFilesWithAccess(
  contentFiles: readonly StoreFile[] | null,
  accessFiles: readonly unknown[] | null,
): StoreFile[] {
  const grants = new Map((accessFiles ?? []).map(recordOf).map(({ id, access }) => [textOrNull(id), access]));
  grants.delete(null);
  if (!accessFiles || accessFiles.length === 0) return [...(contentFiles ?? [])];
  return (contentFiles ?? []).map((file) => {
    const id = textOrNull(file.id);
    return { ...file, access: cell(grants.has(id) ? grants.get(id) : file.access) };
  });
}

type Titles = 'productTitle' | 'variantTitle' | 'storeTitle';
type FileFacts = Omit<ItemFileFacts, 'id' | 'bytes' | 'mayDownload'> & { readonly fileSize: number | null };
type PatchedFacts = Record<Titles, string | null> & FileFacts;

/** What the service says of a stored file and its item; what it leaves out stays as it is stored. */
export type ContentMetadataPatch = { readonly [Fact in keyof PatchedFacts]?: NonNullable<PatchedFacts[Fact]> };

export function contentMetadataPatch(content: ItemContent, fileId: string): ContentMetadataPatch {
  const { id, bytes, mayDownload, ...file } = itemFileFacts(content.files?.find((listed) => listed.id === fileId));
  const facts: PatchedFacts = {
    productTitle: titleOf(content.product),
    variantTitle: titleOf(content.variant),
    storeTitle: titleOf(content.store),
    ...file,
    mediaType: songPackMediaType(file.filename) ?? file.mediaType,
    fileSize: bytes,
  };
  return Object.fromEntries(Object.entries(facts).filter(([, fact]) => fact !== null));
}

const titleOf = (part: unknown): string | null => textOrNull(recordOf(part).title);
