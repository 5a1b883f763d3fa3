/*
 * Tells early answers from fresh ones by number: each answer is the count of questions asked so
 * far. The clock is a variable that `wait` moves, so an answer grows old without delay.
 */
import { expect, it, vi } from 'vitest';
import { askEarly } from './ask-early';
import type { WindowMessages } from './desktop-bridge';

function open(questions: Parameters<typeof askEarly>[1]) {
  let asked = 0;
  let nowMs = 0;
  const invoke = vi.fn<WindowMessages['invoke']>(async (channel) => {
    asked += 1;
    if (channel === 'fails') throw new Error('offline');
    return asked;
  });
  const messages: WindowMessages = { invoke, send: vi.fn(), sendSync: vi.fn(), on: vi.fn() };
  const wait = (ms: number) => {
    nowMs += ms;
  };
  return { ...askEarly(messages, questions, () => nowMs), invoked: invoke, wait };
}

it('gives an early answer to the first who asks the same, and asks anew for all others', async () => {
  const { invoke, invoked } = open([['list', { sort: 'latest' }]]);
  expect(invoked).toHaveBeenCalledExactlyOnceWith('list', { sort: 'latest' });
  expect(await invoke('list', { sort: 'az' })).toBe(2);
  // Still 1, the early answer, though 'az' was asked in between; fetching it removes it, so the
  // next call gets 3.
  expect(await invoke('list', { sort: 'latest' })).toBe(1);
  expect(await invoke('list', { sort: 'latest' })).toBe(3);
});

it('gives nobody an answer that has grown old', async () => {
  const { invoke, wait } = open([['list']]);
  wait(6000);
  expect(await invoke('list')).toBe(2);
});

it('tells of a failure whoever asks, and nobody else', async () => {
  // Nobody fetches the second failure, so `askEarly` itself must keep it from becoming an
  // unhandled rejection; the timeout below gives one time to surface.
  const { invoke } = open([['fails'], ['fails', 'unasked']]);
  await new Promise((resolve) => setTimeout(resolve));
  await expect(invoke('fails')).rejects.toThrow('offline');
});
