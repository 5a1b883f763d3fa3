import { computeEffectivePadKey } from '../../../shared/pads/pad-key';
import { padKeyOffset, padOriginalKey, type SlideKeyRow } from '../../../shared/slides/pad-key/stored-slide-key';
import type { FileRepository } from '../../db/files/file-repository';
import type { FileRow } from '../../db/schema';
import type { StockPads } from './stock-pads';

export type PadFiles = Pick<FileRepository, 'getPadByKey' | 'getAvailablePadKeys' | 'getDecorations'>;

/** The pads that this computer has, and those that it could have, as one question finds them. */
export interface PadsForKeys {
  /** Null for a pad that isn't on this computer. */
  fileIn(key: string): FileRow | null;
  /** The key of the pad that a slide plays whose key this is: by the name of a pad here, else of one in the library. */
  padKey(key: string, row: SlideKeyRow | null): string | null;
  /** The same by the slide's own key; null for one that stores none. */
  padKeyOf(row: SlideKeyRow): string | null;
}

export function openPadsForKeys(files: PadFiles, stock: Pick<StockPads, 'keys'>): PadsForKeys {
  const keysHere = files.getAvailablePadKeys();
  const found = new Map<string, FileRow | null>();
  // Read only when no pad here has the pitch: the first read loads the feed.
  const keysInLibrary: Iterable<string> = { [Symbol.iterator]: () => stock.keys()[Symbol.iterator]() };
  const padKey = (key: string, row: SlideKeyRow | null) =>
    computeEffectivePadKey(key, padKeyOffset(row), keysHere, keysInLibrary);

  return {
    fileIn(key) {
      const known = found.get(key);
      if (known !== undefined) return known;
      const file = keysHere.includes(key) ? files.getPadByKey(key) : null;
      found.set(key, file);
      return file;
    },
    padKey,
    padKeyOf(row) {
      const key = padOriginalKey(row);
      return key === null ? null : padKey(key, row);
    },
  };
}
