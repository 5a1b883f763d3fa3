import { type FieldEventsCarrying, type Log, reasonOf } from '../../../shared/log';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { buildStockCatalogue } from '../../../shared/store/stock-catalogue';
import type { JsonRecord } from '../../../shared/values/json';
import type { Result } from '../../../shared/values/result';
import type { FileRepository } from '../../db/files/file-repository';
import type { FileRow } from '../../db/schema';
import type { MadeArrangements } from '../arrangements/made-arrangements';
import { isHere, isSongPackage, stemsOf } from '../library/song-files';
import type { SongLibrary } from '../library/song-library';

export interface SongArrivalPorts {
  readonly files: Pick<FileRepository, 'getById' | 'getByVariant'>;
  readonly library: Pick<SongLibrary, 'landedSong'>;
  readonly made: Pick<MadeArrangements, 'first'>;
  /** The stock library's feed; null where the brand has none. Rejects when it can't be read. */
  readonly loadStock: () => Promise<unknown>;
  readonly queueStockDownload: (item: JsonRecord) => Promise<unknown>;
  /** Fetches a file that is here once more. */
  readonly refetch: (fileId: string) => Result;
  readonly isServiceActive: () => boolean;
  readonly log: Log;
}

/** Sees to what a song needs once its package is here, and answers the song; null for any other download. Never fails. */
export function createSongArrivals(ports: SongArrivalPorts): (fileId: string) => string | null {
  const { files, library, made, loadStock, queueStockDownload, refetch, isServiceActive, log } = ports;

  const warn =
    (name: FieldEventsCarrying<{ fileId: string; songId: string; reason: string }>, fileId: string, songId: string) =>
    (failure: unknown) =>
      log.warn(name, { fileId, songId, reason: reasonOf(failure) });

  function makeFirstArrangement({ fileId, productId, variantId, variantTitle }: FileRow, songId: string): void {
    try {
      made.first(fileId, { productId, variantId: variantId ?? '', title: variantTitle ?? '' });
    } catch (failure) {
      warn('songs.first-arrangement.failed', fileId, songId)(failure);
    }
  }

  /** One that can't be had now is fetched with what a playlist lacks. */
  async function queueBackground({ defaultBackground }: SongPackage): Promise<void> {
    const stockId = defaultBackground.motion.background;
    const item = stockId ? buildStockCatalogue(await loadStock()).get(stockId) : undefined;
    if (item) await queueStockDownload(item);
  }

  /** The seller has replaced the stems too. */
  function refetchStems({ productId, variantId }: FileRow): void {
    const stems = stemsOf(files.getByVariant(productId, variantId));
    if (!stems?.needsRefresh || !isHere(stems) || isServiceActive()) return;
    const { fileId } = stems;
    const { success, error } = refetch(fileId);
    if (!success) log.warn('songs.full-extras.refetch-refused', { fileId, reason: error ?? null });
  }

  return (fileId) => {
    const row = files.getById(fileId);
    const song = row && isSongPackage(row) ? library.landedSong(fileId)?.song : null;
    if (!row || !song) return null;
    makeFirstArrangement(row, song.id);
    queueBackground(song).catch(warn('songs.background.queue-failed', fileId, song.id));
    refetchStems(row);
    return song.id;
  };
}
