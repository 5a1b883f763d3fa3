import type { DownloadedFile } from '../../files/file-row';
import { editionUrl, toFileUrl } from '../../files/file-url';
import type { SlideRow } from './slide-row';

/** Where a preview within a card or panel plays from; "mint" first asks the service for an address. */
export type InCardPreviewSource =
  | { readonly kind: 'source'; readonly url: string }
  | { readonly kind: 'mint'; readonly endpoint: string }
  | { readonly kind: 'none' };

export function slideInCardPreviewSource(row: SlideRow): InCardPreviewSource {
  const { preview_local_path: clip, preview_endpoint: endpoint, local_path: file } = row;
  if (clip) return { kind: 'source', url: toFileUrl(clip) };
  if (endpoint && /^https?:/.test(endpoint)) return { kind: 'source', url: endpoint };
  if (endpoint && row.media_type !== 'image') return { kind: 'mint', endpoint };
  return file ? { kind: 'source', url: editionUrl(file, row.content_hash) } : { kind: 'none' };
}

/** Whether a preview plays the store's clip, rather than the file itself. */
export const slideHasPreviewClip = (row: SlideRow): boolean => Boolean(row.preview_local_path || row.preview_endpoint);

/** Whether the slide's picture offers to play. */
export function slidePosterIsPlayable(row: SlideRow): boolean {
  if (row.media_type !== 'video' && row.media_type !== 'audio') return false;
  if (slideHasPreviewClip(row)) return true;
  const isHere = row.availability_status === null || row.availability_status === 'available';
  return isHere && Boolean(row.local_path || row.preview_image_path);
}

/** A file on this computer that a window can read itself. */
export interface LocalMedia {
  readonly fileId: string;
  readonly url: string;
}

/** A sound that came without its length: it would count for nothing in the playlist's. */
export const unmeasuredAudio = (row: SlideRow): LocalMedia | null =>
  row.media_type === 'audio' && !row.duration_seconds ? localMedia(row) : null;

/** A film that came without a picture. */
export const unpicturedVideo = (row: SlideRow): LocalMedia | null =>
  row.media_type === 'video' && !row.preview_image_path ? localMedia(row) : null;

/** The picture itself, where it came without a smaller one. */
export const ownPictureUrl = ({
  media_type: type,
  local_path: path,
  content_hash: hash,
}: Pick<DownloadedFile, 'media_type' | 'local_path' | 'content_hash'>): string | null =>
  type === 'image' && path ? editionUrl(path, hash) : null;

export const slidePictureUrl = (row: SlideRow): string | null =>
  toFileUrl(row.preview_image_path) || ownPictureUrl(row);

function localMedia({ file_id: fileId, local_path, content_hash, file_status: status }: SlideRow): LocalMedia | null {
  const url = editionUrl(local_path, content_hash);
  return fileId && status === 'completed' && url.startsWith('file:') ? { fileId, url } : null;
}

/** A file's card names the file, not its slide. */
export const slideFileName = (row: SlideRow): string => row.file_title ?? row.custom_title ?? 'File';
