import type { StockRefreshRun } from '../../../../../shared/ipc/downloads';
import { clampPercent } from './percent';

type Run = StockRefreshRun | null;
type Owns = (fileId: string) => boolean;
/** The files on their way, with their percent. */
export type InFlight = ReadonlyMap<string, number>;

/** A file that is being replaced counts as here: its old copy plays until the new one has landed. */
export const isHeldThroughRefresh = (run: Run, fileId: string): boolean =>
  run !== null && Object.hasOwn(run.sizes, fileId);

const owedBy = (run: Run, owns: Owns): readonly string[] =>
  Object.keys(run?.sizes ?? {}).filter((fileId) => owns(fileId) && !run?.landed.includes(fileId));

export const refreshRunOwes = (run: Run, owns: Owns): boolean => owedBy(run, owns).length > 0;

/** With what the run still owes: between two of its files nothing may be in flight, and the set isn't complete yet. */
export function inFlightThroughRefresh(run: Run, inFlight: InFlight, owns: Owns): InFlight {
  const waiting = owedBy(run, owns).filter((fileId) => !inFlight.has(fileId));
  return waiting.length === 0 ? inFlight : new Map([...inFlight, ...waiting.map((fileId) => [fileId, 0] as const)]);
}

/** How far the run has got with the set, at most 99; null when anything else is on its way, too. */
export function refreshRunPercent(run: Run, inFlight: InFlight, owns: Owns): number | null {
  if (!run || inFlight.size === 0 || [...inFlight.keys()].some((fileId) => !isHeldThroughRefresh(run, fileId))) {
    return null;
  }
  let total = 0;
  let done = 0;
  for (const [fileId, size] of Object.entries(run.sizes)) {
    if (!owns(fileId)) continue;
    total += size;
    done += run.landed.includes(fileId) ? size : (size * clampPercent(inFlight.get(fileId) ?? 0)) / 100;
  }
  return total > 0 ? Math.min(99, Math.round((done / total) * 100)) : null;
}
