import { type DisplayRecord, isMirror } from './display';
import { findBySavedFacts, type SavedDisplayFacts } from './saved-facts';

/** What the choice of a display is made from. */
export interface DisplayOptions {
  readonly savedDisplayId: number | null;
  readonly savedDisplayFacts: SavedDisplayFacts | null;
  /** Where the controller window stands; null when that can't be told. */
  readonly controllerDisplayId: number | null;
  /** The output may cover the controller window. */
  readonly forceDualOutput: boolean;
}

export type DisplayResolution =
  | {
      readonly display: DisplayRecord;
      readonly reason:
        | 'saved-choice'
        | 'saved-choice-by-facts'
        | 'first-external-fallback'
        | 'controller-display-avoided-default';
    }
  | { readonly display: null; readonly reason: 'no-external' | 'controller-display-fallback-single' };

const SINGLE_WINDOW = { display: null, reason: 'controller-display-fallback-single' } as const;

/** The display that a session's output opens on; null leaves picture and sound to the controller window. */
export function resolveOutputDisplay(displays: readonly DisplayRecord[], options: DisplayOptions): DisplayResolution {
  const externals = displays.filter(({ isPrimary }) => !isPrimary);
  if (externals.length === 0) return { display: null, reason: 'no-external' };
  const isAvoided = ({ id }: DisplayRecord) => isUnderControls(id, displays, options);

  const chosen = externals.find(({ id }) => id === options.savedDisplayId);
  if (chosen) return isAvoided(chosen) ? SINGLE_WINDOW : { display: chosen, reason: 'saved-choice' };
  const known = findBySavedFacts(externals, options.savedDisplayFacts);
  if (known && !isAvoided(known)) return { display: known, reason: 'saved-choice-by-facts' };

  const free = externals.filter((display) => !isAvoided(display));
  const [first] = free;
  if (!first) return SINGLE_WINDOW;
  const reason = free.length === externals.length ? 'first-external-fallback' : 'controller-display-avoided-default';
  return { display: first, reason };
}

/** An output over the controls would lock the operator out, also one that is mirrored there. */
export function isUnderControls(
  displayId: number,
  displays: readonly DisplayRecord[],
  { controllerDisplayId, forceDualOutput }: Pick<DisplayOptions, 'controllerDisplayId' | 'forceDualOutput'>,
): boolean {
  const [display, controls] = [displayId, controllerDisplayId].map((id) => displays.find((one) => one.id === id));
  return !forceDualOutput && !!display && !!controls && isMirror(display, controls);
}
