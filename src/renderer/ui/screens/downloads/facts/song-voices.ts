import type { DownloadedFile } from '../../../../../shared/files/file-row';
import { isArriving } from '../../../../../shared/files/file-status';
import { SONG_STEMS_MEDIA_TYPE } from '../../../../../shared/files/song-packs';
import type { FullMixState } from '../../../../../shared/ipc/songs';
import { filesPercent } from '../../../window/downloads/queue/percent';
import { hasSomethingToSay } from './file-card';
import { isReplaced, isSongPack } from './held-item';

/** Which control of a song's panel speaks for one of its files; null while the file goes without words. */
export type Voice = 'update' | 'full-mix' | 'card' | null;

/** A paused or failed file keeps its own card, with its way on. */
export function voiceOf(file: DownloadedFile, offersFullMix: boolean): Voice {
  if (isSongPack(file) && (isReplaced(file) || isBeingUpdated(file))) return 'update';
  if (offersFullMix && file.media_type === SONG_STEMS_MEDIA_TYPE && isArriving(file) && !file.held_copy)
    return 'full-mix';
  return hasSomethingToSay(file) ? 'card' : null;
}

const isBeingUpdated = (file: DownloadedFile): boolean => isArriving(file) && file.needs_refresh === 1;

/** What the panel offers of the Full mix: to fetch it, how far it has got, or to remove it. */
export type FullMixControl = 'offer' | 'progress' | 'remove' | null;

export function fullMixControl(files: readonly DownloadedFile[], mix: FullMixState): FullMixControl {
  const voices = files
    .filter(({ media_type }) => media_type === SONG_STEMS_MEDIA_TYPE)
    .map((file) => voiceOf(file, true));
  if (voices.some((voice) => voice === 'update' || voice === 'card')) return null;
  if (mix.kind === 'here') return 'remove';
  return mix.kind === 'downloading' || voices.includes('full-mix') ? 'progress' : 'offer';
}

/** The seller has replaced the song: an offer, or how far the update has got, in per cent, all packs together. */
export type SongUpdate = 'available' | number | null;

export interface SongUpdateFacts {
  readonly files: readonly DownloadedFile[];
  /** The packs of the update that was begun here, in the order in which they come. */
  readonly begun: readonly string[];
  /** How far the download queue has got with a file. */
  readonly percentOf: (file: DownloadedFile) => number;
}

export function songUpdateOf({ files, begun, percentOf }: SongUpdateFacts): SongUpdate {
  const packs = files.filter(isSongPack);
  const together = (parts: readonly DownloadedFile[]) =>
    filesPercent(
      parts.map((file) => ({
        percent: isBeingUpdated(file) ? percentOf(file) : hasLanded(file) ? 100 : 0,
        fileSize: file.file_size,
      })),
    );
  const planned = begun.flatMap((fileId) => packs.filter(({ file_id }) => file_id === fileId));
  const next = planned.find((file) => !hasLanded(file));
  if (planned.length === begun.length && next && isBeingUpdated(next)) return together(planned);
  const moving = packs.filter(isBeingUpdated);
  if (moving.length > 0) return together(moving);
  return packs.some(isReplaced) ? 'available' : null;
}

const hasLanded = (file: DownloadedFile): boolean => file.status === 'completed' && !isReplaced(file);

/** The packs to fetch, the song itself first: its stems would land in a folder that is about to be replaced. */
export const packsToUpdate = (files: readonly DownloadedFile[]): readonly DownloadedFile[] => {
  const replaced = files.filter((file) => isSongPack(file) && isReplaced(file));
  const isStems = ({ media_type }: DownloadedFile) => Number(media_type === SONG_STEMS_MEDIA_TYPE);
  return replaced.sort((a, b) => isStems(a) - isStems(b));
};
