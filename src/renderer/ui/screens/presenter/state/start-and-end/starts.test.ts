/*
 * Drives the presenter's store through a test bridge to check what happens when a library item or
 * a preview wants to sound. Each test opens a fresh store, puts a service on air where one is
 * needed, makes a request and answers the question that may come up. The results are read from the
 * promise, from the store's state and from the calls that reached the bridge. Requests are often
 * left pending on purpose, so that something can happen while a question stands.
 */
import { expect, it, vi } from 'vitest';
import { preparedSlide } from '../../../../../../shared/testing/prepared-slide';
import type { Answers } from '../../../../testing/test-bridge';
import { previewGate } from '../../../../window/previews/preview-gate';
import { pushedState } from '../../testing/example-service';
import { openStore, settled } from '../../testing/open-store';

const talk = {
  fileId: 'talk',
  productId: 'product',
  mediaType: 'audio',
  mediaUrl: 'qxmedia://talk',
  context: 'store_view',
} as const;
const slides = [preparedSlide({ id: 'single_talk', slideType: 'media', mediaType: 'audio' })];

/** The main process tells of the session before it answers. */
function open(answers: Answers = {}) {
  // The answer below uses this constant from inside its own initialiser. That works because it
  // runs only when a request is made, after openStore has returned.
  const opened = openStore({
    answers: {
      'playback:start-single': () => {
        opened.bridge.push('playback:state-update', pushedState(slides, { sessionId: 'single', playlistId: '' }));
        return { success: true };
      },
      'playback-position:get': () => null,
      'playback-position:save': () => ({ success: true }),
      'playback-position:remove': () => ({ success: true }),
      ...answers,
    },
  });
  // Gives a declined request somewhere to go back to; without a source, goBack leaves the view as
  // it is.
  opened.frame.getState().setSingleRequestSource('store');
  const asked = () => opened.store.question.state.getState();
  return { ...opened, asked };
}

it('plays an item at once, at the level that the last one was left at, and stops every preview', async () => {
  const stopped = vi.fn();
  // The gate is shared by the whole module, so the listener is taken off again at the end of the
  // test.
  const leave = previewGate.onStopAll(stopped);
  // The stored master level is in per cent: 75 stays 75 in the state and goes to the main process
  // as 0.75.
  const { store, bridge, state } = open({ 'store:get': (key) => (key === 'audio.masterVolume' ? 75 : undefined) });
  expect(await store.requestSingle(talk)).toBe(true);
  const { context, ...item } = talk;
  expect(bridge.calls('playback:start-single')).toEqual([[{ item, context }]]);
  expect([bridge.calls('playback:set-volume'), state().volumePercent]).toEqual([[[0.75]], 75]);
  expect(stopped).toHaveBeenCalledOnce();
  leave();
});

it('asks before a playlist makes way, and goes back to where Play was pressed on No', async () => {
  const { store, bridge, frame, onAir, asked } = open();
  onAir(slides);
  // Not awaited: the request runs as far as its question in the same turn, so asked() has it on
  // the next line.
  const first = store.requestSingle(talk);
  expect(asked()?.confirmText).toBe('Stop and play');
  // The later question takes the place of the earlier one, which is answered No.
  const second = store.requestSingle(talk);
  // A No also resolves to true, because the operator has decided and is back in the store view
  // with the source cleared.
  expect(await first).toBe(true);
  expect(frame.getState()).toMatchObject({ view: 'store', singleRequestSource: null });
  store.question.answer(true);
  expect(await second).toBe(true);
  // One stop and one start in all: the declined request reached neither.
  expect([bridge.calls('playback:stop').length, bridge.calls('playback:start-single').length]).toEqual([1, 1]);
});

// The columns are the title, the main process's answer, what requestSingle resolves to, and the
// locked message. Only the missing file takes over the presenter; the other refusal resolves to
// false and leaves no message.
it.each([
  ['that has no file here', { success: false, reason: 'file_unavailable' }, true, 'This file is not available'],
  ['that the main process refuses', { success: false, error: 'No file' }, false, null],
] as const)('says of an item %s', async (_, answer, shows, lockedMessage) => {
  const { store, state } = open({ 'playback:start-single': () => answer });
  expect(await store.requestSingle(talk)).toBe(shows);
  expect(state().lockedMessage).toBe(lockedMessage);
});

it('offers to go on in a long item before it plays, and keeps its place from then on', async () => {
  const { store, bridge, clock, asked, onAir } = open({
    'playback-position:get': () => ({ position: 720, duration: 2700, updated_at: 0 }),
  });
  const request = store.requestSingle(talk);
  await settled();
  // 720 seconds read as 12:00, and nothing has been started while the question stands.
  expect([asked()?.message, bridge.calls('playback:start-single').length]).toEqual(['Resume from 12:00?', 0]);
  store.question.answer(true);
  await request;
  expect(bridge.calls('playback:start-single')[0]?.[0]).toMatchObject({ startAtSec: 720 });

  const at = (mediaCurrentTime: number, isPlaying = true) =>
    onAir(slides, { sessionId: 'single', playlistId: '', mediaCurrentTime, mediaDuration: 2700, isPlaying });
  at(730);
  clock.ms = 10_000;
  at(740);
  at(741, false);
  // Another session's place is its own.
  onAir(slides, { sessionId: 'other', mediaCurrentTime: 3, mediaDuration: 2700, occupancyId: 9 });
  // The fourth argument is the place in seconds. Neither 730, told before the clock moved, nor 3,
  // the other session's place, is among those saved.
  expect(bridge.calls('playback-position:save').map(([, , , sec]) => sec)).toEqual([740, 741, 741]);
  expect(bridge.calls('playback-position:remove')).toEqual([]);
});

it('forgets the place of an item that has played to its end', async () => {
  const { store, bridge, onAir } = open();
  await store.requestSingle(talk);
  // The end is told twice, playing and then stopped, half a second short of 2700, yet the place is
  // removed only once.
  for (const isPlaying of [true, false]) {
    const media = { mediaCurrentTime: 2699.5, mediaDuration: 2700, isPlaying };
    onAir(slides, { sessionId: 'single', playlistId: '', ...media });
  }
  expect(bridge.calls('playback-position:remove')).toEqual([['product', null, 'talk']]);
});

it('lets a preview sound over a service only with leave, and at once when the service ends by itself', async () => {
  const { store, bridge, onAir, asked } = open();
  expect(await store.requestPreview()).toBe(true);
  onAir(slides);
  const refused = store.requestPreview();
  // While one question stands, a further preview is refused at once and the question stays. A
  // second requestSingle would take its place instead.
  expect(await store.requestPreview()).toBe(false);
  store.question.answer(false);
  expect(await refused).toBe(false);
  const allowed = store.requestPreview();
  bridge.push('playback:state-update', null);
  // The session's end answers the open question with yes and clears it. No stop is sent, since
  // nothing is left to stop.
  expect([await allowed, asked(), bridge.calls('playback:stop').length]).toEqual([true, null, 0]);
});
