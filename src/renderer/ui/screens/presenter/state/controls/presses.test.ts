/*
 * Drives the presenter's store and its key handling against a test bridge, and checks which
 * channel calls go out and what the state shows. Slides are put on air through onAir, the store or
 * pressKey is acted on, and bridge.calls and state() are read afterwards. Where an answer of the
 * main process or a stored setting matters, settled() is awaited before the outcome is judged.
 */
import { expect, it } from 'vitest';
import { PLAY_AGAIN_TO_PRESENT } from '../../../../../../shared/customer-copy/playback';
import { noGroupVisual } from '../../../../../../shared/playback/blank-slide';
import { preparedSlide } from '../../../../../../shared/testing/prepared-slide';
import { toasts } from '../../../../window/toasts/toasts';
import { slideshow, snapshotOf } from '../../testing/example-service';
import { openStore, settled } from '../../testing/open-store';
import { keyHint } from '../key-hints';
import { pressKey } from '../keys';

const slide = (id: string, changes: object = {}) => preparedSlide({ id, slideType: 'media', ...changes });

// The last column is the second that is sent, or null for no call at all. A fraction of 1.5 is
// held at 1, so a bar of 200 s gives 200. The loop of 20 s with a 2 s fade stops short at 17.5,
// while a 10 s fade leaves the full 20. A loop trimmed to 5–15 s has a bar of 10 s, so its middle
// is 5.
it.each([
  ['a slide', {}, { slideDuration: 200 }, 1.5, 200],
  ['a crossfading loop', { loop: true, loopCrossfade: 2 }, { mediaDuration: 20 }, 1, 17.5],
  ['a loop whose fade is too long for it', { loop: true, loopCrossfade: 10 }, { mediaDuration: 20 }, 1, 20],
  ['a trimmed loop', { loop: true, startTime: 5, endTime: 15 }, { mediaDuration: 20 }, 0.5, 5],
  ['a held slide', {}, { slideDuration: Number.POSITIVE_INFINITY }, 0.5, null],
  ['a running crossfade', {}, { transitionState: 'transitioning' }, 0.5, null],
] as const)('seeks within %s', (_, changes, state, fraction, sec) => {
  const { store, bridge, onAir } = openStore();
  onAir([slide('a', changes)], state);
  store.seekFraction(fraction);
  expect(bridge.calls('playback:seek')).toEqual(sec === null ? [] : [[sec]]);
});

it('steps back from a loop’s seam, and never over it', () => {
  const { store, bridge, onAir } = openStore();
  // The position of 18 is already past the seam of this loop, so the step ahead sends nothing. The
  // step back goes to 18 - 10 = 8, which is the one call expected.
  onAir([slide('a', { loop: true, loopCrossfade: 2 })], { mediaDuration: 20, mediaCurrentTime: 18, playlistId: '' });
  store.seekBy(10);
  store.seekBy(-10);
  expect(bridge.calls('playback:seek')).toEqual([[8]]);
});

it('holds a fader where it was moved until the main process has taken it, and shows what is stored when it is refused', async () => {
  // Lifted out of the promise so that the test decides when the move is answered. Until then it
  // counts as under way.
  let answer: (done: { success: true } | { success: false; error: string }) => void = () => undefined;
  const { store, onAir, state } = openStore({
    answers: {
      'playback:set-volume': () =>
        new Promise((resolve) => {
          answer = resolve;
        }),
    },
  });
  onAir([slide('a', { volume: 0.8 })]);
  store.setVolumePercent(30);
  // The old 0.8 is told once more while the move is unanswered; it must not pull the fader back
  // from 30.
  onAir([slide('a', { volume: 0.8 })]);
  expect(state().volumePercent).toBe(30);
  // The refusal ends the move and brings back the slide's own level, 0.8, shown as 80.
  answer({ success: false, error: 'No active session' });
  await settled();
  expect(state().volumePercent).toBe(80);
});

