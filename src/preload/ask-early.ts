import type { WindowMessages } from './desktop-bridge';

/** A channel and what it is asked. */
export type Question = readonly [channel: string, ...args: readonly unknown[]];

/** An answer that nobody has fetched while the page began is too old for who comes later. */
const FRESH_MS = 5000;

/**
 * Asks at once what the page will ask first, while its scripts are still on their way. Each answer goes to the first who asks
 * the same; everybody after that asks anew.
 */
export function askEarly<Messages extends WindowMessages>(
  messages: Messages,
  questions: readonly Question[],
  now = () => performance.now(),
): Messages {
  const askedMs = now();
  const answers = new Map(
    questions.map((question) => {
      const answer = messages.invoke(...question);
      // Whoever fetches it hears of its failure.
      answer.catch(() => undefined);
      return [JSON.stringify(question), answer];
    }),
  );
  return {
    ...messages,
    invoke(...question) {
      const key = answers.size > 0 ? JSON.stringify(question) : '';
      const answer = answers.get(key);
      answers.delete(key);
      return answer && now() - askedMs < FRESH_MS ? answer : messages.invoke(...question);
    },
  };
}
