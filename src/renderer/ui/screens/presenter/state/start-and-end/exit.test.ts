/*
 * Runs exits through a store with a recorded bridge and checks what was asked of the main process,
 * where the operator lands and what is logged. Most tests put slides on air, leave, and then read
 * the calls and the shell's view. Where an exit has to be overtaken, slowFade holds it at its
 * first wait, so that another press, session or exit can come in between.
 */
import { expect, it, vi } from 'vitest';
import { preparedSlide } from '../../../../../../shared/testing/prepared-slide';
import { leaveWindow } from '../../../../window/leaving/leaving';
import { slideSessionEndPort } from '../../../../window/ports/slide-session-end-port';
import { snapshotOf } from '../../testing/example-service';
import { openStore, settled } from '../../testing/open-store';
import type { PlaybackStore } from '../playback-store';

const slides = [preparedSlide({ id: 'a' }), preparedSlide({ id: 'b' })];

/** A fade that ends when the test says so. */
function slowFade() {
  // Does nothing until the fade has been asked for; from then on it resolves the latest one.
  let end = (): void => undefined;
  const answer = () =>
    new Promise<void>((resolve) => {
      end = resolve;
    });
  // The wrapper looks the variable up when it is called. Handing out end itself would pass on the
  // empty function from before the fade.
  return { answer, end: () => end() };
}

it('fades, stops and lands once, however often it is pressed', async () => {
  const fade = slowFade();
  const { store, bridge, frame, onAir, state } = openStore({ answers: { 'playback:fade-out': fade.answer } });
  onAir(slides);
  // The second press gets the promise of the first, so both settle together after one run.
  const both = Promise.all([store.exitPlayback({ fade: true }), store.exitPlayback({ fade: true })]);
  fade.end();
  await both;
  expect([bridge.calls('playback:fade-out').length, bridge.calls('playback:stop').length]).toEqual([1, 1]);
  expect(frame.getState()).toMatchObject({ view: 'playlists', navigationPayload: { playlistId: 'sunday' } });
  expect([state().snapshot, frame.getState().hasActivePlayback]).toEqual([null, false]);
});

it('stops a playlist that has ended by itself without another fade', async () => {
  const { bridge, frame, onAir } = openStore();
  onAir(slides);
  bridge.push('playback:ended', { action: 'exit' });
  // The push returns no promise of the exit that it sets off, so the test has to let it run out.
  await settled();
  expect([bridge.calls('playback:fade-out').length, bridge.calls('playback:stop').length]).toEqual([0, 1]);
  expect(frame.getState().view).toBe('playlists');
});

it('never stops what has been started during its fade', async () => {
  const fade = slowFade();
  const { store, bridge, frame, onAir, log } = openStore({ answers: { 'playback:fade-out': fade.answer } });
  onAir(slides);
  const exit = store.exitPlayback({ fade: true });
  // Another session id is enough for the waiting exit to give way, though no later exit has begun.
  // That is why the logged reason has no suffix.
  onAir(slides, { sessionId: 'session-2', occupancyId: 9 });
  fade.end();
  await exit;
  expect(bridge.calls('playback:stop')).toEqual([]);
  expect(frame.getState().view).toBe('playback');
  expect(log.lines.at(-1)?.payload).toEqual({ reason: 'session-adopted-during-fade' });
});

it('gives way to a later exit', async () => {
  const fade = slowFade();
  const { store, bridge, onAir, log } = openStore({ answers: { 'playback:fade-out': fade.answer } });
  onAir(slides);
  const first = store.exitPlayback({ fade: true });
  // An exit without a fade doesn't join the one under way but starts its own, and has stopped the
  // session before the fade ends. The first then finds itself outdated and logs the suffix,
  // although no session is left.
  await store.exitPlayback();
  fade.end();
  await first;
  expect(bridge.calls('playback:stop')).toHaveLength(1);
  expect(log.lines.at(-1)?.payload).toEqual({ reason: 'session-adopted-during-fade:later-exit' });
});

