import type { SongStripView, StripPart } from './song-strip';

/** About as wide as a strip is: it moves from pixel to pixel. */
const STRIP_PX = 1000;
const FRAME_MS = 16;
/** A pad or an edge is no wider, and is played faster. */
const PART_PX = 50;

/** What of a strip is seen to move as its song plays: two moments that look the same needn't both be drawn. */
export function stripLook({ blocks, lead, runOut, badge }: SongStripView): string {
  const parts = blocks.map(({ played, share, sounding, next, pad }) => [
    Math.floor(played * share * STRIP_PX),
    // A section's end is seen at once, however little is left of it.
    played === 1,
    sounding,
    next,
    pad && [pad.state, playedPx(pad)],
  ]);
  return JSON.stringify([parts, lead && playedPx(lead), runOut && playedPx(runOut), badge]);
}

/** How long the strip of a song looks the same while it plays: a short song's moves fast. */
export const stripStepMs = (songSec: number): number => Math.max(FRAME_MS, (songSec * 1000) / STRIP_PX);

const playedPx = ({ played }: StripPart) => Math.round(played * PART_PX);
