/*
 * Connects the parts that find which pads the playlists lack and have them fetched. Slide keys
 * feed the coverage, the coverage asks the pad provider what is missing, and the queue passes
 * stock items to the download manager. Keys and stock index are made once here and shared, so the
 * answers of these parts fit together.
 */
import type { JsonRecord } from '../../../../shared/values/json';
import { createPlaylistCoverage, type PlaylistCoverage } from '../../../playlists/facts/playlist-coverage';
import type { TransitionFactsProvider } from '../../../playlists/facts/transition-facts';
import { createSlideKeys, type SlideKeyPorts } from '../../../playlists/keys/slide-keys';
import { createPadFacts } from '../../../playlists/pads/connector-facts';
import { createPadCoverage } from '../../../playlists/pads/pad-coverage';
import { createPadQueue, type PadQueue, type PadQueuePorts } from '../../../playlists/pads/pad-queue';
import { createStockPads } from '../../../playlists/pads/stock-pads';
import type { SlideKeys } from '../../../playlists/ports';
import type { PlaylistRows } from '../../../playlists/rows/playlist-rows';
import type { ServiceMusicFeed } from '../../../store/feeds/service-music-feed';
import type { Online } from '../application/online';
import type { Repositories } from '../application/repositories';
import type { ComposedDownloads } from './downloads';

export interface ComposedPads {
  readonly queue: PadQueue;
  readonly keys: SlideKeys;
  readonly facts: TransitionFactsProvider;
  readonly coverage: PlaylistCoverage<JsonRecord>;
  catalogueReady(): Promise<void>;
}

/**
 * Files and item details are left out because composePads supplies them itself; the playlists
 * bring the rest, including the log.
 */
type FromPlaylists = Omit<SlideKeyPorts, 'files' | 'itemDetails'> &
  Pick<PadQueuePorts, 'playlists'> & { readonly rows: PlaylistRows };

/** The automatic pads of the playlists: their keys, what they lack, and how that is fetched. */
export function composePads(
  { loadStock }: Pick<Online, 'loadStock'>,
  { files }: Pick<Repositories, 'files'>,
  { manager, itemDetails }: Pick<ComposedDownloads, 'manager' | 'itemDetails'>,
  serviceMusic: Pick<ServiceMusicFeed, 'getItems'>,
  fromPlaylists: FromPlaylists,
): ComposedPads {
  const { rows, log } = fromPlaylists;
  // The two named ports stand after the spread, so they win over any of the same name that came
  // along with the playlists' object.
  const keys = createSlideKeys({ ...fromPlaylists, files, itemDetails });
  // One index for both, which then name the same pad for a key.
  const stock = createStockPads({ loadStock, nowMs: Date.now, log });
  // Serves twice: as the sole provider of the coverage, and directly to the queue for a single
  // missing pad. It can also ask the manager whether something is already queued.
  const provider = createPadCoverage({
    files,
    stock,
    serviceMusic: serviceMusic.getItems,
    isQueued: manager.isQueued,
  });
  const coverage = createPlaylistCoverage({ rows, keys, providers: [provider] });
  const queue = createPadQueue({
    ...fromPlaylists,
    keys,
    missingItems: coverage.queueableItems,
    missingPadItem: provider.missingPadItem,
    stock,
    queueStockDownload: manager.queueStockDownload,
    // Puts the run off until the current code has finished and the event loop has come round. The
    // handle is dropped, so a run handed over here can't be cancelled.
    later: (run) => void setImmediate(run),
  });
  return { queue, keys, facts: createPadFacts({ files, stock }), coverage, catalogueReady: () => stock.ready() };
}