it('goes back from a mute to the level before it, and stores only what was chosen', async () => {
  const { store, bridge, onAir, state } = openStore();
  onAir([slide('a')], { playlistId: '' });
  await settled();
  // Rounded to 50 before it is kept, so both the level to return to and the stored one are whole
  // percents. The two mute presses after it add no further store:set call.
  store.setVolumePercent(49.6);
  store.toggleMute();
  expect(state()).toMatchObject({ volumePercent: 0, premuteVolume: 50, hud: { percent: 0 } });
  store.toggleMute();
  expect(state()).toMatchObject({ volumePercent: 50, premuteVolume: null });
  expect(bridge.calls('store:set')).toEqual([['audio.masterVolume', 50]]);
});

// Index 1 is still in the first slideshow, so the 40 from before the mute comes back. Index 2
// belongs to the other slideshow, and there the remembered level isn't used: unmuting gives 100.
it.each([
  ['the next picture', 1, 40],
  ['the slideshow after it', 2, 100],
])('turns the music of a slideshow on again where it was, also over %s', (_what, currentIndex, percent) => {
  const { store, onAir, state } = openStore();
  const audio = { fileId: 'bed', mediaUrl: 'bed', title: null, volume: 0.4, crossfadeSeconds: 0, key: null };
  const groupBackground = { visual: noGroupVisual, audio };
  const slides = [...slideshow('show', 2, { groupBackground }), ...slideshow('other', 1, { groupBackground })];
  onAir(slides, { volume: 0.4 });
  store.toggleMute();
  // The volume of 0 is what the main process would tell after the mute, so the level to return to
  // can't be read from this snapshot.
  onAir(slides, { volume: 0, currentIndex });
  store.toggleMute();
  expect(state().volumePercent).toBe(percent);
});

it('sends key and tempo together, within their limits', () => {
  const { store, bridge, onAir, state } = openStore();
  onAir([slide('a')], { playlistId: '' });
  // 2.7 goes out as 2, and 12 percent as 10, a rate of 1.1. Each call carries both values, so the
  // tempo's call repeats the key of 2 instead of resetting it.
  store.setLiveKeyOffset(2.7);
  store.setLiveTempoPercent(12);
  expect(bridge.calls('playback:set-key-tempo')).toEqual([
    [{ keyOffset: 2, playbackRate: 1 }],
    [{ keyOffset: 2, playbackRate: 1.1 }],
  ]);
  expect(state()).toMatchObject({ keyOffset: 2, tempoPercent: 10 });
});

/**
 * Indexes run from 0 to 4, but the three pictures of the slideshow count once. The running order
 * is therefore 1 for index 0, 2 for index 1 and 3 for index 4, which is why pressing 3 below asks
 * for slide 4.
 */
const queue = [slide('a'), ...slideshow('show', 3), slide('b')];

it.each([
  ['ArrowRight', {}, 'playback:next', []],
  ['ArrowRight', { transitionState: 'waiting_advance' }, 'playback:advance', []],
  [' ', { transitionState: 'waiting_advance' }, 'playback:advance', []],
  [' ', {}, 'playback:next', []],
  ['PageUp', {}, 'playback:previous', []],
  ['2', {}, 'playback:go-to-slide', [1]],
  ['3', {}, 'playback:go-to-slide', [4]],
  ['End', {}, 'playback:go-to-slide', [4]],
  ['Home', {}, 'playback:go-to-slide', [0]],
  ['P', {}, 'playback:pause', []],
  ['ArrowUp', {}, 'playback:set-volume', [0.6]],
] as const)('in a playlist, "%s" in %j asks for %s', (key, state, channel, args) => {
  const { store, bridge, onAir } = openStore();
  onAir(queue, { volume: 0.5, ...state });
  // Wrapping args in a list also proves that the channel was called exactly once.
  expect([pressKey(store, key), bridge.calls(channel)]).toEqual([true, [args]]);
});

it('leaves all keys but the space bar to the screen that is on show, and every key without a service', () => {
  const { store, bridge, onAir } = openStore();
  expect(pressKey(store, ' ')).toBe(false);
  onAir(queue);
  store.setMini(true);
  // In the mini player the other keys answer false, which leaves them to the screen on show; the
  // space bar still pauses.
  expect(['ArrowRight', 'Escape', '2', ' '].map((key) => pressKey(store, key))).toEqual([false, false, false, true]);
  expect(bridge.calls('playback:pause')).toHaveLength(1);
});

