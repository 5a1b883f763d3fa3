import { afterEach, expect, it, vi } from 'vitest';
import { createFirstQuestions } from '../messages/first-questions';
import type { Question } from '../types';
import { withEarlyAnswers, withoutOldAnswers } from './early-answers';
import type { Transport } from './transport';

afterEach(() => void vi.restoreAllMocks());

/** A page that begins after the main process has heard its first questions; it can answer "known" in time. */
async function open(...questions: Question[]) {
  let nowMs = 0;
  const first = createFirstQuestions(questions, async (channel) =>
    channel === 'known' ? { untilSec: Number.POSITIVE_INFINITY } : new Promise(() => undefined),
  );
  first.ask();
  await Promise.resolve();

  let asked = 0;
  const invoke = vi.fn<Transport['invoke']>(async (channel) => {
    asked += 1;
    if (channel === 'fails') throw new Error('offline');
    return asked;
  });
  const transport: Transport = { invoke, send: vi.fn(), sendSync: vi.fn(), on: vi.fn() };
  function begin(type: 'navigate' | 'reload' = 'navigate') {
    vi.spyOn(performance, 'getEntriesByType').mockReturnValue([{ type } as PerformanceNavigationTiming]);
    return withEarlyAnswers(transport, withoutOldAnswers(first.soFar()), () => nowMs);
  }
  const wait = (ms: number) => {
    nowMs += ms;
  };
  return { ...begin(), begin, invoked: invoke, wait };
}

it('gives an early answer to the first who asks the same, and asks anew for all others', async () => {
  const { invoke, invoked } = await open(['list', { sort: 'latest' }]);
  expect(invoked).toHaveBeenCalledExactlyOnceWith('list', { sort: 'latest' });
  expect(await invoke('list', { sort: 'az' })).toBe(2);
  expect(await invoke('list', { sort: 'latest' })).toBe(1);
  expect(await invoke('list', { sort: 'latest' })).toBe(3);
});

it('asks nothing that was answered before the page came, until it is loaded again', async () => {
  const { invoke, invoked, begin } = await open(['known', 1]);
  expect(invoked).not.toHaveBeenCalled();
  expect(await invoke('known', 1)).toEqual({ untilSec: Number.POSITIVE_INFINITY });
  expect(await begin('reload').invoke('known', 1)).toBe(1);
});

it('gives nobody an answer that has grown old', async () => {
  const { invoke, wait } = await open(['list']);
  wait(6000);
  expect(await invoke('list')).toBe(2);
});

it('tells of a failure whoever asks, and nobody else', async () => {
  const { invoke } = await open(['fails'], ['fails', 'unasked']);
  await new Promise((resolve) => setTimeout(resolve));
  await expect(invoke('fails')).rejects.toThrow('offline');
});

it('asks once what the page asks while its answer is still on the way', async () => {
  const answers: ((answer: string) => void)[] = [];
  const invoke = vi.fn(() => new Promise((resolve) => void answers.push(resolve)));
  const first = createFirstQuestions([['list', { sort: 'latest' }]], invoke);
  first.ask();
  expect(first.soFar()).toEqual([{ question: ['list', { sort: 'latest' }], answer: undefined }]);
  const asked = first.invoke('list', [{ sort: 'latest' }]);
  answers[0]?.('songs');
  expect(await asked).toBe('songs');
  expect(invoke).toHaveBeenCalledOnce();
  void first.invoke('list', [{ sort: 'latest' }]);
  expect(invoke).toHaveBeenCalledTimes(2);
});
