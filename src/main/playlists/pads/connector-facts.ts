import { toFileUrl } from '../../../shared/files/file-url';
import type { KeyBinding, TransitionFacts } from '../../../shared/playlists/editor/connectors/transition-facts';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import {
  bindsPadKeyAtRuntime,
  isKeylessByType,
  padOriginalKey,
  slideshowBedKey,
} from '../../../shared/slides/pad-key/stored-slide-key';
import { textOrNull } from '../../../shared/values/json';
import type { TransitionFactsProvider } from '../facts/transition-facts';
import { openPadsForKeys, type PadFiles, type PadsForKeys } from './pads-for-keys';
import { padFileId, type StockPads } from './stock-pads';

/** One side of an automatic pad. */
interface End {
  readonly title: string;
  /** No slide of its kind has a key. */
  readonly isKeyless: boolean;
  /** The key of the pad that it plays; null for one that has no key, or none yet. */
  readonly key: string | null;
  readonly binding: KeyBinding;
}

/** Tells what an automatic pad will play between two slides, and what it lacks. */
export function createPadFacts({
  files,
  stock,
  isQueued,
}: {
  readonly files: PadFiles;
  readonly stock: StockPads;
  readonly isQueued: (fileId: string) => boolean;
}): TransitionFactsProvider {
  function isComing(key: string): boolean {
    const fileId = padFileId(stock, key);
    return fileId !== null && isQueued(fileId);
  }

  /** The picture of each key's pad, also of one that isn't here. */
  function picturesOf(keys: readonly (string | null)[], pads: PadsForKeys): (string | null)[] {
    const fileIds = keys.map((key) => (key === null ? null : (pads.fileIn(key)?.fileId ?? null)));
    const named = fileIds.filter((fileId) => fileId !== null);
    const pictures = named.length > 0 ? files.getDecorations(named) : [];
    return keys.map((key, place) => {
      if (key === null) return null;
      const own = pictures.find(({ fileId }) => fileId === fileIds[place]);
      return toFileUrl(own?.thumbnailLocal) || own?.thumbnailUrl || stock.pictureOf(key);
    });
  }

  return {
    transitionType: 'auto_pad',
    facts({ slide, neighbour, outgoingKey, incomingKey }) {
      const pads = openPadsForKeys(files, stock);
      const from = endOf(slide, outgoingKey, 'current slide', pads);
      const to = endOf(neighbour, incomingKey, 'next slide', pads);
      const missing = (...keys: (string | null)[]) =>
        [...new Set(keys)].filter((key) => key !== null).filter((key) => !pads.fileIn(key) && !isComing(key));

      // The one pad holds into a slide that has no key to lead to.
      const holds = neighbour !== null && to.key === null && from.binding !== 'none';
      if (from.binding !== 'none' && (holds || to.key !== null)) {
        const [outgoing = null, incoming = null] = picturesOf([from.key, to.key], pads);
        return {
          ...NOTHING,
          outgoingKey: from.key,
          incomingKey: to.key,
          outgoingBinding: from.binding,
          incomingBinding: to.binding,
          thumbnails: { outgoing, incoming },
          missingPads: missing(from.key, to.key),
          holdTitle: holds ? to.title : null,
        };
      }
      const dormant = [from, to].find(({ isKeyless }) => isKeyless);
      const unknown = from.binding === 'none' ? from : to;
      return {
        ...NOTHING,
        outgoingBinding: from.binding === 'runtime' ? 'runtime' : 'none',
        incomingBinding: to.binding,
        // A slide that can't have a key leaves the pad to the next one.
        missingPads: from.isKeyless ? missing(to.key) : [],
        dormantTitle: dormant?.title ?? null,
        unavailableTitle: dormant ? null : unknown.title,
      };
    },
  };
}

const NOTHING: TransitionFacts = {
  outgoingKey: null,
  incomingKey: null,
  outgoingBinding: 'none',
  incomingBinding: 'none',
  thumbnails: { outgoing: null, incoming: null },
  missingPads: [],
  dormantTitle: null,
  unavailableTitle: null,
  holdTitle: null,
};

/** `found` is the key as it was looked up just now. */
function endOf(row: LegacySlideRow | null, found: string | null, unnamed: string, pads: PadsForKeys): End {
  const title = [row?.custom_title, row?.product_title, row?.file_title].find(Boolean) ?? unnamed;
  const atRuntime = bindsPadKeyAtRuntime(row);
  const own = isKeylessByType(row) ? slideshowBedKey(row) : (textOrNull(found) ?? padOriginalKey(row));
  return {
    title,
    isKeyless: row !== null && isKeylessByType(row) && own === null && !atRuntime,
    key: own === null ? null : pads.padKey(own, row),
    binding: own !== null ? 'slide' : atRuntime ? 'runtime' : 'none',
  };
}
