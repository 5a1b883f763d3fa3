import { createStore, type StoreApi } from 'zustand/vanilla';
import type { Wording } from '../../../../shared/words/wording';

/** A question with a yes and a no. */
export interface ConfirmPrompt {
  readonly title: string | readonly Wording[];
  /** In parts where it holds a name, which stands as it is. */
  readonly message: string | readonly Wording[];
  readonly confirmText: string;
  /** "Cancel" when absent. */
  readonly cancelText?: string;
  readonly destructive: boolean;
  /** How much it is about. */
  readonly note?: string | undefined;
  /** What else the answer changes. */
  readonly warning?: string;
  /** The names it changes, shown as they stand. */
  readonly details?: readonly string[];
}

/** One question at a time to the operator, which a view draws from `state`. */
export interface Question<Prompt extends ConfirmPrompt = ConfirmPrompt> {
  readonly state: StoreApi<Prompt | null>;
  /** A question that still stands is answered with no. */
  ask(prompt: Prompt): Promise<boolean>;
  answer(yes: boolean): void;
}

export function createQuestion<Prompt extends ConfirmPrompt = ConfirmPrompt>(): Question<Prompt> {
  const state = createStore<Prompt | null>(() => null);
  let settle: ((yes: boolean) => void) | null = null;

  function answer(yes: boolean): void {
    const settled = settle;
    settle = null;
    state.setState(null, true);
    settled?.(yes);
  }

  return {
    state,
    ask(prompt) {
      answer(false);
      state.setState(prompt, true);
      return new Promise((resolve) => {
        settle = resolve;
      });
    },
    answer,
  };
}
