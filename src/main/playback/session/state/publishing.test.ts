/*
 * Checks how often the state is pushed and what it costs, by counting pushes and file reads over
 * simulated time.
 */
import { expect, it } from 'vitest';
import { createSessionRig } from '../../testing/session-rig';
import { film, playlistOf, still } from '../../testing/slides';

// The first 100 ms put the opening push out of the way. Then 0.1 goes out at once, 0.2 at 10 ms
// arms the timer for 90 ms, and 0.3 at 50 ms joins it. The push at 90 ms reads the latest state,
// so 0.2 is never told.
it('gathers what changes within 80 ms into one push of the latest state', () => {
  const { session, time, told } = createSessionRig({ withoutWindow: true });
  session.start(playlistOf([still('one')]));
  time.pass(100);
  const before = told('playback:state-update').length;
  const pushed = () => told('playback:state-update').slice(before);
  session.setVolume(0.1);
  time.pass(10);
  session.setVolume(0.2);
  time.pass(40);
  session.setVolume(0.3);
  expect(pushed()).toMatchObject([{ volume: 0.1 }]);
  time.pass(40);
  expect(pushed()).toMatchObject([{ volume: 0.1 }, { volume: 0.3 }]);
});

it('tells a playing film to the windows about ten times a second, however often its player reports', () => {
  const { session, time, told } = createSessionRig({ fileSeconds: { one: 60 } });
  session.start(playlistOf([film('one')]));
  session.play();
  time.pass(10_000);
  const pushes = told('playback:state-update').length;
  expect(pushes).toBeGreaterThan(95);
  expect(pushes).toBeLessThan(130);
});

it('reads no file while it tells the state', () => {
  const { session, time, fileReads } = createSessionRig({ withoutWindow: true });
  session.start(playlistOf([film('one', { loop: true })]));
  session.play();
  const before = fileReads();
  time.pass(10_000);
  // The reads before must be above zero, or a counter that counts nothing would pass.
  expect([before > 0, fileReads() - before]).toEqual([true, 0]);
});
