/*
 * Writes one stem piece as a short line of text, worded by its kind, with frame ranges and rounded
 * numbers formatted alike.
 */
import type { StemPiece } from '../pieces/stem-piece';

/** A piece in a few words, with its frames of the recording. */
export function pieceText(piece: StemPiece): string {
  // The second number is one past the last frame: start 100 and count 50 give 100-150.
  const run = (start: number) => `${start}-${start + piece.count}`;
  switch (piece.kind) {
    case 'silence':
      return `silence ${piece.count}`;
    case 'segment':
      return run(piece.start);
    case 'fade':
      return `${piece.fadeIn ? 'rise' : 'fall'} ${run(piece.start)}`;
    case 'ramp':
      return `ramp ${run(piece.start)} from ${round(piece.from)} to ${round(piece.to)}`;
    case 'shaped':
      return `${piece.envelope.kind} ${run(piece.start)} from ${round(piece.from)} s to ${round(piece.to)} s`;
    case 'join':
      return `join ${run(piece.outStart)} with ${run(piece.inStart)}`;
    case 'overlap': {
      const under = piece.inStart === null ? 'silence' : run(piece.inStart);
      return `note ${run(piece.outStart)} from ${round(piece.tailFrom)} to ${round(piece.tailTo)} over ${under}`;
    }
  }
}

/**
 * Going back through Number drops trailing zeros, so 0.5 stays 0.5 and not 0.500.
 */
const round = (value: number) => Number(value.toFixed(3));
