import type { Played } from '../../../shared/files/playback-fault';
import type { ByteSource } from '../../../shared/stem-audio/byte-source';
import { textAt, viewOf } from '../../../shared/stem-audio/bytes';
import { boxAt, children } from '../../../shared/stem-audio/mp4/boxes';
import { handlerOf } from '../../../shared/stem-audio/mp4/mp4-audio';
import { attempt } from '../../../shared/values/attempt';

/** What an MP4 or QuickTime file says that it holds. */
export interface FilmParts extends Played {
  /** False for one that is still being copied, or was cut short. */
  readonly isWhole: boolean;
}

const FIRST_BOXES = ['ftyp', 'wide', 'moov', 'mdat', 'free', 'skip'];
/** No film has as many; each costs a read. */
const MOST_BOXES = 10_000;
/** Hours of film fit in; a damaged size could have the whole file read. */
const LARGEST_MOOV = 64 * 2 ** 20;

/** Null for a file of another kind; rejects for one that can't be read. */
export async function readFilmParts(source: ByteSource): Promise<FilmParts | null> {
  let holds: Played | null = null;
  let at = 0;
  for (let boxes = 0; boxes < MOST_BOXES && at + 8 <= source.size; boxes += 1) {
    const header = viewOf(await source.read(at, 16));
    if (boxes === 0 && !FIRST_BOXES.includes(textAt(header, 4))) return null;
    const found = attempt(() => boxAt(header, 0, Number.POSITIVE_INFINITY), null);
    // What follows a film may be no box at all.
    if (!found) break;
    const { type, start, end } = found;
    const isCut = Number.isFinite(end) && at + end > source.size;
    if (isCut && (type === 'moov' || type === 'mdat')) return { ...NOTHING, ...holds, isWhole: false };
    if (type === 'moov') holds = tracksOf(await source.read(at + start, Math.min(end - start, LARGEST_MOOV)));
    at += end;
  }
  return holds ? { ...holds, isWhole: true } : { ...NOTHING, isWhole: false };
}

const NOTHING: Played = { picture: false, sound: false };

function tracksOf(moov: Uint8Array): Played {
  const box = { type: 'moov', bytes: viewOf(moov), start: 0, end: moov.byteLength };
  const tracks = attempt(() => children(box, 'trak').map(handlerOf), null);
  return { picture: tracks?.includes('vide') ?? false, sound: tracks?.includes('soun') ?? false };
}
