/*
 * Builds the chain from a slide's key to the download of the pad that it lacks. The coverage goes
 * over the playlist rows and their keys and asks the pad provider what is missing; the queue then
 * fetches that through the download manager. Provider and facts are given the same files, stock
 * index and queued state, so that they judge a pad alike.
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
import type { HeldLibrary } from '../library/downloads';

export interface ComposedPads {
  readonly queue: PadQueue;
  readonly keys: SlideKeys;
  readonly facts: TransitionFactsProvider;
  readonly coverage: PlaylistCoverage<JsonRecord>;
  catalogueReady(): Promise<void>;
}

/**
 * `files` and `itemDetails` are left out because `composePads` fills them in from the library.
 */
type FromPlaylists = Omit<SlideKeyPorts, 'files' | 'itemDetails'> &
  Pick<PadQueuePorts, 'playlists'> & { readonly rows: PlaylistRows };

/** The automatic pads of the playlists: their keys, what they lack, and how that is fetched. */
export function composePads(
  { online, repositories, serviceMusic, downloads }: HeldLibrary,
  fromPlaylists: FromPlaylists,
): ComposedPads {
  const { files } = repositories;
  const { manager, itemDetails } = downloads;
  const { rows, log } = fromPlaylists;
  const keys = createSlideKeys({ ...fromPlaylists, files, itemDetails });
  // One index for both, which then name the same pad for a key.
  const stock = createStockPads({ loadStock: online.loadStock, nowMs: Date.now, log });
  const pads = { files, stock, isQueued: manager.isQueued };
  const provider = createPadCoverage({ ...pads, serviceMusic: serviceMusic.getItems });
  const coverage = createPlaylistCoverage({ rows, keys, providers: [provider] });
  // Missing items of a playlist come through the coverage, a single missing pad straight from the
  // provider.
  const queue = createPadQueue({
    ...fromPlaylists,
    keys,
    missingItems: coverage.queueableItems,
    missingPadItem: provider.missingPadItem,
    stock,
    queueStockDownload: manager.queueStockDownload,
    // Puts the run off until the current work of the event loop is done, so the caller finishes
    // first.
    later: (run) => void setImmediate(run),
  });
  return { queue, keys, facts: createPadFacts(pads), coverage, catalogueReady: () => stock.ready() };
}
