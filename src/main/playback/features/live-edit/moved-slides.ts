import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';

/**
 * The slides that both orders hold and that were moved: as few as turn one order into the other. The one that the service
 * stands on stays, since it is what the others are before or after. A slideshow moves as a whole, and its slides within it.
 */
export function movedSlides(
  before: readonly PreparedSlide[],
  after: readonly PreparedSlide[],
  anchorId: string | null,
): ReadonlySet<string> {
  const placeWas = new Map(before.map(({ id }, index) => [id, index]));
  const rows = new Map<string | null, Place[]>();
  for (const { id, groupId } of after) {
    const was = placeWas.get(id);
    if (was === undefined) continue;
    const slideshow = groupId === id ? null : groupId;
    rows.set(slideshow, [...(rows.get(slideshow) ?? []), { id, was }]);
  }
  const moved = new Set<string>();
  for (const row of rows.values()) {
    const stay = staying(row, anchorId);
    for (const { id } of row) if (!stay.has(id)) moved.add(id);
  }
  return moved;
}

interface Place {
  readonly id: string;
  readonly was: number;
}

/** The longest run whose places were in this order already. */
function staying(row: readonly Place[], anchorId: string | null): ReadonlySet<string> {
  const anchorAt = row.findIndex(({ id }) => id === anchorId);
  const anchor = row[anchorAt];
  const candidates = row.filter(({ was }, at) => !anchor || Math.sign(at - anchorAt) === Math.sign(was - anchor.was));
  /** By length, each ending as early as it can: the next place goes on from there most easily. */
  const runs: (readonly Place[])[] = [];
  for (const place of candidates) {
    const length = runs.findLastIndex((run) => (run.at(-1)?.was ?? 0) < place.was) + 1;
    runs[length] = [...(runs[length - 1] ?? []), place];
  }
  return new Set(runs.at(-1)?.map(({ id }) => id));
}
