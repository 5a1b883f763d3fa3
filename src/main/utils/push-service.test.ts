/*
 * Drives the push service with pretend pages and compares all that arrived as one sequence, which
 * covers target, order and payload together. The pages sit in `live`, behind functions that look
 * there at each call, so a test can close or replace a window after the service is built.
 */
import { expect, it } from 'vitest';
import { createPushService, type PushReceiver } from './push-service';

/** Two windows that write down, in one list, what reaches them. */
function twoWindows() {
  const received: unknown[][] = [];
  const page = (name: string, destroyed = false): PushReceiver => ({
    isDestroyed: () => destroyed,
    push: (channel, payload) => {
      // The service has to ask `isDestroyed` first; without that, this throw would come out of
      // `push` and fail the test.
      if (destroyed) throw new Error('This page is gone');
      received.push([name, channel, payload]);
    },
  });
  const live: Record<'controller' | 'output', PushReceiver | null> = {
    controller: page('controller'),
    output: page('output'),
  };
  return { received, page, live, windows: { controller: () => live.controller, output: () => live.output } };
}

it('reaches the windows that the row names, the controller first', () => {
  const { received, windows } = twoWindows();
  const { push, pushTo } = createPushService(windows);
  push('displays:changed');
  push('playback:volume-change', { volume: 0 });
  push('playback:seek', { time: 3 });
  pushTo('output', 'playback:state-update', null);
  // A push without a payload still hands the page `undefined` as its second argument.
  expect(received).toEqual([
    ['controller', 'displays:changed', undefined],
    ['output', 'playback:volume-change', { volume: 0 }],
    ['controller', 'playback:seek', { time: 3 }],
    ['output', 'playback:seek', { time: 3 }],
    ['output', 'playback:state-update', null],
  ]);
});

it('passes over a window that is closed or destroyed, and finds one that opens later', () => {
  const { received, live, page, windows } = twoWindows();
  const { push } = createPushService(windows);
  live.controller = page('old', true);
  push('playback:seek', { time: 1 });
  live.output = null;
  live.controller = page('new');
  push('playback:seek', { time: 2 });
  expect(received).toEqual([
    ['output', 'playback:seek', { time: 1 }],
    ['new', 'playback:seek', { time: 2 }],
  ]);
});

it('refuses a channel that is no row, and tells no window', () => {
  const { received, windows } = twoWindows();
  const { push, pushTo } = createPushService(windows);
  // @ts-expect-error: no such channel
  expect(() => push('playback:nothing', {})).toThrow();
  // @ts-expect-error: no such channel
  expect(() => pushTo('output', 'playback:nothing', {})).toThrow();
  // The lookup of the missing row throws before `deliverPush` begins, so no page has been told by
  // then.
  expect(received).toEqual([]);
});
