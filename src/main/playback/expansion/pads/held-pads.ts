import { computeEffectivePadKey } from '../../../../shared/pads/pad-key';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { isKeylessInPlayback, slideshowBedKeyInPlayback } from '../../../../shared/slides/pad-key/queued-slide-key';

/** The pads on this computer, by the keys that they sound in. */
export interface PadFiles {
  readonly getPadByKey: (key: string) => PadFile | null;
  readonly getAvailablePadKeys: () => readonly string[];
}

export interface PadFile {
  readonly fileId: string;
  readonly localPath: string | null;
  readonly previewImagePath: string | null;
  readonly extension: string | null;
}

/** The pads as one pass finds them: it asks for each at most once, and for none that it doesn't need. */
export interface HeldPads {
  padIn(key: string): PadFile | null;
  /** The key of the pad that a slide of the queue plays; null for a slide without a key. */
  keyOf(slide: PreparedSlide): string | null;
}

export function openHeldPads({ getPadByKey, getAvailablePadKeys }: PadFiles): HeldPads {
  const found = new Map<string, PadFile | null>();
  let keysHere: readonly string[] | null = null;
  const keys = () => {
    keysHere ??= getAvailablePadKeys();
    return keysHere;
  };

  return {
    padIn(key) {
      const known = found.get(key);
      if (known !== undefined) return known;
      const pad = getPadByKey(key);
      found.set(key, pad);
      return pad;
    },
    keyOf(slide) {
      const bedKey = slideshowBedKeyInPlayback(slide);
      if (bedKey !== null) return bedKey;
      if (isKeylessInPlayback(slide) || !slide.musicKey) return null;
      return computeEffectivePadKey(slide.musicKey, slide.keyOffset, keys());
    },
  };
}
