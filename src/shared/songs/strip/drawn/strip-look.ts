import type { SongStripView, StripPart } from './song-strip';

/** A song of four minutes moves by about a pixel a quarter of a second. */
const STEPS_A_SEC = 4;
/** A pad or an edge is no wider, and is played faster. */
const PART_PX = 50;

/** What of a strip is seen to move as its song plays: two moments that look the same needn't both be drawn. */
export function stripLook({ blocks, lead, runOut, badge }: SongStripView): string {
  const parts = blocks.map(({ played, durationSec, sounding, next, pad }) => [
    Math.floor(played * durationSec * STEPS_A_SEC),
    // A section's end is seen at once, however little is left of it.
    played === 1,
    sounding,
    next,
    pad && [pad.state, playedPx(pad)],
  ]);
  return JSON.stringify([parts, lead && playedPx(lead), runOut && playedPx(runOut), badge]);
}

const playedPx = ({ played }: StripPart) => Math.round(played * PART_PX);
