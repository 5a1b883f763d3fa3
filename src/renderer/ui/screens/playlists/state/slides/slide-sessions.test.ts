/*
 * Checks what is written back after a slide has played on its own. The tables test
 * slideSessionSaves alone, which turns the values at the end of a session into columns of the
 * slide or changes to its song. The later tests start a store, report sessions through the port or
 * fire a browser event, and move fake timers to see when the bridge is called.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CHANGE_NOT_SAVED } from '../../../../../../shared/customer-copy/playlists';
import { type SlideSessionEnd, slideSessionEndPort } from '../../../../window/ports/slide-session-end-port';
import { slideSessionSaves } from '../../facts/slide-session-saves';
import { createRig } from '../../testing/rig';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const opened = { volume: 0.8, keyOffset: 0, playbackRate: 1 };
const end = (more: Partial<SlideSessionEnd> = {}): SlideSessionEnd => ({
  slideId: 'a',
  noAudio: false,
  song: false,
  opened,
  volume: 0.8,
  ...more,
});

// A level moved from 0.8 to 0.804 counts as rounding, 0.806 as a change. Values out of range are
// cut to the limit: 1.3 becomes 1, 2.7 becomes 2 and 1.15 becomes 1.1.
it.each<[string, Partial<SlideSessionEnd>, object | null]>([
  ['nothing for a rounding', { volume: 0.804, playbackRate: 1.0005 }, null],
  ['the level', { volume: 0.806 }, { volume: 0.806 }],
  [
    'within limits',
    { volume: 1.3, keyOffset: 2.7, playbackRate: 1.15 },
    { volume: 1, key_offset: 2, playback_rate: 1.1 },
  ],
  ['nothing for a picture', { noAudio: true, volume: 0 }, null],
])('stores what was moved of a slide: %s', (_, left, columns) => {
  expect(slideSessionSaves(end(left))).toEqual({ columns, song: null });
});

// A song's level is stored as a ratio, 0.4 / 0.8 = 0.5, and its tempo as a percentage, 0.93 giving
// -7. From an opening level of 0 no ratio can be formed, so the level itself is stored.
it.each<[Partial<SlideSessionEnd>, object | null]>([
  [
    { volume: 0.4, playbackRate: 0.93 },
    { masterScale: 0.5, tempoPercent: -7 },
  ],
  [{ volume: 0.4, opened: { ...opened, volume: 0 } }, { master: 0.4 }],
  [{}, null],
])('stores a song’s levels with the song: %j', (left, song) => {
  expect(slideSessionSaves(end({ song: true, ...left }))).toEqual({ columns: null, song });
});

it('shows what was stored of a slide in the open playlist, and tells when it couldn’t be', async () => {
  const { store, bridge, told } = createRig(
    { sunday: [{ id: 'a' }] },
    { 'pl:update-slide': () => ({}) as never, 'store:get': () => undefined },
  );
  const stop = store.start();
  await store.openEditor('sunday');
  const reads = () => bridge.calls('pl:get-with-slides').length;
  const before = reads();

  // This slide is not in the open playlist, so its report sets no timer and writes nothing.
  slideSessionEndPort.report(end({ slideId: 'elsewhere', volume: 0 }));
  slideSessionEndPort.report(end());
  await vi.advanceTimersByTimeAsync(200);
  // The second report, 200 ms after the first, starts the 350 ms wait again: 300 ms later nothing
  // has been read, and 50 ms more bring a single reading for both.
  slideSessionEndPort.report(end());
  await vi.advanceTimersByTimeAsync(300);
  expect(reads()).toBe(before);
  await vi.advanceTimersByTimeAsync(50);
  expect(reads()).toBe(before + 1);

  // A moved level is written at once, without waiting for the timer.
  slideSessionEndPort.report(end({ volume: 0.5 }));
  await vi.advanceTimersByTimeAsync(0);
  expect(bridge.calls('pl:update-slide')).toEqual([[{ slideId: 'a', data: { volume: 0.5 } }]]);
  bridge.answer({ 'pl:update-slide': () => Promise.reject(new Error('disk full')) });
  slideSessionEndPort.report(end({ volume: 0.5 }));
  await vi.advanceTimersByTimeAsync(0);
  expect(told()).toEqual([CHANGE_NOT_SAVED]);
  stop();
});

it('asks again for refused keys when the connection is back, at most every five seconds', async () => {
  const { store, bridge } = createRig(
    { sunday: [{ id: 'a', product_id: 'p', catalogue_song: true } as never] },
    { 'pl:ensure-slide-key': () => ({ kind: 'refused', reason: 'offline' }), 'store:get': () => undefined },
  );
  const window = new EventTarget();
  vi.stubGlobal('addEventListener', window.addEventListener.bind(window));
  const stop = store.start();
  await store.openEditor('sunday');
  await vi.advanceTimersByTimeAsync(0);
  const asked = bridge.calls('pl:ensure-slide-key').length;
  // The events come at 0, 3 and 6 seconds. The second falls within five seconds of the first and
  // is passed over, which leaves two more questions.
  for (const pauseMs of [0, 3000, 3000]) {
    await vi.advanceTimersByTimeAsync(pauseMs);
    window.dispatchEvent(new Event('online'));
  }
  await vi.advanceTimersByTimeAsync(0);
  expect(bridge.calls('pl:ensure-slide-key')).toHaveLength(asked + 2);
  stop();
  vi.unstubAllGlobals();
});
