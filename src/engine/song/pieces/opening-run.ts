import { EDGE_FRAMES, type StemPiece } from './stem-piece';

/** What plays before a song's own start, as long for the band as for the vocals. */
export interface OpeningRun {
  readonly pieces: readonly StemPiece[];
  /** It isn't silent, and leads into the song's start. */
  readonly plays: boolean;
}

/** `lead` frames that end where `start` is recorded; only the last `frames` of them play, after a short rise. */
export function openingRun(lead: number, frames: number, start: number): OpeningRun {
  const played = Math.min(frames, lead, start);
  if (played <= 2 * EDGE_FRAMES) return { pieces: silenceOf(lead), plays: false };
  const from = start - played;
  return {
    plays: true,
    pieces: [
      ...silenceOf(lead - played),
      { kind: 'fade', start: from, count: EDGE_FRAMES, fadeIn: true },
      { kind: 'segment', start: from + EDGE_FRAMES, count: played - EDGE_FRAMES },
    ],
  };
}

/** The run, then the list: what sounds already doesn't rise again at the song's start. */
export function ledInto({ pieces: opening, plays }: OpeningRun, pieces: readonly StemPiece[]): readonly StemPiece[] {
  const [first, ...rest] = pieces;
  if (!plays || first?.kind !== 'fade' || !first.fadeIn) return [...opening, ...pieces];
  return [...opening, { kind: 'segment', start: first.start, count: first.count }, ...rest];
}

export function silenceOf(count: number): StemPiece[] {
  return count > 0 ? [{ kind: 'silence', count }] : [];
}
