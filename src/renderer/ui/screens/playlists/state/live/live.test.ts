/*
 * Drives the playlists store through a rig whose bridge pushes playback events and answers calls
 * to the main process, to check what the screen makes of a playlist on air. `openOnAir` sets the
 * common scene: "sunday" is open and plays its slide "a". From there each test pushes further
 * states or runs an Apply or a Revert, then reads the store's state, the calls that the bridge
 * recorded and the messages told. The clock is fake, so pending answers and the result's timer
 * only move on when a test advances it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { preparedSlide } from '../../../../../../shared/testing/prepared-slide';
import { publicState } from '../../../../../../shared/testing/public-state';
import { NOTICES } from '../../copy';
import { createRig } from '../../testing/rig';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const counts = { total: 2, upcoming: 2, current: 0, past: 0, notApplicable: 0 };
const diff = {
  success: true,
  entries: [],
  counts,
  anchorSlideId: 'a',
  currentSlideId: 'a',
  currentDeleted: false,
} as const;
/**
 * Builds a fresh state on each call, so an unchanged place on air has to be recognised by its
 * values and not by its object. `slide` overrides fields of the current slide, `state` those of
 * the whole state.
 */
const onAir = (slide: object = {}, state: object = {}) =>
  publicState({
    playlistId: 'sunday',
    currentSlideId: 'a',
    currentSlide: { ...preparedSlide({ id: 'a' }), ...slide } as never,
    ...state,
  });

async function openOnAir(answers: Parameters<typeof createRig>[1] = {}) {
  // The key `later` is one that the level code doesn't know; a moved level has to leave it in the
  // stored settings.
  const group_config = JSON.stringify({ later: 1, background: { audio: { file_id: 'bed', volume: 0.5 } } });
  const rig = createRig(
    { sunday: [{ id: 'a' }, { id: 'show', slide_type: 'group', group_config }], evening: [] },
    { 'playback:diff-against-snapshot': () => diff, ...answers },
  );
  const stop = rig.store.start();
  await rig.store.openEditor('sunday');
  rig.bridge.push('playback:state-update', onAir());
  // Advancing by nothing still lets settled promises run on, so the first diff has arrived before
  // a test begins.
  await vi.advanceTimersByTimeAsync(0);
  return Object.assign(rig, { stop });
}

it('changes nothing for a thousand states that bring nothing new', async () => {
  const { store, bridge } = await openOnAir();
  const changed = vi.fn();
  store.subscribe(changed);
  const asked = bridge.calls('playback:diff-against-snapshot').length;
  // Only `currentTime` differs between these states. Neither place, song nor level moves, so
  // subscribers must hear nothing.
  for (let tick = 0; tick < 1000; tick += 1) bridge.push('playback:state-update', onAir({}, { currentTime: tick }));
  expect(changed).not.toHaveBeenCalled();
  bridge.push('playback:state-update', null);
  await vi.advanceTimersByTimeAsync(0);
  expect(store.getState()).toMatchObject({ onAir: null, songOnAir: null, liveDiff: null });
  // With nothing on air the diff is cleared without asking the main process, hence the same number
  // of calls as before.
  expect(bridge.calls('playback:diff-against-snapshot')).toHaveLength(asked);
});

it('shows a level that was moved on air, but not the one that a slide came on air with', async () => {
  const { store, bridge } = await openOnAir();
  const child = (volume: number) => ({ isGroupChild: true, groupId: 'show', groupBackground: { audio: { volume } } });
  const [slide, show] = store.getState().slides;
  // The first level of a group is only remembered, although 0.4 differs from the stored 0.5. The
  // next one, 0.6, differs from the remembered 0.4 for the same row and is patched in.
  bridge.push('playback:state-update', onAir(child(0.4)));
  expect(store.getState().slides[1]).toBe(show);
  bridge.push('playback:state-update', onAir(child(0.6)));
  expect(JSON.parse(store.getState().slides[1]?.group_config ?? '')).toEqual({
    later: 1,
    background: { audio: { file_id: 'bed', volume: 0.6 } },
  });
  // The music's level belongs to the group's row, so the row of the slide that plays must still be
  // the same object.
  expect(store.getState().slides[0]).toBe(slide);
  for (const rightVolume of [1, 0.3]) bridge.push('playback:state-update', onAir({ splitTrack: true, rightVolume }));
  expect(store.getState().slides[0]).toMatchObject({ split_track_enabled: 1, split_track_right_volume: 0.3 });
});

// Both cases have two slides to come. The single `notApplicable` in the second is what turns the
// result into a warning.
it.each([
  [counts, 'success'],
  [{ ...counts, past: 1, notApplicable: 1 }, 'warning'],
] as const)('applies edits to the running service, and says for four seconds how: %j', async (applied, variant) => {
  const { store } = await openOnAir({
    'playback:apply-live-changes': () => ({ success: true, deferred: false, summary: 'Applied.', counts: applied }),
  });
  await store.applyLiveChanges();
  expect(store.getState().liveResult).toEqual({ message: 'Applied.', variant });
  await vi.advanceTimersByTimeAsync(4000);
  expect(store.getState().liveResult).toBeNull();
});

it('waits with an Apply for the crossfade, and leaves another playlist alone that was opened meanwhile', async () => {
  const { store, bridge, told } = await openOnAir({
    'playback:apply-live-changes': () => ({ success: true, deferred: true }),
  });
  await store.applyLiveChanges();
  // A deferred Apply shows no result yet. It stays in flight until the crossfade ends, here by
  // being cancelled.
  expect(store.getState().applyInFlight).toBe(true);
  bridge.push('playback:transition-cancel', {});
  expect(store.getState().applyInFlight).toBe(false);

  let answer: (refusal: { success: false; error: string }) => void = () => undefined;
  bridge.answer({
    'playback:apply-live-changes': () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  });
  const applied = store.applyLiveChanges();
  // Lets the Apply get past its flush and reach the bridge, which is when `answer` becomes the
  // real resolver.
  await vi.advanceTimersByTimeAsync(0);
  await store.openEditor('evening');
  answer({ success: false, error: 'No playlist' });
  await applied;
  expect(store.getState().playlist?.id).toBe('evening');
  // A refusal is told even though "evening" is open by now, because the failure is checked before
  // the playlist's id. Only the news of a success is dropped.
  expect(told()).toEqual([`${NOTICES.applyFailed}No playlist`]);
});

it('takes edits back once the operator agrees', async () => {
  const { store, bridge } = await openOnAir({ 'playback:revert-to-snapshot': () => ({ success: true }) });
  // Refuses first, then agrees: only the second round may reach the main process, which makes one
  // call in all.
  for (const yes of [false, true]) {
    const reverted = store.revertLiveChanges();
    store.question.answer(yes);
    await reverted;
  }
  expect(bridge.calls('playback:revert-to-snapshot')).toHaveLength(1);
  expect(store.getState().liveResult?.message).toBe(NOTICES.reverted);
});
