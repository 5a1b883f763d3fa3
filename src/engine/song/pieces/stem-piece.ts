import { fallingLevel, risingLevel } from '../../../shared/timing/equal-power';
import { envelopeLevel, type PadEnvelope } from '../pads/envelope';

/**
 * What a stem plays for `count` frames: frames of the recording under a level. Places on a fall run from 0, full, to 1,
 * silent. Everything is counted in recording frames, and nothing here is ever changed in place.
 */
export type StemPiece =
  | { readonly kind: 'segment'; readonly start: number; readonly count: number }
  | { readonly kind: 'silence'; readonly count: number }
  /** A whole rise or fall; cut, it is two ramps. */
  | { readonly kind: 'fade'; readonly start: number; readonly count: number; readonly fadeIn: boolean }
  /** From one place on a fall to another: backwards, it rises. */
  | Ramp
  /** Under the level of a Talk pad, read from one second of it to another. */
  | Shaped
  /** The recording left at one place and taken up at another, crossing; it can't be cut. */
  | { readonly kind: 'join'; readonly outStart: number; readonly inStart: number; readonly count: number }
  | Overlap;

export interface Ramp {
  readonly kind: 'ramp';
  readonly start: number;
  readonly count: number;
  readonly from: number;
  readonly to: number;
}

export interface Shaped {
  readonly kind: 'shaped';
  readonly start: number;
  readonly count: number;
  readonly from: number;
  readonly to: number;
  readonly envelope: PadEnvelope;
}

/** A held note dying away over what plays under it; null is silence. */
export interface Overlap {
  readonly kind: 'overlap';
  readonly outStart: number;
  readonly inStart: number | null;
  readonly count: number;
  readonly tailFrom: number;
  readonly tailTo: number;
}

/** How long a sound takes to come in or to go without a click. */
export const EDGE_FRAMES = 256;

/** What all stems play for one length: those of the vocals their piece, all others the band's. */
export interface StemStep {
  readonly band: StemPiece;
  readonly vocals: StemPiece;
}

/** The level of a piece at `progress` from 0, its first frame, to 1, its last. What is mixed of two runs is full. */
export function pieceLevel(piece: StemPiece, progress: number): number {
  if (piece.kind === 'silence') return 0;
  if (piece.kind === 'fade') return piece.fadeIn ? risingLevel(progress) : fallingLevel(progress);
  if (piece.kind === 'ramp') return fallingLevel(between(piece.from, piece.to, progress));
  if (piece.kind === 'shaped') return envelopeLevel(piece.envelope, between(piece.from, piece.to, progress));
  return 1;
}

/** The recording frame that whatever follows the piece carries on from. */
export function endFrame(piece: StemPiece): number {
  if (piece.kind === 'silence') return piece.count;
  if (piece.kind === 'join') return piece.inStart + piece.count;
  if (piece.kind === 'overlap') return (piece.inStart ?? piece.outStart) + piece.count;
  return piece.start + piece.count;
}

/** The piece in two, the first `offset` frames long; null when it can't be cut there. */
export function splitPiece(piece: StemPiece, offset: number): [StemPiece, StemPiece] | null {
  if (!(offset > 0 && offset < piece.count)) return null;
  const rest = piece.count - offset;
  const part = offset / piece.count;
  switch (piece.kind) {
    case 'silence':
      return [
        { ...piece, count: offset },
        { ...piece, count: rest },
      ];
    case 'segment':
      return [
        { ...piece, count: offset },
        { ...piece, count: rest, start: piece.start + offset },
      ];
    case 'fade': {
      const { start, count, fadeIn } = piece;
      return splitPiece({ kind: 'ramp', start, count, from: fadeIn ? 1 : 0, to: fadeIn ? 0 : 1 }, offset);
    }
    case 'ramp':
    case 'shaped': {
      const middle = between(piece.from, piece.to, part);
      return [
        { ...piece, count: offset, to: middle },
        { ...piece, count: rest, start: piece.start + offset, from: middle },
      ];
    }
    case 'overlap': {
      const middle = between(piece.tailFrom, piece.tailTo, part);
      const inStart = piece.inStart === null ? null : piece.inStart + offset;
      return [
        { ...piece, count: offset, tailTo: middle },
        { ...piece, count: rest, outStart: piece.outStart + offset, inStart, tailFrom: middle },
      ];
    }
    default:
      return null;
  }
}

/** The step in two; null when either of its pieces can't be cut there. */
export function splitStep({ band, vocals }: StemStep, offset: number): [StemStep, StemStep] | null {
  const bands = splitPiece(band, offset);
  const voices = splitPiece(vocals, offset);
  if (!bands || !voices) return null;
  return [
    { band: bands[0], vocals: voices[0] },
    { band: bands[1], vocals: voices[1] },
  ];
}

export function between(from: number, to: number, part: number): number {
  return from + (to - from) * part;
}
