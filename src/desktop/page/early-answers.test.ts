/*
 * Checks how the questions asked ahead of a page are shared out among the page's own calls. `open`
 * plays both sides: one fake `answer` serves the questions asked in advance as well as those the
 * page sends through its transport. Each question that reaches it is noted in `asked`, so a count
 * that stays the same shows that an early answer was used.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { createFirstQuestions } from '../messages/first-questions';
import type { Question } from '../types';
import { withEarlyAnswers, withoutOldAnswers } from './early-answers';
import type { Transport } from './transport';

afterEach(() => void vi.restoreAllMocks());

const KNOWN = { untilSec: Number.POSITIVE_INFINITY };

/** A page, and the main process that has heard its first questions a moment before. It answers "slow" when it is told to. */
async function open(...questions: Question[]) {
  const state = { nowMs: 0, isOnline: false };
  const asked: string[] = [];
  let answerSlow: (answer: unknown) => void = () => undefined;
  // Being async turns the throw into a rejection. So a question can fail in two ways: 'throws'
  // rejects, while 'fails' resolves with a value that the check given to `createFirstQuestions`
  // takes for a failure.
  async function answer(channel: string): Promise<unknown> {
    asked.push(channel);
    if (channel === 'slow') {
      return new Promise((resolve) => {
        answerSlow = resolve;
      });
    }
    if (channel === 'throws' && !state.isOnline) throw new Error('offline');
    return channel === 'fails' && !state.isOnline ? 'failed' : KNOWN;
  }
  const first = createFirstQuestions(questions, answer, (found) => found === 'failed');
  // A timer runs after the promise callbacks already queued, so whatever can be answered has been
  // by then.
  const settled = () => new Promise((resolve) => setTimeout(resolve));
  first.ask();
  await settled();

  const transport: Transport = {
    invoke: (channel, index) => (channel === 'desktop:first-answer' ? first.answerTo(Number(index)) : answer(channel)),
    ...{ send: vi.fn(), sendSync: vi.fn(), on: vi.fn() },
  };
  function begin(type: 'navigate' | 'reload' = 'navigate') {
    vi.spyOn(performance, 'getEntriesByType').mockReturnValue([{ type } as PerformanceNavigationTiming]);
    return withEarlyAnswers(transport, withoutOldAnswers(first.soFar()), () => state.nowMs);
  }
  const page = begin();
  await settled();
  // Looked up at the call, since each question on 'slow' puts a new resolver into the variable.
  return { ...page, begin, asked, state, answerSlow: (found: unknown) => answerSlow(found) };
}

// The early question counts one and 'az' makes two. The first 'latest' takes the early answer and
// removes it, so the second makes three.
it('gives an answer that came with the page to the first who asks the same, and asks anew for all others', async () => {
  const { invoke, asked } = await open(['list', { sort: 'latest' }]);
  await invoke('list', { sort: 'az' });
  expect(asked).toHaveLength(2);
  expect(await invoke('list', { sort: 'latest' })).toEqual(KNOWN);
  expect(asked).toHaveLength(2);
  await invoke('list', { sort: 'latest' });
  expect(asked).toHaveLength(3);
});

it('asks once what the page asks while its answer is still on the way', async () => {
  const { invoke, answerSlow, asked } = await open(['slow']);
  const answer = invoke('slow');
  answerSlow('songs');
  expect(await answer).toBe('songs');
  expect(asked).toHaveLength(1);
  void invoke('slow');
  expect(asked).toHaveLength(2);
});

it('gives nobody an answer that has grown old, and asks anew for a page that is loaded again', async () => {
  const { invoke, state, begin, asked } = await open(['list']);
  expect(await begin('reload').invoke('list')).toEqual(KNOWN);
  expect(asked).toHaveLength(2);
  // `invoke` still belongs to the first page, whose unused answer is now 6000 ms old, past the
  // limit of 5000.
  state.nowMs = 6000;
  await invoke('list');
  expect(asked).toHaveLength(3);
});

it.each(['fails', 'throws'])(
  'gives nobody an answer that %s before they ask: by now all may be well',
  async (channel) => {
    const { invoke, state } = await open([channel]);
    // `open` has waited until the failure was known and forgotten, so this call finds nothing
    // early.
    state.isOnline = true;
    expect(await invoke(channel)).toEqual(KNOWN);
  },
);

it('tells whoever waits for it of a failure', async () => {
  const { invoke, answerSlow } = await open(['slow']);
  const answer = invoke('slow');
  answerSlow('failed');
  expect(await answer).toBe('failed');
});
