import type { StopQuestion } from '../../../../shared/customer-copy/playback';
import type { StoreContext } from './context';

/** One question before the operator, in British English. */
export interface Question extends StopQuestion {
  readonly kind: 'single' | 'preview' | 'resume';
  /** "Cancel" when absent. */
  readonly cancelText?: string;
}

export interface Questions {
  /** Settles with the answer. A question that another one pushes aside is answered No. */
  ask(question: Question): Promise<boolean>;
  answer(yes: boolean): void;
}

export function createQuestions({ set }: Pick<StoreContext, 'set'>): Questions {
  let settle: ((yes: boolean) => void) | null = null;

  function answer(yes: boolean): void {
    const asked = settle;
    settle = null;
    set({ override: null });
    asked?.(yes);
  }

  return {
    ask(question) {
      answer(false);
      set({ override: question });
      return new Promise((resolve) => {
        settle = resolve;
      });
    },
    answer,
  };
}
