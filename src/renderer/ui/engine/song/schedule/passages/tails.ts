import type { Tail } from '../../pieces/vocal-edits';
import type { Release } from '../vocal-leave';

/** What is left of a held note from a frame of its recording on, laid from a place of the list. */
export function tailsFrom(at: number, outAt: number, { leave, cutAt, tailEnd }: Release): Tail[] {
  if (tailEnd <= outAt) return [];
  const fadeStart = cutAt ?? leave;
  const fadeAt = cutAt === null ? outAt : Math.max(outAt, cutAt);
  const held: Tail = { at, count: fadeAt - outAt, outStart: outAt, tailFrom: 0, tailTo: 0 };
  const fading: Tail = {
    at: at + held.count,
    count: tailEnd - fadeAt,
    outStart: fadeAt,
    tailFrom: (fadeAt - fadeStart) / (tailEnd - fadeStart),
    tailTo: 1,
  };
  return held.count > 0 ? [held, fading] : [fading];
}
