import { silenceOf } from '../../pieces/opening-run';
import { placed, splitAt, totalFrames } from '../../pieces/piece-list';
import { EDGE_FRAMES, type StemPiece } from '../../pieces/stem-piece';
import { body } from '../body';
import type { RecordedSong } from '../recorded-song';
import { recordedPickup, TAIL_MAX_SEC } from '../vocal-leave';
import type { Passage } from './passage';

/**
 * The vocals up to a bar line after which nobody sings. A note still held there sounds on, up to `ringEnd`; else they
 * fall silent over the last `close` frames before what is sung there for the recording's own next section.
 */
export function lastSinging(song: RecordedSong, { item, cursor, fadeIn }: Passage, close = EDGE_FRAMES) {
  const pickup = recordedPickup(song, item.section);
  const leave = pickup > song.shortestPickup ? item.end - pickup : item.end;
  const ringEnd = leave === item.end ? padRingEnd(song, item.section, leave) : null;
  const pieces = body(cursor, item.end, { fadeIn });
  return { ringEnd, pieces: ringEnd === null ? leaving(pieces, leave - cursor, close) : pieces };
}

/** Where a note held at a bar line has died, before the recording sings on; null when it has already. */
function padRingEnd(song: RecordedSong, section: string, barLine: number): number | null {
  const left = song.section(section);
  const next = song.section(left?.after ?? null);
  const sungAgainAt =
    next && next.firstLine !== null ? Math.min(next.firstLine, next.start - next.pickup) : Number.POSITIVE_INFINITY;
  const longest = barLine + Math.trunc(TAIL_MAX_SEC * song.sampleRate);
  const end = Math.min(left?.tailEnd ?? 0, longest, sungAgainAt);
  return end > barLine + EDGE_FRAMES ? end : null;
}

/** The list up to a place, with a fall before it; all silent when that is before it begins, or it can't be cut there. */
function leaving(pieces: readonly StemPiece[], to: number, close: number): readonly StemPiece[] {
  const total = totalFrames(pieces);
  if (to > total) return pieces;
  const fallStart = Math.max(0, to - close);
  const list = to > 0 ? splitAt(pieces, fallStart, to) : null;
  if (!list) return silenceOf(total);
  return placed(list).map(({ piece, start }) => {
    if (start < fallStart) return piece;
    if (start < to && piece.kind === 'segment') return { ...piece, kind: 'ramp', from: 0, to: 1 };
    return { kind: 'silence', count: piece.count };
  });
}
