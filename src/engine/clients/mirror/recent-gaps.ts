/** How far the copy was behind what the room heard, at one moment. */
export interface Gap {
  readonly atMs: number;
  readonly heardSec: number;
  readonly lagSec: number;
}

/** Why the latest gaps say nothing of how well the copy keeps up; or the gap to act on. */
export type Judgement = 'too-early' | 'reference-still' | 'local-still' | { readonly gapSec: number };

const MOST_KEPT = 8;
/** A single late push must not move the copy. */
const JUDGED = 5;
const MOTION_SPAN_MS = 300;
/** A clock that advances less than this share of the time that passes stands still. */
const MOTION_RATIO = 0.5;

export function withGap(gaps: readonly Gap[], gap: Gap): readonly Gap[] {
  return [...gaps, gap].slice(-MOST_KEPT);
}

export function judge(gaps: readonly Gap[]): Judgement {
  const [oldest, newest] = [gaps[0], gaps.at(-1)];
  if (!oldest || !newest || newest.atMs - oldest.atMs < MOTION_SPAN_MS) return 'too-early';
  const leastSec = (MOTION_RATIO * (newest.atMs - oldest.atMs)) / 1000;
  const heardSec = newest.heardSec - oldest.heardSec;
  if (heardSec < leastSec) return 'reference-still';
  if (heardSec - (newest.lagSec - oldest.lagSec) < leastSec) return 'local-still';
  return { gapSec: median(gaps.slice(-JUDGED).map(({ lagSec }) => lagSec)) };
}

function median(values: readonly number[]): number {
  const ordered = values.toSorted((a, b) => a - b);
  const middle = (ordered.length - 1) / 2;
  return ((ordered[Math.floor(middle)] ?? 0) + (ordered[Math.ceil(middle)] ?? 0)) / 2;
}
