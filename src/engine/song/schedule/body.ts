import { EDGE_FRAMES, type StemPiece } from '../pieces/stem-piece';

/** The recording from one frame to another, with an edge where it comes in or goes, if it is long enough for one. */
export function body(from: number, to: number, { fadeIn = false, fadeOut = false } = {}): StemPiece[] {
  if (to <= from) return [];
  const rises = fadeIn && to - from > 2 * EDGE_FRAMES;
  const start = rises ? from + EDGE_FRAMES : from;
  // Carrying on, the music may be asked for again right where the fall begins.
  const falls = fadeOut && to - start >= EDGE_FRAMES;
  const end = falls ? to - EDGE_FRAMES : to;
  return [
    ...(rises ? [{ kind: 'fade', start: from, count: EDGE_FRAMES, fadeIn: true } as const] : []),
    ...(end > start ? [{ kind: 'segment', start, count: end - start } as const] : []),
    ...(falls ? [{ kind: 'fade', start: end, count: EDGE_FRAMES, fadeIn: false } as const] : []),
  ];
}
