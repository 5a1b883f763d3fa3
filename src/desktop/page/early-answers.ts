import { decodeMessage } from '../wire/message';
import type { FirstQuestion } from '../wire/settings';
import type { Transport } from './transport';

/** An answer that nobody has fetched while the page began is too old for who comes later. */
const FRESH_MS = 5000;

/**
 * Answers at once what the page asks first. What had no answer yet as the page came is asked while its scripts are still on
 * their way. Each answer goes to the first who asks the same; everybody after that asks anew.
 */
export function withEarlyAnswers(
  transport: Transport,
  questions: readonly FirstQuestion[],
  now = () => performance.now(),
): Transport {
  const beganMs = now();
  const answers = new Map(
    questions.map(({ question, answer }) => {
      const early = answer === undefined ? transport.invoke(...question) : Promise.resolve(decodeMessage(answer)[0]);
      // Whoever fetches it hears of its failure.
      early.catch(() => undefined);
      return [JSON.stringify(question), early];
    }),
  );
  return {
    ...transport,
    invoke(...question) {
      const key = answers.size > 0 ? JSON.stringify(question) : '';
      const answer = answers.get(key);
      answers.delete(key);
      return answer && now() - beganMs < FRESH_MS ? answer : transport.invoke(...question);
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
