import { isDiskFull } from '../../../shared/files/disk-full';
import { isInFlight } from '../../../shared/files/file-status';
import { selectSongPacks, songPackKindOf } from '../../../shared/files/song-packs';
import type { FullMixState } from '../../../shared/ipc/songs';
import { reasonOf } from '../../../shared/log';
import { itemFileFacts } from '../../../shared/store/item-file';
import { clampLevel } from '../../../shared/values/clamp-level';
import type { FileRow } from '../../db/schema';
import { isHere, isSongPackage, landedPackage, stemsOf } from '../library/song-files';
import { type FullMixPorts, type SongInStore, withId, withoutId } from './ports';

/**
 * The Full mixes of the songs on this computer: their stems are a download of their own, which lands within the song's
 * package. Each is asked for by its package's file, and only once that is here. Only `request` fails.
 */
export interface FullMixes {
  state(packageFileId: string): FullMixState;
  /** Answers whether the Full mix is here or on its way then. */
  download(packageFileId: string): Promise<boolean>;
  /** The same at a press; rejects where this computer has no room for it. */
  request(packageFileId: string): Promise<boolean>;
  remove(packageFileId: string): boolean;
  /** The same on the operator's own word: playlists no longer bring it back by themselves. */
  removeForGood(packageFileId: string): boolean;
  isRemovedForGood(packageFileId: string): boolean;
  /** Whether the store is being asked for it. */
  isAsking(packageFileId: string): boolean;
  /** The row of its stems, whatever became of them. */
  stems(packageFileId: string): FileRow | null;
  /** The space that it takes; 0 when nobody can say. */
  bytes(packageFileId: string): Promise<number>;

  // What becomes of any download.
  onProgress(download: { readonly fileId: string; readonly percent?: number | null }): void;
  onSettled(download: { readonly fileId: string }): void;
}

export function createFullMixes<Song extends SongInStore>(ports: FullMixPorts<Song>): FullMixes {
  const { files, library, fetchVariant, queueStems, deleteDownload, removedByOperator, changed, log } = ports;
  const asking = new Set<string>();
  /** From 0 to 1, by the file of the stems. */
  const progress = new Map<string, number>();
  /** Downloads of anything else tell their progress here too, many times each. */
  const noStems = new Set<string>();

  function packageRow(packageFileId: string): FileRow | null {
    const row = files.getById(packageFileId);
    return row && isSongPackage(row) && isHere(row) ? row : null;
  }

  const stemsOfPackage = ({ productId, variantId }: FileRow) => stemsOf(files.getByVariant(productId, variantId));
  const hasFullMix = (packageFileId: string) => library.landedSong(packageFileId)?.mixes.hasFull === true;

  function state(packageFileId: string): FullMixState {
    const row = packageRow(packageFileId);
    if (row && hasFullMix(packageFileId)) return { kind: 'here' };
    if (asking.has(packageFileId)) return { kind: 'downloading', progress: 0 };
    const stems = row && stemsOfPackage(row);
    if (!stems || !isInFlight(stems.status)) return { kind: 'notHere' };
    return { kind: 'downloading', progress: progress.get(stems.fileId) ?? 0 };
  }

  const bringsBack = (packageFileId: string) =>
    removedByOperator.set(withoutId(removedByOperator.all(), packageFileId));

  function tell(packageFileId: string): void {
    const now = state(packageFileId);
    if (now.kind === 'here') bringsBack(packageFileId);
    changed(packageFileId, now);
  }

  function packageOfStems(fileId: string): string | null {
    const row = noStems.has(fileId) ? null : files.getById(fileId);
    if (!row) return null;
    if (songPackKindOf(row.filename) === 'full') {
      return landedPackage(files.getByVariant(row.productId, row.variantId))?.fileId ?? null;
    }
    noStems.add(fileId);
    return null;
  }

  async function queue({ fileId, productId, variantId }: FileRow): Promise<boolean> {
    const song = await fetchVariant(productId, variantId ?? '');
    if (!song) return false;
    const { full } = selectSongPacks(song.files);
    if (!full) {
      log.warn('songs.full-mix.none-listed', { fileId });
      return false;
    }
    const { success, error, code } = await queueStems(song, full);
    if (code !== undefined) throw Object.assign(new Error(error), { code });
    return success;
  }

  async function listedBytes({ productId, variantId }: FileRow): Promise<number> {
    const song = await fetchVariant(productId, variantId ?? '');
    const full = song && selectSongPacks(song.files).full;
    return (full && itemFileFacts(full).bytes) ?? 0;
  }

  function remove(packageFileId: string): boolean {
    const row = packageRow(packageFileId);
    const stems = row && stemsOfPackage(row);
    if (!stems) return false;
    if (!deleteDownload(stems.fileId).success) {
      log.warn('songs.full-mix.not-removed', { fileId: packageFileId });
      return false;
    }
    log.event('songs.full-mix.removed', { fileId: packageFileId });
    // Its row may have gone with it, by which the download's own word would find the song.
    tell(packageFileId);
    return true;
  }

  async function request(packageFileId: string): Promise<boolean> {
    const row = packageRow(packageFileId);
    if (!row) return false;
    if (state(packageFileId).kind !== 'notHere') {
      tell(packageFileId);
      return true;
    }
    asking.add(packageFileId);
    tell(packageFileId);
    let refusal: unknown = null;
    const isQueued = await queue(row).catch((failure: unknown) => {
      log.warn('songs.full-mix.not-queued', { fileId: packageFileId, reason: reasonOf(failure) });
      refusal = failure;
      return false;
    });
    asking.delete(packageFileId);
    const isComing = isQueued && state(packageFileId).kind !== 'notHere';
    if (isComing) bringsBack(packageFileId);
    tell(packageFileId);
    if (isDiskFull(refusal)) throw refusal;
    return isComing;
  }

  return {
    state,
    download: (packageFileId) => request(packageFileId).catch(() => false),
    request,
    remove,
    removeForGood(packageFileId) {
      if (!remove(packageFileId)) return false;
      removedByOperator.set(withId(removedByOperator.all(), packageFileId));
      log.event('songs.full-mix.removed-from-card', { fileId: packageFileId });
      return true;
    },
    isRemovedForGood: (packageFileId) => removedByOperator.all().includes(packageFileId),
    isAsking: (packageFileId) => asking.has(packageFileId),
    stems(packageFileId) {
      const row = packageRow(packageFileId);
      return row && stemsOfPackage(row);
    },
    async bytes(packageFileId) {
      const row = packageRow(packageFileId);
      if (!row) return 0;
      const held = hasFullMix(packageFileId) ? stemsOfPackage(row)?.fileSize : null;
      if (held) return held;
      return listedBytes(row).catch((failure) => {
        log.warn('songs.full-mix.size-not-read', { fileId: packageFileId, reason: reasonOf(failure) });
        return 0;
      });
    },
    onProgress({ fileId, percent }) {
      const packageFileId = packageOfStems(fileId);
      if (packageFileId === null) return;
      progress.set(fileId, clampLevel((percent ?? 0) / 100));
      tell(packageFileId);
    },
    onSettled({ fileId }) {
      progress.delete(fileId);
      const packageFileId = packageOfStems(fileId);
      if (packageFileId !== null) tell(packageFileId);
    },
  };
}
