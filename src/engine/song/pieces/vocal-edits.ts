import { pieceAround, placed, splitAt, totalFrames } from './piece-list';
import { between, EDGE_FRAMES, type StemPiece } from './stem-piece';

/** A held note that sounds on from a place of the list, over what plays there. */
export interface Tail {
  readonly at: number;
  readonly count: number;
  /** The recording frame that it is read from. */
  readonly outStart: number;
  /** So many frames of it are in full, and the rest falls to silence. */
  readonly held: number;
  /** How far it has fallen where the fall begins: 0 is full and 1 silent. */
  readonly fallen: number;
}

/** A stretch of the list in which nobody sings; without a length, it is just over there. */
export interface Hush {
  readonly at: number;
  readonly count: number;
}

/** Places where a list can be cut: the nearest one on either side, or the place itself. */
export interface Borders {
  before(at: number): number;
  after(at: number): number;
}

const ANYWHERE: Borders = { before: (at) => at, after: (at) => at };

/** Where the vocals may change, so that each of their pieces can be paired with the band's. */
export function bordersOf(band: readonly StemPiece[]): Borders {
  const whole = placed(band).filter(({ piece }) => piece.kind === 'fade' || piece.kind === 'join');
  const around = (at: number) => whole.find(({ piece, start }) => start < at && at < start + piece.count);
  return {
    before: (at) => around(at)?.start ?? at,
    after(at) {
      const found = around(at);
      return found ? found.start + found.piece.count : at;
    },
  };
}

/** As much of a held note as can be laid: it dies before whatever is mixed of two runs already, and on a border. */
export function fitted(tail: Tail, pieces: readonly StemPiece[], borders: Borders): Tail {
  const mixed = placed(pieces).find(({ piece, start }) => start + piece.count > tail.at && !underTail(piece));
  const end = borders.before(Math.min(tail.at + tail.count, mixed?.start ?? Number.POSITIVE_INFINITY));
  const count = Math.max(0, end - tail.at);
  const held = borders.before(tail.at + tail.held) - tail.at;
  return { ...tail, count, held: held < count ? held : 0 };
}

/** The list with a held note over it; null where it would lie over a join, another note or part of a fade. */
export function laid(tail: Tail, pieces: readonly StemPiece[]): readonly StemPiece[] | null {
  const { at, count, held, fallen } = tail;
  const end = Math.min(totalFrames(pieces), at + count);
  if (at >= end) return pieces;
  const list = splitAt(pieces, at, at + held, end);
  if (!list) return null;

  const fallenAt = (done: number) => between(fallen, 1, Math.max(0, done - held) / (count - held));
  const overlaid: StemPiece[] = [];
  for (const { piece, start } of placed(list)) {
    if (start < at || start >= end) {
      overlaid.push(piece);
      continue;
    }
    const under = underTail(piece);
    if (!under) return null;
    const done = start - at;
    overlaid.push({
      kind: 'overlap',
      count: piece.count,
      outStart: tail.outStart + done,
      inStart: under.kind === 'segment' ? under.start : null,
      tailFrom: fallenAt(done),
      tailTo: fallenAt(done + piece.count),
    });
  }
  return overlaid;
}

/** What of a piece plays under a held note: it plays at full level there. Null for what is mixed of two runs already. */
function underTail(piece: StemPiece) {
  if (piece.kind === 'segment' || piece.kind === 'silence') return piece;
  if (piece.kind === 'join' || piece.kind === 'overlap') return null;
  return { kind: 'segment', start: piece.start, count: piece.count } as const;
}

/** The list with a stretch of silence, into and out of which plain singing falls and rises; null where it can't be cut. */
export function hushed(hush: Hush, pieces: readonly StemPiece[], borders = ANYWHERE): readonly StemPiece[] | null {
  const { at } = hush;
  if (hush.count < 0) return pieces;
  const end = Math.min(totalFrames(pieces), borders.after(at + hush.count));
  const before = pieceAround(pieces, at - 1);
  const after = pieceAround(pieces, end);
  const fallStart = before?.piece.kind === 'segment' ? borders.before(Math.max(before.start, at - EDGE_FRAMES)) : at;
  const riseEnd =
    after?.piece.kind === 'segment' ? borders.after(Math.min(after.start + after.piece.count, end + EDGE_FRAMES)) : end;

  const list = splitAt(pieces, fallStart, at, end, riseEnd);
  if (!list) return null;
  return placed(list).map(({ piece, start }) => {
    if (start >= at && start < end) return { kind: 'silence', count: piece.count };
    if (piece.kind !== 'segment' || start < fallStart || start >= riseEnd) return piece;
    return { ...piece, kind: 'ramp', ...(start < at ? { from: 0, to: 1 } : { from: 1, to: 0 }) };
  });
}
