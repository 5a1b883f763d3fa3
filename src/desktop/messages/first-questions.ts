import type { Question } from '../types';
import { encodeMessage } from '../wire/message';
import type { FirstQuestion } from '../wire/settings';

/** Asks what a page will ask first, so that what is answered in time comes with the page. */
export interface FirstQuestions {
  ask(): void;
  /** With the answers that are there by now. */
  soFar(): readonly FirstQuestion[];
}

export function createFirstQuestions(
  questions: readonly Question[],
  invoke: (channel: string, args: readonly unknown[]) => Promise<unknown>,
): FirstQuestions {
  const answers = new Map<Question, string>();
  return {
    ask() {
      for (const question of questions) {
        const [channel, ...args] = question;
        // The page asks again for what has failed, and tells of it.
        invoke(channel, args).then(
          (answer) => answers.set(question, encodeMessage([answer])),
          () => undefined,
        );
      }
    },
    soFar: () => questions.map((question) => ({ question, answer: answers.get(question) })),
  };
}
