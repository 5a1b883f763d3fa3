import type { SongStripView, StripPart } from './song-strip';

/** A strip is about so many pixels wide, and a pad or an edge of it as many as here at the most. */
const STRIP_PX = 1000;
const PART_PX = 50;

/** What of a strip moves as its song plays, to the pixel: two moments that look the same needn't both be drawn. */
export function stripLook({ blocks, lead, runOut, badge }: SongStripView): string {
  const parts = blocks.map(({ played, share, sounding, next, pad }) => [
    Math.round(played * share * STRIP_PX),
    // A section's end is seen at once, however little is left of it.
    played === 1,
    sounding,
    next,
    pad && [pad.state, playedPx(pad)],
  ]);
  return JSON.stringify([parts, lead && playedPx(lead), runOut && playedPx(runOut), badge]);
}

const playedPx = ({ played }: StripPart) => Math.round(played * PART_PX);
