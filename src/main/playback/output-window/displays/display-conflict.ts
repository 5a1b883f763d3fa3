import type { DisplayConflictInfo } from '../../../../shared/ipc/shell';
import { type DisplayOptions, resolveOutputDisplay } from './choose-display';
import type { DisplayRecord } from './display';

export interface OutputInPlace {
  /** The display of an open output window. */
  readonly liveOutputDisplayId: number | null;
  /** The display that a held output waits for. */
  readonly heldOutputDisplayId: number | null;
}

/** What the operator is warned by, when the output would land on the controls or stay away because of them. */
export function resolveDisplayConflict(
  displays: readonly DisplayRecord[],
  options: DisplayOptions,
  { liveOutputDisplayId, heldOutputDisplayId }: OutputInPlace,
): DisplayConflictInfo {
  const next = resolveOutputDisplay(displays, options);
  const liveId = displays.find(({ id }) => id === liveOutputDisplayId)?.id ?? null;
  const inPlaceId = heldOutputDisplayId ?? liveId;
  return {
    count: displays.length,
    wouldFallBack: inPlaceId === null && next.reason === 'controller-display-fallback-single',
    forceDualOutput: options.forceDualOutput,
    selectedId: inPlaceId ?? next.display?.id ?? null,
    outputHeld: heldOutputDisplayId !== null,
    nextPlayMode: next.display ? 'dual' : 'single',
  };
}
