/*
 * Checks how a session leaves the air: by Stop, by the fade to black and by disposal. The tests
 * move the rig's time with `time.pass`, which lets them look just before and just after a wait
 * ends. `news` gives the events since it was last read, while `told` gives what was sent on one
 * channel.
 */
import { expect, it } from 'vitest';
import { createSessionRig } from '../testing/session-rig';
import { connector, playlistOf, still } from '../testing/slides';

const SERVICE = playlistOf([still('one', { transition: connector() }), still('two')]);

/**
 * Five seconds into the first slide. The last `news()` empties the list, so a test sees only what
 * it causes itself.
 */
function playing() {
  const rig = createSessionRig();
  rig.session.start(SERVICE);
  rig.session.play();
  rig.time.pass(5000);
  rig.news();
  return rig;
}

// The second Stop repeats the mute but finds the wait already armed, hence two volume changes and
// one end.
it('mutes before it tells the windows that the session is over', () => {
  const { session, time, news, told } = playing();
  session.stop();
  session.stop();
  expect(news()).toEqual(['stop', 'volume-change', 'volume-change']);
  time.pass(50);
  expect(news()).toEqual(['state-update']);
  expect(told('playback:state-update').at(-1)).toBeNull();
});

// Armed before the reports are written, the wait of 50 ms is over after 40 ms of stalling and 10
// more. Armed after them, it would last until 90.
it('is over on time also when its reports take the disk a while', () => {
  const { session, time, told } = createSessionRig({
    features: (_, __, { stall }) => ({ reports: { flush: async () => stall(40) } }),
  });
  session.start(SERVICE);
  session.stop();
  time.pass(10);
  expect(told('playback:state-update').at(-1)).toBeNull();
});

// The new start falls 20 ms into the wait, and the 200 ms after it would bring any push left
// behind.
it('leaves no word of the last session to end a new one', () => {
  const { session, time, told } = playing();
  session.stop();
  time.pass(20);
  session.start(SERVICE);
  time.pass(200);
  expect(told('playback:state-update')).not.toContain(null);
  expect(session.getPublicState()).toMatchObject({ occupancyId: 2, currentTime: 0 });
});

// The second exit joins the fade at 100 ms and doesn't lengthen it: 100 + 399 is one short of 500.
// The last call finds no session and returns at once.
it('answers every exit when the one fade to black has run, or the session ends', async () => {
  const { session, time, news } = playing();
  let done = 0;
  const exit = () => void session.fadeOut().then(() => (done += 1));
  // One turn of the event loop lets the promise callbacks run before `done` is read.
  const settled = () => new Promise(setImmediate);
  exit();
  time.pass(100);
  exit();
  expect(news().filter((event) => event !== 'state-update')).toEqual(['end-fade', 'pause-fade-start']);
  time.pass(399);
  await settled();
  expect(done).toBe(0);
  time.pass(1);
  await settled();
  expect(done).toBe(2);

  session.start(SERVICE, { confirmed: true });
  exit();
  session.stop();
  await settled();
  expect(done).toBe(3);
  await session.fadeOut();
});

it('moves nothing once the exit has begun, but lands a fade that runs', () => {
  const { session, time } = playing();
  session.next();
  void session.fadeOut();
  session.pause();
  session.play();
  time.pass(2000);
  expect(session.getState()).toMatchObject({ currentSlideId: 'two', transitionState: 'idle' });
  time.pass(60_000);
  expect(session.getState()).toMatchObject({ currentSlideId: 'two', endOfPlaylist: false });
});

// Disposal is `reset` alone, which neither mutes nor arms the wait whose end tells the windows.
it('says nothing as it is disposed of', () => {
  const { session, time, news } = playing();
  session.dispose();
  time.pass(1000);
  expect(news()).toEqual([]);
  expect(session.getState()).toMatchObject({ isActive: false, driverName: 'inline' });
});
