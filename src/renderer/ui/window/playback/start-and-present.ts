import type { OneSlideStartAnswer } from '../../../../shared/ipc/playback';
import { previewGate } from '../previews/preview-gate';

/** What the main process has said to a start. */
export interface StartAnswer {
  readonly started: boolean;
  /** A playlist plays, and the operator has to agree that it stops. */
  readonly needsConfirmation: boolean;
}

/** One way to play something. What it does with a refusal is its own. */
export interface StartDoor<Answer extends StartAnswer> {
  start(confirmed: boolean): Promise<Answer>;
  /** The operator has agreed already. */
  readonly confirmed?: boolean;
  /** Asks the operator; without it, a start that would have to ask is refused. */
  ask?(): Promise<boolean>;
  /** A playlist opens paused. False when it can't play, and then isn't shown. */
  play?(): Promise<boolean>;
  /** Shows the presenter. */
  present(): void;
}

export interface StartResult<Answer extends StartAnswer> {
  readonly outcome: 'started' | 'refused' | 'declined';
  readonly answer: Answer;
}

/** Every start of a service goes through here: once it is accepted, the sound is the service's, and no preview plays on. */
export async function startAndPresent<Answer extends StartAnswer>(
  door: StartDoor<Answer>,
): Promise<StartResult<Answer>> {
  const { confirmed = false } = door;
  let answer = await door.start(confirmed);
  if (answer.needsConfirmation && !confirmed && door.ask) {
    if (!(await door.ask())) return { outcome: 'declined', answer };
    answer = await door.start(true);
  }
  if (!answer.started) return { outcome: 'refused', answer };
  previewGate.stopAll();
  if ((await door.play?.()) !== false) door.present();
  return { outcome: 'started', answer };
}

/** The answer to the start of one slide. The operator reads `error`; null where nobody gives a reason. */
export interface OneSlideStart extends StartAnswer {
  readonly reason: OneSlideStartAnswer['reason'] | null;
  readonly error: string | null;
}

/** A call that fails has refused. */
export async function startOneSlide(call: () => Promise<OneSlideStartAnswer>): Promise<OneSlideStart> {
  const { success, needsConfirmation, reason, error } = await call().catch((): OneSlideStartAnswer => ({}));
  return {
    started: success === true,
    needsConfirmation: needsConfirmation !== undefined,
    reason: reason ?? null,
    error: error ?? null,
  };
}