// The columns are the remembered source, the playlist id and the expected view. In the last row
// the session is tagged as a playlist, so the source is passed over even though it is set.
it.each([
  ['an item of the store', 'store', '', 'store'],
  ['an item that nobody remembers the place of', null, '', 'playlists'],
  ['a playlist, whatever was played before it', 'store', 'sunday', 'playlists'],
] as const)('brings the operator back from %s', async (_, source, playlistId, view) => {
  const { store, frame, onAir } = openStore();
  frame.getState().setSingleRequestSource(source);
  onAir(slides, { playlistId });
  await store.exitPlayback();
  expect(frame.getState()).toMatchObject({ view, singleRequestSource: null });
});

it('leaves who is on another screen where they are', async () => {
  const { store, frame, onAir } = openStore({ shell: { view: 'settings' } });
  onAir(slides);
  await store.exitPlayback({ fade: true });
  expect(frame.getState().view).toBe('settings');
});

it('silences the stage that the room hears before it stops and until it has, and leaves the full screen', async () => {
  const unmute = vi.fn();
  const unmutedAtStop: number[] = [];
  const stop = () => {
    // Notes how often the sound had been given back when the stop came: 0 means that the stage was
    // still silent.
    unmutedAtStop.push(unmute.mock.calls.length);
    return { success: true } as const;
  };
  const { store, bridge, frame, onAir } = openStore({ answers: { 'playback:stop': stop } });
  onAir(slides);
  store.enterPresentation();
  const mute = vi.fn(() => unmute);
  store.stage.fill({ mute, countInBeat: () => null, heard: () => null });
  const exit = store.exitPlayback();
  // Read before the exit is awaited: the mute has been asked for, the stop has not.
  expect([mute.mock.calls.length, bridge.calls('playback:stop').length]).toEqual([1, 0]);
  await exit;
  expect(bridge.calls('window:set-fullscreen')).toEqual([[true], [false]]);
  expect([unmutedAtStop, unmute.mock.calls.length, frame.getState().playbackMode]).toEqual([[0], 1, false]);
});

it('asks before a running playlist is ended, and only then', async () => {
  const { store, onAir, state, bridge } = openStore();
  onAir(slides);
  store.requestExit();
  expect(state().endPlaylistAsked).toBe(true);
  store.answerEndPlaylist(false);
  // Waiting to advance counts as running although isPlaying is false. The plain pause further down
  // raises no question and goes straight to a fading exit.
  onAir(slides, { isPlaying: false, transitionState: 'waiting_advance' });
  store.requestExit();
  expect(state().endPlaylistAsked).toBe(true);
  store.answerEndPlaylist(false);
  onAir(slides, { isPlaying: false });
  store.requestExit();
  await settled();
  expect([state().endPlaylistAsked, bridge.calls('playback:fade-out').length]).toEqual([false, 1]);
});

it.each<[string, (store: PlaybackStore) => Promise<unknown>]>([
  ['with the presenter', (store) => store.exitPlayback()],
  ['with the window', () => leaveWindow()],
])('tells at which levels a slide was left %s that was played on its own, a mute aside', async (_, leave) => {
  const singleSlideId = 'a';
  const { store, onAir } = openStore({
    answers: { 'playback:get-state': () => snapshotOf({ singleSlideId }) },
  });
  const told = vi.fn();
  slideSessionEndPort.register(told);
  const film = preparedSlide({ id: 'a', slideType: 'media', mediaType: 'video', musicKey: 'G', volume: 0.8 });
  onAir([film], { playlistId: '' });
  // That the slide plays on its own is known only from the answer to get-state, so it has to be in
  // before the levels are turned.
  await settled();
  store.setVolumePercent(60);
  store.setLiveKeyOffset(1);
  store.toggleMute();
  await leave(store);
  const opened = { volume: 0.8, keyOffset: 0, playbackRate: 1 };
  // The volume is the 60 percent set before the mute, not 0, while opened keeps the slide's own
  // 0.8. Comparing the whole call list also proves that it is told just once.
  const end = { slideId: 'a', noAudio: false, song: false, opened, volume: 0.6, keyOffset: 1, playbackRate: 1 };
  expect(told.mock.calls).toEqual([[end]]);
});
