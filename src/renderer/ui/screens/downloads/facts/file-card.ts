import { fileHasSomethingToSay } from '../../../../../shared/files/file-notices';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import type { FileStatus } from '../../../../../shared/files/file-status';
import { toFileUrl } from '../../../../../shared/files/file-url';
import { isImageFile, isSongPackage, isStreamable } from '../../../../../shared/files/media-kinds';
import { SONG_STEMS_MEDIA_TYPE } from '../../../../../shared/files/song-packs';
import { type DownloadQueueState, isOwedStatus } from '../../../window/downloads/queue/queue-state';
import { byFile } from '../../../window/downloads/queue/selectors';
import type { PreviewSource } from '../../../window/previews/card-preview';
import { allFilesOf, type HeldItem, type ItemOrigin, isReplaced } from './held-item';

/** What is happening to a file, and the one thing that can be done about it. */
export interface FileWord {
  readonly word: string;
  readonly isFailure: boolean;
  readonly action: 'Cancel' | 'Resume' | 'Retry';
}

const WORDS: { readonly [Status in FileStatus]?: FileWord } = {
  downloading: { word: 'Downloading', isFailure: false, action: 'Cancel' },
  pending: { word: 'Queued', isFailure: false, action: 'Cancel' },
  paused: { word: 'Paused', isFailure: false, action: 'Resume' },
  failed: { word: 'Failed', isFailure: true, action: 'Retry' },
  cancelled: { word: 'Cancelled', isFailure: false, action: 'Retry' },
};

export const wordOf = ({ status }: DownloadedFile): FileWord | null => (status && WORDS[status]) ?? null;

export const isHere = ({ status, local_path }: DownloadedFile): boolean =>
  status === 'completed' && local_path !== null;

export const hasSomethingToSay = (file: DownloadedFile): boolean =>
  fileHasSomethingToSay({
    banner: isReplaced(file) ? 'seller' : 'none',
    status: file.status,
    contentRemoved: file.content_removed_at !== null,
  });

/** How far it has got: what the queue still knows of an earlier download of the file says nothing of this one. */
export function percentOf(queue: Pick<DownloadQueueState, 'entries'>, { file_id, progress }: DownloadedFile): number {
  const entry = byFile(queue, file_id);
  return entry && isOwedStatus(entry.status) ? entry.percent : (progress ?? 0);
}

export const kindOf = ({ media_type, extension }: DownloadedFile) => ({ mediaType: media_type, extension });

/** In the presenter, on its own. A song plays by its arrangements. */
export const isPlayable = (file: DownloadedFile): boolean =>
  isHere(file) &&
  file.content_removed_at === null &&
  !isSongPackage(kindOf(file)) &&
  file.media_type !== SONG_STEMS_MEDIA_TYPE;

/** A film or a sound may still have to come; a picture is of use only once it is here. */
export const canJoinPlaylist = (file: DownloadedFile): boolean =>
  isStreamable(kindOf(file)) || (isImageFile(kindOf(file)) && isHere(file));

/** What its card plays: the clip, and where the whole file is the operator's to hear, that. Null where there is nothing. */
export function previewOf(file: DownloadedFile, origin: ItemOrigin): PreviewSource | null {
  if (!isStreamable(kindOf(file))) return null;
  const endpoint = file.preview_endpoint || null;
  const whole = endpoint || origin === 'store' || !isHere(file) ? null : file.local_path;
  const local = toFileUrl(file.preview_local_path || whole) || null;
  return local || endpoint ? { fileId: file.file_id, local, endpoint } : null;
}

/** A file that gives no cause for words is shown by its item's name, as what it is to the operator. */
export interface Face {
  readonly title: string;
  readonly durationSeconds: number | null;
  /** Each upload of a playlist goes on its own. */
  readonly isDeletedAlone: boolean;
}

export function facesOf(item: HeldItem): ReadonlyMap<string, Face> {
  const all = allFilesOf(item);
  const isUpload = item.origin === 'cloud_playlist';
  if (!isUpload && all.length !== 1) return new Map();
  const faces = all.flatMap((file): [string, Face][] => {
    const title = faceTitle(file, item);
    const isMedia = ['video', 'audio', 'image'].some((kind) => kind === file.media_type);
    if (!title || !isMedia || !isHere(file) || hasSomethingToSay(file)) return [];
    const durationSeconds = file.media_type === 'image' ? null : file.duration_seconds;
    return [[file.file_id, { title, durationSeconds, isDeletedAlone: isUpload }]];
  });
  return new Map(faces);
}

function faceTitle({ filename, media_type }: DownloadedFile, item: HeldItem): string | null {
  if (item.origin === 'cloud_playlist') return filename;
  if (item.origin === 'stock') return item.productTitle;
  return media_type === 'video' ? (item.variantTitle ?? item.productTitle) : null;
}
