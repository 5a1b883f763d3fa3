import type { Question } from '../types';
import { encodeMessage } from '../wire/message';
import type { EarlyAnswer, FirstQuestion } from '../wire/settings';

/** Asks what a page will ask first, so that what is answered in time comes with the page. */
export interface FirstQuestions {
  ask(): void;
  /** With the answers that are there by now. */
  soFar(): readonly FirstQuestion[];
  /** For the page, by a question's place: what is being asked for it already isn't asked twice. */
  answerTo(index: number): Promise<EarlyAnswer>;
}

/** What the page wants later than this may have changed. */
const FRESH_MS = 5000;

/** A failed answer reaches who waits for it, and nobody who asks later: by then all may be well. */
export function createFirstQuestions(
  questions: readonly Question[],
  invoke: (channel: string, args: readonly unknown[]) => Promise<unknown>,
  isFailed: (answer: unknown) => boolean = () => false,
): FirstQuestions {
  const asked = new Map<number, Promise<EarlyAnswer>>();
  const answers = new Map<number, string>();

  async function find(index: number): Promise<EarlyAnswer> {
    const [channel = '', ...args] = questions[index] ?? [];
    const answer = await invoke(channel, args);
    return { answer, hasFailed: isFailed(answer) };
  }

  return {
    ask() {
      for (const index of questions.keys()) {
        const finding = find(index);
        asked.set(index, finding);
        const forget = () => void asked.delete(index);
        finding.then(({ answer, hasFailed }) => {
          if (hasFailed) forget();
          else answers.set(index, encodeMessage([answer]));
        }, forget);
      }
      setTimeout(() => asked.clear(), FRESH_MS).unref();
    },
    soFar: () =>
      questions.map((question, index) => {
        const answer = answers.get(index);
        if (answer !== undefined) asked.delete(index);
        return { question, answer };
      }),
    answerTo(index) {
      const finding = asked.get(index) ?? find(index);
      asked.delete(index);
      return finding;
    },
  };
}
