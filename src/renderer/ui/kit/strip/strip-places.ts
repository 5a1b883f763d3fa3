import type { SongStripView, StripBlock } from '../../../../shared/songs/strip/drawn/song-strip';
import { shareOf } from '../../../../shared/values/share-of';

/**
 * Where everything stands along a strip. The sections share what the fixed parts leave; the blocks, the bar under them, its
 * presses and the badge all go by these places, so that what is pressed is what is seen above it.
 */
export interface StripPlaces {
  /** The badge's middle: over what plays next. Null when nothing does. */
  readonly next: string | null;
  /** How far the song has played. */
  readonly played: string;
  /** The second of the slide's own order that is drawn at `x` of a strip as wide as that. */
  secondAt(x: number, width: number, leavingPx: number): number;
}

/** In pixels; the sheet draws them as wide. */
const PAD_PX = 40;
const LEAD_PX = 16;
const RUN_OUT_PX = 12;
const GAP_PX = 1;

/** Blocks whose pad has just gone. It shrinks away, its gap with it, by the width that the sheet animates. */
export type LeavingPads = Pick<ReadonlySet<string>, 'has'>;

/** A length from the strip's left: pixels, a share of the sections' width, and pads that shrink away. */
interface Place {
  readonly px: number;
  readonly share: number;
  readonly leaving: number;
}

interface PlacedBlock {
  readonly block: StripBlock;
  readonly from: Place;
  readonly to: Place;
  /** Where the next block begins. */
  readonly next: Place;
}

export function stripPlaces(view: SongStripView, leaving: LeavingPads): StripPlaces {
  const blocks = placedBlocks(view, leaving);
  const end = blocks.at(-1)?.next ?? { px: 0, share: 0, leaving: 0 };
  const fixed = { ...end, px: end.px - GAP_PX + (view.runOut ? RUN_OUT_PX : 0) };

  function css({ px, share, leaving: pads }: Place): string {
    const shrinking = (count: number) => (count > 0 ? ` + ${count} * var(--qx-strip-leaving)` : '');
    return `calc((100% - (${fixed.px}px${shrinking(fixed.leaving)})) * ${share} + ${px}px${shrinking(pads)})`;
  }

  const next = nextPlace(blocks);
  return {
    next: next && css(next),
    played: css(playedPlace(view, blocks)),
    secondAt(x, width, leavingPx) {
      const sectionsPx = Math.max(1, width - fixed.px - fixed.leaving * leavingPx);
      const pxOf = ({ px, share, leaving: pads }: Place) => px + share * sectionsPx + pads * leavingPx;
      const under = blocks.findLast(({ from }) => pxOf(from) <= x);
      if (!under) return 0;
      const { block, from, to } = under;
      return block.startSec + block.durationSec * shareOf(x - pxOf(from), pxOf(to) - pxOf(from));
    },
  };
}

function placedBlocks({ blocks, lead }: SongStripView, leaving: LeavingPads): PlacedBlock[] {
  let from: Place = { px: lead ? LEAD_PX : 0, share: 0, leaving: 0 };
  return blocks.map((block) => {
    const to = { ...from, share: from.share + block.share };
    const next = {
      ...to,
      px: to.px + GAP_PX + (block.pad ? PAD_PX + GAP_PX : 0),
      leaving: to.leaving + (!block.pad && leaving.has(block.itemId) ? 1 : 0),
    };
    const placed = { block, from, to, next };
    from = next;
    return placed;
  });
}

function nextPlace(blocks: readonly PlacedBlock[]): Place | null {
  const waiting = blocks.find(({ block }) => block.pad?.state === 'waiting');
  if (waiting) return { ...waiting.to, px: waiting.to.px + GAP_PX + PAD_PX / 2 };
  const next = blocks.find(({ block }) => block.next);
  return next ? { ...next.from, share: next.from.share + next.block.share / 2 } : null;
}

function playedPlace({ lead, runOut }: SongStripView, blocks: readonly PlacedBlock[]): Place {
  const started = blocks.findLast(({ block }) => block.played > 0);
  if (!started) return { px: (lead?.played ?? 0) * LEAD_PX, share: 0, leaving: 0 };
  const { block, from, to } = started;
  if (block.played < 1) return { ...from, share: from.share + block.share * block.played };
  // The bar waits in front of a pad that holds.
  const ofPad = !block.pad || block.pad.state === 'holding' ? 0 : block.pad.played * (GAP_PX + PAD_PX);
  const isLast = started === blocks.at(-1);
  return { ...to, px: to.px + ofPad + (isLast && runOut ? runOut.played * RUN_OUT_PX : 0) };
}
