/*
 * Finds the music packages that a playlist's slideshows play and queues their tracks for download.
 * The slides give the beds, the beds give distinct packages, and the feed, loaded only if it is
 * empty, gives the tracks of each. The answer separates downloads started from files to wait for.
 * A track that fails is logged and passed over; a failure of anything else is logged and answered
 * as nothing queued.
 */
import { fileIdFor } from '../../../shared/files/stock-files';
import { type Log, reasonOf } from '../../../shared/log';
import { filterItems, queuePayload, type ServiceMusicFeedItem } from '../../../shared/service-music/package-tracks';
import {
  isRecognisedPool,
  packageId,
  poolFromBedConfig,
  type ServiceMusicSelection,
} from '../../../shared/service-music/selection';
import { project } from '../../../shared/slides/legacy/project';
import { storedSlideshowBed } from '../../../shared/slides/pad-key/stored-slide-key';
import type { SlideReads } from '../../db/slides/slide-reads';
import { NOTHING_QUEUED, type QueuedFiles, type QueueStockDownload } from './ports';

export interface ServiceMusicPorts {
  readonly playlists: Pick<SlideReads, 'getSlides'>;
  readonly serviceMusic: ServiceMusicFeed;
  readonly downloads: { readonly queueStockDownload: QueueStockDownload };
  readonly log: Log;
}

export interface ServiceMusicFeed {
  hasItems(): boolean;
  load(): Promise<unknown>;
  getItems(): readonly ServiceMusicFeedItem[];
}

/** Who asks. */
export type ServiceMusicContext = 'pull' | 'download-missing';

export interface QueuedServiceMusic extends QueuedFiles {
  /** How many packages the playlist's slideshows play. */
  readonly packages: number;
}

/** The packages that the beds of slideshows play, each once. One that a later version made would turn into all music. */
function planServiceMusicSelections(beds: readonly unknown[]): ServiceMusicSelection[] {
  const selections = beds.filter(isRecognisedPool).flatMap((bed) => poolFromBedConfig(bed) ?? []);
  // Keyed by package, so beds A, B, A give A and B in that order.
  return [...new Map(selections.map((selection) => [packageId(selection), selection])).values()];
}

/** Queues the music that a playlist's slideshows play. Never fails: the slideshow offers the download itself. */
export async function queueServiceMusicDownloads(
  playlistId: string,
  ports: ServiceMusicPorts,
  context: ServiceMusicContext = 'pull',
): Promise<QueuedServiceMusic> {
  try {
    // The `await` matters: without it a rejection would pass the `catch` below and reach the
    // caller.
    return await seedServiceMusic(playlistId, ports, context);
  } catch (failure) {
    ports.log.warn('cloud.service-music.seed-failed', { context, error: reasonOf(failure) });
    return { ...NOTHING_QUEUED, packages: 0 };
  }
}

async function seedServiceMusic(
  playlistId: string,
  { playlists, serviceMusic, downloads, log }: ServiceMusicPorts,
  context: ServiceMusicContext,
): Promise<QueuedServiceMusic> {
  const beds = playlists.getSlides(playlistId).map(({ layers }) => storedSlideshowBed(project(layers)));
  const selections = planServiceMusicSelections(beds);
  const packages = selections.length;
  // Comes before the feed, so a playlist without such music causes no load.
  if (packages === 0) return { ...NOTHING_QUEUED, packages };

  // Without a feed nothing is known of the tracks, whatever the reason.
  if (!serviceMusic.hasItems()) await serviceMusic.load().catch(() => undefined);
  const items = serviceMusic.getItems();
  if (items.length === 0) {
    log.event('cloud.pull.service-music-no-feed', { context, packages });
    return { ...NOTHING_QUEUED, packages };
  }

  // One track can belong to several packages; keyed by its file id, it is queued only once.
  const tracks = new Map(
    selections.flatMap((selection) => filterItems(items, selection)).map((track) => [fileIdFor(track.id), track]),
  );
  const fileIds: string[] = [];
  let queued = 0;
  for (const [fileId, track] of tracks) {
    try {
      const { alreadyDownloaded, alreadyQueued } = await downloads.queueStockDownload(queuePayload(track));
      // The two tests differ for a track that is already in the queue: it isn't counted as
      // started, but it must still be waited for. With one track here, one in the queue and one
      // new, `queued` is 1 and `fileIds` has two.
      if (!alreadyDownloaded && !alreadyQueued) queued += 1;
      if (!alreadyDownloaded) fileIds.push(fileId);
    } catch (failure) {
      log.warn('cloud.pull.service-music-queue-failed', { context, fileId, error: reasonOf(failure) });
    }
  }
  // `referenced` includes the tracks that failed or were here already, so it can exceed `tracked`.
  const facts = { context, packages, referenced: tracks.size, queued, tracked: fileIds.length };
  log.event('cloud.pull.service-music-seeded', facts);
  return { queued, fileIds, packages };
}
