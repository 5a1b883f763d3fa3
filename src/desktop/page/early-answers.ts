import { decodeMessage } from '../wire/message';
import type { EarlyAnswer, FirstQuestion } from '../wire/settings';
import type { Transport } from './transport';

/** An answer that nobody has fetched while the page began is too old for who comes later. */
const FRESH_MS = 5000;

/**
 * Answers at once what the page asks first. What had no answer yet as the page came is asked while its scripts are still on
 * their way. Each answer goes to the first who asks the same, and one that has failed only to who waits for it by then;
 * everybody after that asks anew.
 */
export function withEarlyAnswers(
  transport: Transport,
  questions: readonly FirstQuestion[],
  now = () => performance.now(),
): Transport {
  const beganMs = now();
  const early = new Map<string, Promise<EarlyAnswer>>();
  for (const [index, { question, answer }] of questions.entries()) {
    const key = JSON.stringify(question);
    const finding =
      answer === undefined
        ? (transport.invoke('desktop:first-answer', index) as Promise<EarlyAnswer>)
        : Promise.resolve({ answer: decodeMessage(answer)[0], hasFailed: false });
    const forget = () => void early.delete(key);
    early.set(key, finding);
    finding.then(({ hasFailed }) => hasFailed && forget(), forget);
  }
  return {
    ...transport,
    invoke(...question) {
      const key = early.size > 0 ? JSON.stringify(question) : '';
      const finding = early.get(key);
      early.delete(key);
      return finding && now() - beganMs < FRESH_MS
        ? finding.then(({ answer }) => answer)
        : transport.invoke(...question);
    },
  };
}

/** A page that is loaded again finds the same answers with its bridge, and they may no longer be true. */
export function withoutOldAnswers(questions: readonly FirstQuestion[]): readonly FirstQuestion[] {
  const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return navigation?.type === 'navigate'
    ? questions
    : questions.map(({ question }) => ({ question, answer: undefined }));
}
