import { type Log, reasonOf } from '../../../shared/log';
import { isRecognisedPool } from '../../../shared/service-music/selection';
import { audioOf, isSlideshow, type SlideDocument } from '../../../shared/slides/document';
import { projectBedConfig } from '../../../shared/slides/slideshow/settings';
import type { Timers } from '../session/ports/session-ports';

/** The list of service music, as far as a start needs it. */
export interface BedFeed {
  /** Takes the copy on disk, and never asks the network. */
  primeFromDisk(): unknown;
  hasItems(): boolean;
  load(): Promise<unknown>;
}

export interface BedFeedPorts {
  readonly feed: BedFeed;
  readonly slidesOf: (playlistId: string) => readonly { readonly layers: SlideDocument }[];
  readonly after: Timers['after'];
  readonly log: Log;
}

/** The service must begin, with the tracks that are here. */
const LONGEST_WAIT_MS = 5000;

/**
 * Has the list of service music in memory before a playlist starts, since a slideshow's bed finds its tracks by it. Only a
 * playlist with such a bed waits for the network, and only where no list was ever saved.
 */
export function createBedFeedCheck({ feed, slidesOf, after, log }: BedFeedPorts) {
  return async (playlistId: string | null): Promise<void> => {
    try {
      await feed.primeFromDisk();
      if (feed.hasItems() || playlistId === null || !slidesOf(playlistId).some(playsPackage)) return;
      let stopWaiting = (): void => undefined;
      const longEnough = new Promise<void>((resolve) => {
        stopWaiting = after(LONGEST_WAIT_MS, resolve);
      });
      await Promise.race([feed.load(), longEnough]).finally(stopWaiting);
    } catch (failure) {
      log.warn('service-music.feed.launch-load-failed', { reason: reasonOf(failure) });
    }
  };
}

function playsPackage({ layers }: { readonly layers: SlideDocument }): boolean {
  return isSlideshow(layers) && isRecognisedPool(projectBedConfig(audioOf(layers).background));
}
