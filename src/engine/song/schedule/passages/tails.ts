import type { Tail } from '../../pieces/vocal-edits';
import type { Release } from '../vocal-leave';

/** What is left of a held note from a frame of its recording on, laid from a place of the list; none once it has died. */
export function tailsFrom(at: number, outStart: number, { leave, cutAt, tailEnd }: Release): Tail[] {
  if (tailEnd <= outStart) return [];
  const fallStart = cutAt ?? leave;
  return [
    {
      at,
      count: tailEnd - outStart,
      outStart,
      held: Math.max(0, fallStart - outStart),
      fallen: Math.max(0, outStart - fallStart) / (tailEnd - fallStart),
    },
  ];
}
