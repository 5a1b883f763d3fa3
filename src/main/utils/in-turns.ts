import { setImmediate as nextTurn } from 'node:timers/promises';

/**
 * Does long work item by item. Between two of them, this process answers whatever else has come: a key, a slide change.
 * Anything may have changed by then, so what is done to an item is also decided in its turn. It ends where an item's work
 * fails.
 */
export async function inTurns<Item, Answer>(items: Iterable<Item>, work: (item: Item) => Answer): Promise<Answer[]> {
  const answers: Answer[] = [];
  for (const item of items) {
    if (answers.length > 0) await nextTurn();
    answers.push(work(item));
  }
  return answers;
}
