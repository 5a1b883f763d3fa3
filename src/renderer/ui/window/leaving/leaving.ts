import type { CorvaneAPI } from '../../../../preload/corvane-api';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { createSlot } from '../tools/slot';
import { isTypedInto } from '../top/parts';

/** Somebody who has what would be lost with the window: words just typed, an edit that waits for its Save. */
export interface Keeper {
  holds(): boolean;
  /** Stores it, or asks the operator what becomes of it; answers whether the window may go, for good where `quits`. */
  settle(quits: boolean): Promise<boolean>;
}

const keepers = new Set<Keeper>();
let leaving: Promise<boolean> | null = null;
/** The operator has agreed to lose what is here; whatever is written from then on counts again. */
let isGivenUp = false;

export function keepWindow(keeper: Keeper): Unsubscribe {
  keepers.add(keeper);
  return () => void keepers.delete(keeper);
}

/** Asks whether what isn't saved may be lost; the frame draws it. */
export const unsavedQuestion = createSlot<() => Promise<boolean>>();

export async function askToLose(): Promise<boolean> {
  isGivenUp ||= (await unsavedQuestion.value?.()) ?? true;
  return isGivenUp;
}

/** Keeps the window until something is stored. */
export function storing<Answer>(write: Promise<Answer>): Promise<Answer> {
  const settled = write.then(
    () => true,
    () => true,
  );
  const leave = keepWindow({ holds: () => true, settle: () => settled });
  void settled.then(leave);
  return write;
}

/**
 * Whoever is about to end what is on screen asks here first. What was opened last is settled first; one refusal is enough, and
 * who asks meanwhile gets the same answer.
 */
export function leaveWindow(quits = true): Promise<boolean> {
  leaving ??= settleAll(quits).finally(() => {
    leaving = null;
  });
  return leaving;
}

/** Settling one may leave something to another. */
async function settleAll(quits: boolean): Promise<boolean> {
  const settled = new Set<Keeper>();
  const next = () => [...keepers].findLast((keeper) => !settled.has(keeper) && keeper.holds());
  for (let keeper = next(); keeper; keeper = next()) {
    settled.add(keeper);
    if (!(await keeper.settle(quits))) return false;
  }
  return true;
}

/** Holds the window back while anything would be lost with it, and closes it once all of that is settled. */
export function guardWindow({ on, window: frame }: Pick<CorvaneAPI, 'on' | 'window'>): void {
  let reloads = false;
  navigation.addEventListener('navigate', ({ navigationType }) => {
    reloads = navigationType === 'reload';
  });
  const count = () => {
    isGivenUp = false;
  };
  addEventListener('input', count, { capture: true });
  addEventListener('beforeunload', (event) => {
    if (reloads || isGivenUp) return;
    if (leaveField() || [...keepers].some((keeper) => keeper.holds())) event.preventDefault();
  });
  on('window:close-held', async ({ quits }) => {
    if (await leaveWindow(quits)) await frame.close();
  });
}

/** A field may take what was typed only as it is left. Answers whether there was one. */
function leaveField(): boolean {
  const { activeElement } = document;
  if (!isTypedInto(activeElement)) return false;
  activeElement.blur();
  return true;
}
