import { type StemPiece, type StemStep, splitPiece } from './stem-piece';

export function totalFrames(pieces: readonly StemPiece[]): number {
  return pieces.reduce((total, { count }) => total + count, 0);
}

/** The piece that plays at a place of the list, and where it starts; null past the list's end. */
export function pieceAround(pieces: readonly StemPiece[], offset: number) {
  return placed(pieces).find(({ piece, start }) => start <= offset && offset < start + piece.count) ?? null;
}

/** Each piece with the place where it starts. */
export function placed(pieces: readonly StemPiece[]): { piece: StemPiece; start: number }[] {
  let end = 0;
  return pieces.map((piece) => {
    const start = end;
    end += piece.count;
    return { piece, start };
  });
}

/** The same sound with a border between two pieces at each place; null when a piece can't be cut there. */
export function splitAt(pieces: readonly StemPiece[], ...offsets: number[]): readonly StemPiece[] | null {
  let list = pieces;
  for (const offset of offsets) {
    const found = pieceAround(list, offset);
    if (!found || found.start === offset) continue;
    const parts = splitPiece(found.piece, offset - found.start);
    if (!parts) return null;
    list = list.flatMap((piece) => (piece === found.piece ? parts : [piece]));
  }
  return list;
}

/** The steps that play two lists at once; null when they aren't equally long or a piece would have to be cut that can't. */
export function zip(band: readonly StemPiece[], vocals: readonly StemPiece[]): StemStep[] | null {
  if (totalFrames(band) !== totalFrames(vocals)) return null;
  const steps: StemStep[] = [];
  const left = { band: band.toReversed(), vocals: vocals.toReversed() };
  while (left.band.length > 0 && left.vocals.length > 0) {
    const step = { band: left.band.pop(), vocals: left.vocals.pop() };
    if (!step.band || !step.vocals) return null;
    const count = Math.min(step.band.count, step.vocals.count);
    for (const part of ['band', 'vocals'] as const) {
      const piece = step[part];
      if (!piece || piece.count === count) continue;
      const parts = splitPiece(piece, count);
      if (!parts) return null;
      step[part] = parts[0];
      left[part].push(parts[1]);
    }
    steps.push({ band: step.band, vocals: step.vocals });
  }
  return steps;
}