it('takes a key that is held down once, but for the volume', () => {
  const { store, bridge, onAir } = openStore();
  onAir(queue, { volume: 0.5 });
  // One fresh press, then two repeats as a held key sends them. Moving on counts once, the volume
  // all three times.
  for (const isHeld of [false, true, true]) {
    pressKey(store, 'PageDown', isHeld);
    pressKey(store, 'ArrowDown', isHeld);
  }
  expect([bridge.calls('playback:next').length, bridge.calls('playback:set-volume').length]).toEqual([1, 3]);
});

it('goes by the operator’s choice of keys, and tells of no other', async () => {
  const choices: Record<string, unknown> = {
    'keyboard.spaceBarBehavior': 'nothing',
    'keyboard.upDownArrowBehavior': 'navigate',
  };
  const { store, bridge, onAir, state } = openStore({ answers: { 'store:get': (key) => choices[key] } });
  const hints = () => [keyHint(state(), 'next', 'Next'), keyHint(state(), 'volume', 'Volume')];
  onAir(queue);
  // The stored choices haven't been read yet, so the hints still follow the defaults.
  expect(hints()).toEqual(['Next (Right Arrow / Space)', 'Volume (Up/Down)']);
  await settled();
  // The space bar answers true although it is set to do nothing: the key still belongs to the
  // service and must not act elsewhere. The single call to next comes from ArrowDown.
  expect(['ArrowDown', ' '].map((key) => pressKey(store, key))).toEqual([true, true]);
  expect(bridge.calls('playback:next')).toHaveLength(1);
  expect(hints()).toEqual(['Next (Right Arrow)', 'Volume']);
  store.setMini(true);
  expect(hints()).toEqual(['Next', 'Volume']);
});

it('keeps the size of Up Next that was chosen while the stored one was read', async () => {
  const { store, state } = openStore({ answers: { 'store:get': () => false } });
  // Chosen before the stored false arrives, so the late answer must not overwrite it. The tap
  // hint, which nobody touched, does take the stored false.
  store.setUpNextCompact(true);
  await settled();
  expect(state()).toMatchObject({ upNextCompact: true, stripTapHintDismissed: false });
});

it('begins a playlist anew where it stands for another display; a single is to be played again', async () => {
  const { store, bridge, onAir, state } = openStore({
    answers: {
      'playback:output-window-state': () => ({ open: false, state: null }),
      'displays:set-output': () => ({ success: true }),
      'playback:start': () => ({ success: true }),
      'playback:get-state': () => snapshotOf(),
    },
  });
  await settled();
  onAir(queue, { currentIndex: 4, mediaCurrentTime: 12, playlistId: '' });
  await store.setOutputDisplay(2);
  expect(bridge.calls('playback:start')).toEqual([]);
  const said = () => toasts.getState().map(({ message }) => message);
  expect(said()).toEqual([PLAY_AGAIN_TO_PRESENT]);
  // The playlist is paused on its last slide at 12 s. It has to start again at that very slide and
  // second, and no play call may follow.
  onAir(queue, { currentIndex: 4, mediaCurrentTime: 12, sessionId: 'session-2', isPlaying: false });
  await store.setOutputDisplay(2);
  const resumeAt = { index: 4, seconds: 12, slideId: 'b' };
  expect(bridge.calls('playback:start')).toEqual([[{ playlistId: 'sunday', confirmed: true, resumeAt }]]);
  expect(bridge.calls('playback:play')).toEqual([]);
  // Still the one message from the single; the playlist adds none.
  expect(said()).toHaveLength(1);

  // A refused start shows its error and leaves the session that was on air in place.
  bridge.answer({ 'playback:start': () => ({ success: false, error: 'Playlist has no slides' }) });
  await store.setOutputDisplay(2);
  expect(state()).toMatchObject({ error: 'Playlist has no slides', snapshot: { sessionId: 'session-2' } });
});
