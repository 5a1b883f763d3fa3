import type { Question } from '../types';
import { encodeMessage } from '../wire/message';
import type { FirstQuestion } from '../wire/settings';

type Invoke = (channel: string, args: readonly unknown[]) => Promise<unknown>;

/** Asks what a page will ask first, so that what is answered in time comes with the page. */
export interface FirstQuestions {
  ask(): void;
  /** With the answers that are there by now. */
  soFar(): readonly FirstQuestion[];
  /** For the page: what was asked for it already isn't asked twice. */
  readonly invoke: Invoke;
}

/** What the page wants later than this may have changed. */
const FRESH_MS = 5000;

export function createFirstQuestions(questions: readonly Question[], invoke: Invoke): FirstQuestions {
  const asked = new Map<string, Promise<unknown>>();
  const answers = new Map<string, string>();
  return {
    ask() {
      for (const question of questions) {
        const [channel, ...args] = question;
        const key = JSON.stringify(question);
        const answer = invoke(channel, args);
        asked.set(key, answer);
        // The page asks again for what has failed, and tells of it.
        answer.then(
          (result) => answers.set(key, encodeMessage([result])),
          () => asked.delete(key),
        );
      }
      setTimeout(() => asked.clear(), FRESH_MS).unref();
    },
    soFar: () =>
      questions.map((question) => {
        const key = JSON.stringify(question);
        const answer = answers.get(key);
        if (answer !== undefined) asked.delete(key);
        return { question, answer };
      }),
    invoke(channel, args) {
      const key = asked.size > 0 ? JSON.stringify([channel, ...args]) : '';
      const answer = asked.get(key);
      asked.delete(key);
      return answer ?? invoke(channel, args);
    },
  };
}
