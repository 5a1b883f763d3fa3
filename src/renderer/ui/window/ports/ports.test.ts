/*
 * Runs the request port and the slide-added port without any screen, with handlers that come late,
 * are overtaken, throw or are replaced.
 */
import { expect, it, vi } from 'vitest';
import { createRequestPort } from './request-port';
import { createSlideAddedPort } from './slide-added-port';

it('keeps the last request for a handler that comes later', async () => {
  const port = createRequestPort<string>();
  const first = port.request('a');
  const second = port.request('b');
  const open = vi.fn(async () => true);
  port.register(open);
  expect(await Promise.all([first, second])).toEqual(['superseded', true]);
  expect(open).toHaveBeenCalledExactlyOnceWith('b');
});

it('answers a request that a newer one has overtaken, and one that failed', async () => {
  const port = createRequestPort<string>();
  port.register(async (request) => {
    if (request === 'broken') throw new Error('No chooser');
    return true;
  });
  // The handler runs for 'a' too; only its answer is replaced, because 'broken' was requested
  // before that answer came back.
  expect(await Promise.all([port.request('a'), port.request('broken')])).toEqual(['superseded', false]);
});

it('tells only the screen that is there, whatever it does with the news', () => {
  const port = createSlideAddedPort();
  const heard = vi.fn();
  const leave = port.register(() => {
    throw new Error('No editor');
  });
  port.notify('a');
  port.register(heard);
  // The first listener leaves after another has taken the slot. Its leave must not empty the slot,
  // or 'b' would go unheard.
  leave();
  port.notify('b');
  expect(heard.mock.calls).toEqual([['b']]);
});
