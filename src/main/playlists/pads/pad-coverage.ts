import type { LegacySlideWithTransition } from '../../../shared/playlists/playlist-rows';
import { filterItems, keysFor, type ServiceMusicFeedItem } from '../../../shared/service-music/package-tracks';
import { isRecognisedPool, poolFromBedConfig } from '../../../shared/service-music/selection';
import {
  bindsPadKeyAtRuntime,
  isKeylessByType,
  slideshowBedKey,
  storedSlideshowBed,
} from '../../../shared/slides/pad-key/stored-slide-key';
import type { JsonRecord } from '../../../shared/values/json';
import type { MediaCoverageProvider } from '../facts/media-coverage';
import { openPadsForKeys, type PadFiles, type PadsForKeys } from './pads-for-keys';
import { padFileId, type StockPads } from './stock-pads';

/** Tells which slides lack the pad in their key, and which items of the stock library a playlist's pads would come from. */
export interface PadCoverage extends MediaCoverageProvider<JsonRecord> {
  /** What would bring a song's pad; null for one that is here, on its way or in no library, "unread" while that isn't known. */
  missingPadItem(key: string): JsonRecord | null | 'unread';
}

export interface PadCoveragePorts {
  readonly files: PadFiles;
  readonly stock: StockPads;
  /** The music before and after a service, whose tracks give slideshows their keys. */
  readonly serviceMusic: () => readonly ServiceMusicFeedItem[];
  readonly isQueued: (fileId: string) => boolean;
}

export function createPadCoverage({ files, stock, serviceMusic, isQueued }: PadCoveragePorts): PadCoverage {
  /** One look at the pads, which gathers what would bring those that are missing. */
  function open() {
    const pads = openPadsForKeys(files, stock);
    const items = new Map<string, JsonRecord>();
    const answers = new Map<string, boolean>();
    const look = (key: string): boolean => {
      if (pads.fileIn(key)) return false;
      const [item, fileId] = [stock.itemIn(key), padFileId(stock, key)];
      if (!item || fileId === null) return true;
      if (isQueued(fileId)) return false;
      items.set(fileId, item);
      return true;
    };
    const isMissing = (key: string): boolean => {
      const answer = answers.get(key) ?? look(key);
      answers.set(key, answer);
      return answer;
    };
    return { pads, items, isMissing };
  }

  /** Every key that the music of a slideshow may leave it in. */
  function musicKeys(row: LegacySlideWithTransition): readonly string[] {
    const bed = storedSlideshowBed(row);
    return isRecognisedPool(bed) ? keysFor(filterItems(serviceMusic(), poolFromBedConfig(bed))) : [];
  }

  function keysOfConnector(
    row: LegacySlideWithTransition,
    next: LegacySlideWithTransition,
    pads: PadsForKeys,
  ): readonly string[] {
    const keyOf = (end: LegacySlideWithTransition) =>
      isKeylessByType(end) ? slideshowBedKey(end) : pads.padKeyOf(end);
    const outgoing = bindsPadKeyAtRuntime(row) ? musicKeys(row) : [keyOf(row)];
    // A slide whose key isn't known yet has no bridge; one that can't have a key leaves it to the next.
    if (!isKeylessByType(row) && outgoing[0] === null) return [];
    return [...outgoing, keyOf(next)].filter((key) => key !== null);
  }

  return {
    coverage(rows) {
      const { pads, items, isMissing } = open();
      for (const [index, row] of rows.entries()) {
        const next = rows[index + 1];
        if (next && row.transition?.type === 'auto_pad') keysOfConnector(row, next, pads).forEach(isMissing);
      }
      const lacksPad = (row: LegacySlideWithTransition) => {
        const key = isKeylessByType(row) ? null : pads.padKeyOf(row);
        return key !== null && isMissing(key);
      };
      return { uncoveredSlideIds: rows.filter(lacksPad).map(({ id }) => id), queueableItems: [...items.values()] };
    },
    missingPadItem(key) {
      const { pads, items, isMissing } = open();
      const named = pads.padKey(key, null);
      if (named === null || !isMissing(named)) return null;
      const [item] = items.values();
      return item ?? (stock.keys().length === 0 ? 'unread' : null);
    },
  };
}
