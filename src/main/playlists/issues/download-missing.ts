import type { contract } from '../../../shared/ipc';
import type { ResultOf } from '../../../shared/ipc/define';
import { type FieldEventsCarrying, reasonOf } from '../../../shared/log';
import type { FilePlace } from '../../../shared/playlists/file-places';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { FileQueue, QueuedFiles, SlideFileReference } from '../channels/ports';
import { referencesInCloud } from './cloud-references';
import { findLackingFiles, type LackingFilePorts } from './lacking-files';

/** Fetches all that a playlist lacks. What can't be asked for now fails alone, but for the files that are known here. */
export type DownloadMissing = (playlistId: string) => Promise<ResultOf<typeof contract.playlists.downloadMissing>>;

/** Where a playlist's media come from. */
export interface MediaSources extends Omit<FileQueue, 'logQueueRequest'> {
  /** Settles once a pull has made known what the playlist's slides name. */
  hydrationSettled(playlistId: string): Promise<void>;
  /** The account's copy of a playlist; null where it has none. */
  fetchCloudPlaylist(serverId: string): Promise<unknown>;
  /** The tracks that the playlist's slideshows play. */
  queueServiceMusic(playlistId: string, context: 'download-missing'): Promise<QueuedFiles>;
  /** The operator's own media, as far as the account keeps them; `lost` are items of this computer. */
  downloadUserMedia(
    playlistId: string,
    wanted: readonly SlideFileReference[],
    lost: readonly string[],
  ): Promise<{ readonly downloaded: number }>;
  /** The pads that the playlist would play; never fails. */
  queueMissingCoverage(playlistId: string): Promise<QueuedFiles>;
  /** The Full mixes that the playlist's songs wait for; never fails. */
  queueFullMixes(playlistId: string): Promise<Pick<QueuedFiles, 'fileIds'>>;
}

export interface DownloadMissingPorts extends LackingFilePorts {
  readonly playlists: LackingFilePorts['playlists'] & Pick<PlaylistRepository, 'getById' | 'markFirstDownload'>;
  readonly sources: MediaSources;
}

const NOTHING: QueuedFiles = { queued: 0, fileIds: [] };

export function createDownloadMissing(ports: DownloadMissingPorts): DownloadMissing {
  const { playlists, sources, log } = ports;

  async function findInCloud(playlistId: string, untold: readonly FilePlace[]): Promise<readonly SlideFileReference[]> {
    const serverId = playlists.getById(playlistId)?.serverId;
    if (!serverId || untold.length === 0) return [];
    const cloudPlaylist = await sources.fetchCloudPlaylist(serverId);
    // The slides may have moved while the account was asked.
    return referencesInCloud(untold, playlists.getSlides(playlistId), cloudPlaylist);
  }

  /** One source that fails keeps nothing from the others. */
  async function attemptStep<Answer>(
    playlistId: string,
    failed: FieldEventsCarrying<{ playlistId: string; reason: string }>,
    step: () => Promise<Answer>,
    otherwise: Answer,
  ): Promise<Answer> {
    try {
      return await step();
    } catch (failure) {
      log.warn(failed, { playlistId, reason: reasonOf(failure) });
      return otherwise;
    }
  }

  return async (playlistId) => {
    playlists.markFirstDownload(playlistId);
    await sources.hydrationSettled(playlistId);
    const { known, lost, referenced, untold } = findLackingFiles(ports, playlistId);
    const queued = known.length > 0 ? await sources.requeueFiles(known) : { queuedCount: 0, queuedFileIds: [] };
    const pads = await sources.queueMissingCoverage(playlistId);
    const fullMixes = sources.queueFullMixes(playlistId);
    const attempt = (
      failed: FieldEventsCarrying<{ playlistId: string; reason: string }>,
      step: () => Promise<QueuedFiles>,
    ) => attemptStep(playlistId, failed, step, NOTHING);
    const told = await attemptStep(
      playlistId,
      'playlists.download-missing.cloud-failed',
      () => findInCloud(playlistId, untold),
      [],
    );
    const wanted = (type: 'store' | 'stock' | 'user_file') =>
      [...referenced, ...told].filter(({ fileRef }) => fileRef.type === type);
    const [store, stock, own] = [wanted('store'), wanted('stock'), wanted('user_file')];
    const all = sum([
      { queued: queued.queuedCount, fileIds: queued.queuedFileIds },
      pads,
      await attempt('playlists.download-missing.cloud-failed', async () =>
        store.length > 0 ? sources.queueStoreRefs(playlistId, store) : NOTHING,
      ),
      await attempt('playlists.download-missing.cloud-failed', async () =>
        stock.length > 0 ? sources.queueStockRefs(playlistId, stock) : NOTHING,
      ),
      await attempt('playlists.download-missing.service-music-failed', () =>
        sources.queueServiceMusic(playlistId, 'download-missing'),
      ),
      await attempt('playlists.download-missing.user-media-failed', async () => {
        const { downloaded } = await sources.downloadUserMedia(playlistId, own, lost);
        return { queued: downloaded, fileIds: [] };
      }),
      await fullMixes.then(({ fileIds }) => ({ queued: fileIds.length, fileIds })),
    ]);
    return { success: true, queuedCount: all.queued, fileIds: all.fileIds };
  };
}

function sum(all: readonly QueuedFiles[]): QueuedFiles {
  return {
    queued: all.reduce((count, { queued }) => count + queued, 0),
    fileIds: [...new Set(all.flatMap(({ fileIds }) => fileIds))],
  };
}
