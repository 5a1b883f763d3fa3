/*
 * Checks that the open playlist ends up as it is stored, however openings, refreshes, writes and
 * slow answers overlap. The rig serves playlists from a plain `stored` object, which tests change
 * to play the part of the database, and the store's state is compared with it afterwards. A
 * property test covers random interleavings; the others pin down single rules of reading, flushing
 * and failing, and what follows once a reading is on screen. Fake timers decide when each answer
 * lands.
 */
import fc from 'fast-check';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CHANGE_NOT_SAVED } from '../../../../../../shared/customer-copy/playlists';
import { connector } from '../../../../../../shared/testing/slide-rows';
import { stills } from '../../../../kit/stills/stills';
import { NOTICES } from '../../copy';
import { createRig } from '../../testing/rig';
import { playlistAnswers } from '../../testing/stored-playlists';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * `openStub` ignores an id that isn't among the stubs, so the step "newer" needs this one in the
 * state.
 */
const STUB = { server_id: 'newer', title: null, min_app_version: '9.0.0', cloud_updated_at: null, stored_at: 0 };

it('ends on the last thing opened, as it is stored, whatever order the answers come in', async () => {
  // "gone" is stored nowhere, so opening it fails. The short pauses let a step fall before,
  // between or after the answers to earlier ones.
  const step = fc.record({
    does: fc.constantFrom('sunday', 'evening', 'gone', 'newer', 'nothing', 'refresh', 'write', 'apply'),
    afterMs: fc.nat(60),
  });
  await fc.assert(
    fc.asyncProperty(
      fc.array(step, { maxLength: 12 }),
      fc.array(fc.nat(50), { minLength: 1 }),
      async (steps, delays) => {
        // Made anew for each run, since the steps raise the volumes in place.
        const stored = { sunday: [{ id: 's', volume: 0 }], evening: [{ id: 'e', volume: 0 }] };
        const answers = playlistAnswers(stored);
        let asked = 0;
        /** Answers with what is stored as the question arrives, and only then takes its time. */
        const slow =
          <Args extends unknown[], Answer>(answer: (...args: Args) => Answer) =>
          (...args: Args): Promise<Answer> => {
            // The delays are used in turn by the count of questions: with [50, 10] the first
            // question takes 10 ms and the second 50, so a later question can be answered sooner.
            // At least one delay is generated, which keeps the remainder defined.
            const now = answer(...args);
            asked += 1;
            return new Promise((resolve) => setTimeout(resolve, delays[asked % delays.length], now));
          };
        const { store } = createRig(stored, {
          'pl:validate': slow(answers['pl:validate']),
          'pl:get-with-slides': slow(answers['pl:get-with-slides']),
          'pl:get-bg-issues': slow(answers['pl:get-bg-issues']),
          'defaults:awaiting-details': slow(answers['defaults:awaiting-details']),
          'playback:apply-live-changes': slow(() => ({ success: true, deferred: false })),
        });
        // An Apply does nothing unless the open playlist is on air, so "sunday" is put there by
        // hand.
        store.setState({ stubs: [STUB], onAir: { playlistId: 'sunday', currentSlideId: null, currentGroupId: null } });

        let last: string | null = null;
        for (const { does, afterMs } of steps) {
          await vi.advanceTimersByTimeAsync(afterMs);
          const { playlist } = store.getState();
          // The store isn't told of this change other than by the refresh, so a reading begun
          // earlier must not be the one that stays.
          if (does === 'refresh') {
            // Another screen has changed the playlist, and says so.
            if (playlist) for (const slide of stored[playlist.id as keyof typeof stored]) slide.volume += 1;
            void store.refreshEditor();
          }
          // None of the steps is awaited: the next one is meant to arrive while this one is still
          // under way. An Apply that succeeds also ends in a refresh, which adds one more reading
          // to the race.
          if (does === 'apply') void store.applyLiveChanges();
          else if (does === 'newer') store.openStub('newer');
          else if (does === 'nothing') store.showEmptyState();
          else if (does === 'write' && playlist) {
            // As a form stores a slide: the database first, then the card.
            const slides = stored[playlist.id as keyof typeof stored];
            for (const slide of slides) slide.volume += 1;
            // A reading that began before this write carries the old volume. It has to be read
            // again, or it would put that volume back on the card.
            for (const { id, volume } of slides) store.slideColumnsWritten(id, { volume });
          } else if (does !== 'write' && does !== 'refresh') void store.openEditor(does);
          if (does === 'gone') last = last ?? null;
          else if (does !== 'refresh' && does !== 'write' && does !== 'apply') last = does;
        }
        // Runs every answer still under way to its end, including readings that start only because
        // of another answer.
        await vi.runAllTimersAsync();

        const { playlist, currentStub, slides, openingId } = store.getState();
        // However an opening ended, shown, failed or overtaken, nothing may be left looking as if
        // it were still opening.
        expect(openingId).toBeNull();
        const isOpen = playlist !== null;
        // What can't be opened leaves whatever stood there; then nothing more is known than that it is whole.
        if (!steps.some(({ does }) => does === 'gone')) {
          // A stub counts as opened too, though it leaves `playlist` null. With no steps at all,
          // both sides are null.
          expect(playlist?.id ?? currentStub?.server_id ?? null).toBe(last === 'nothing' ? null : last);
        }
        if (isOpen) {
          const [slide] = stored[playlist.id as keyof typeof stored];
          // The volume tells how fresh the reading is: it starts at 0 and goes up by one with each
          // refresh or write made while this playlist was on screen.
          expect(slides).toMatchObject([slide]);
        } else expect(slides).toEqual([]);
      },
    ),
    { numRuns: 150 },
  );
});

it('never shows an older reading over a newer one', async () => {
  const stored = { sunday: [{ id: 's', volume: 0 }] };
  const answer = playlistAnswers(stored)['pl:get-with-slides'];
  // The first reading would land at 50 ms with volume 0, the second at about 11 ms with volume 1.
  // Both are for the playlist that is wanted, so only their numbers tell them apart: once number 2
  // is shown, number 1 is dropped.
  const delays = [50, 10];
  const { store } = createRig(stored, {
    'pl:get-with-slides': (id) => {
      const now = answer(id);
      return new Promise((resolve) => setTimeout(resolve, delays.shift(), now));
    },
  });
  void store.openEditor('sunday');
  await vi.advanceTimersByTimeAsync(1);
  // Replaces the list instead of changing its slide, so the answer already taken for the first
  // reading keeps volume 0.
  stored.sunday = [{ id: 's', volume: 1 }];
  void store.openEditor('sunday');
  await vi.runAllTimersAsync();
  expect(store.getState().slides).toMatchObject(stored.sunday);
});

it('keeps the playlist on screen when another can’t be opened, and says so', async () => {
  const { store, told, shell } = createRig({ sunday: [{ id: 's' }] });
  await store.openEditor('sunday');
  store.select({ kind: 'slide', id: 's' });
  // Opening "sunday" has hidden the panel itself; only calls from here on say anything about the
  // failed opening.
  shell.hideOffcanvas.mockClear();
  await store.openEditor('gone');
  expect(told()).toEqual([NOTICES.openFailed]);
  expect(store.getState()).toMatchObject({ playlist: { id: 'sunday' }, selection: { id: 's' }, openingId: null });
  expect(shell.hideOffcanvas).not.toHaveBeenCalled();
  // A refresh passes over a playlist that isn't the wanted one, so the failed opening has to have
  // handed that place back to "sunday".
  await store.refreshEditor();
  expect(store.getState().playlist?.id).toBe('sunday');
});

it('stores what is typed before it reads, and leaves a record that hasn’t changed as it is', async () => {
  const stored = { sunday: [{ id: 'a', volume: 1 }, { id: 'b' }] };
  const { store, told } = createRig(stored);
  await store.openEditor('sunday');
  const [a, b] = store.getState().slides;
  // Stands for a form with unsaved typing: the new volume is stored only once the form is flushed.
  // If the reading came first, it would still find 1.
  const flush = vi.fn(async () => {
    stored.sunday = [{ id: 'a', volume: 0.5 }, { id: 'b' }];
  });
  const release = store.holdEdits({ holds: () => true, flush, drop: vi.fn() });
  // A second form whose save is refused. The operator is told, but neither the other flush nor the
  // reading may be stopped by it.
  store.holdEdits({ holds: () => true, flush: () => Promise.reject(new Error('refused')), drop: vi.fn() });
  await store.refreshEditor();
  const [newA, newB] = store.getState().slides;
  expect(newA).toMatchObject({ volume: 0.5 });
  // A row with the same values keeps its old object, so what compares by identity sees a change in
  // "a" alone.
  expect([newA === a, newB === b]).toEqual([false, true]);
  expect(told()).toEqual([CHANGE_NOT_SAVED]);
  release();
  store.select(null);
  // The one call comes from the refresh. After its release the form is no longer flushed, whatever
  // happens to the selection.
  expect(flush).toHaveBeenCalledOnce();
});

it('tells its length, marks it whole once, and names store items that have only their code', async () => {
  const unnamed = { id: 'a', file_id: 'f', product_id: 'X1', product_title: 'X1', media_type: 'image' };
  const { store, bridge, stored } = createRig(
    { sunday: [unnamed, { id: 'b', media_type: 'image', transition: connector('cut') }] },
    { 'catalogue:restamp-stubs': () => ({ items: 1, restamped: 1 }) },
  );
  await store.load();
  stored.sunday = [{ ...unnamed, product_title: 'Harvest' }, ...(stored.sunday?.slice(1) ?? [])];
  await store.openEditor('sunday');
  await vi.runAllTimersAsync();
  // The list had been loaded before the opening, so its row must follow the slides that were read:
  // two slides and 60 seconds.
  expect(store.getState().playlists).toMatchObject([{ slide_count: 2, total_duration_seconds: 60 }]);
  expect(bridge.calls('pl:update')[0]).toEqual([{ id: 'sunday', data: { total_duration_seconds: 60 } }]);
  // Marking also sets `first_download_at` on the open playlist, and a reading that finds it set
  // doesn't mark again.
  expect(bridge.calls('pl:mark-engaged')).toEqual([['sunday']]);

  store.slideColumnsWritten('b', { frame_duration_seconds: 4.5 });
  // A written column is enough to change the length, without a new reading. With 4.5 seconds for
  // "b" the total drops from 60 to 34, which is stored as well.
  expect(store.getState().playlists).toMatchObject([{ total_duration_seconds: 34 }]);
  expect(bridge.calls('pl:update').at(-1)).toEqual([{ id: 'sunday', data: { total_duration_seconds: 34 } }]);
});

it('has films and sounds that are here measured, whoever draws them, and what wouldn’t play tried again', async () => {
  // Records what would be measured and answers at once, so no file has to exist.
  const tried = vi.spyOn(stills, 'request').mockResolvedValue(null);
  // Sits inside a slideshow and has no length yet. Each slide below changes just what decides
  // whether it is tried.
  const own = { file_status: 'completed', duration_seconds: null, group_id: 'show' };
  const { store } = createRig({
    sunday: [
      { id: 'show', slide_type: 'group' },
      { ...own, id: 'a', file_id: 'film', media_type: 'video', local_path: '/film.mp4' },
      { ...own, id: 'b', file_id: 'sound', media_type: 'audio', local_path: '/sound.mp3' },
      { ...own, id: 'c', file_id: 'known', media_type: 'audio', local_path: '/known.mp3', duration_seconds: 9 },
      { ...own, id: 'd', file_id: 'away', media_type: 'audio', local_path: null },
      { ...own, id: 'g', file_id: 'coming', media_type: 'audio', local_path: '/coming.mp3', file_status: 'pending' },
      { ...own, id: 'e', file_id: 'picture', media_type: 'image', local_path: '/sea.jpg' },
      { ...own, id: 'f', file_id: 'half', media_type: 'image', local_path: '/half.jpg', playback_fault: 'cut' },
    ],
  });
  await store.openEditor('sunday');
  // The film and the first sound lack a length, and "half" has a fault from an earlier try. The
  // others are left out: "known" has its length, "away" has no path, "coming" isn't complete, and
  // "picture" is neither the customer's own nor faulty.
  expect(tried.mock.calls).toEqual([
    ['poster', 'film', 'file:///film.mp4'],
    ['sound', 'sound', 'file:///sound.mp3'],
    ['picture', 'half', 'file:///half.jpg'],
  ]);
  // The spy sits on a shared object and would otherwise stay in place for the tests after this
  // one.
  vi.restoreAllMocks();
});

it('doesn’t take a check that failed for a playlist without faults', async () => {
  const { store, bridge } = createRig({ sunday: [{ id: 'a' }] }, { 'pl:validate': () => Promise.reject(new Error()) });
  await store.openEditor('sunday');
  // The screen falls back to an empty list, while the reading itself keeps the failed check apart
  // from one that found nothing. Marking goes by the reading, so the playlist isn't taken for
  // whole.
  expect(store.getState().issues).toEqual([]);
  expect(bridge.calls('pl:mark-engaged')).toEqual([]);
});

it('keeps the list that it has when it can’t be read anew', async () => {
  const { store, bridge, told } = createRig({ sunday: [] });
  await store.load();
  // Only the second load fails; the list from the first has to survive it, with a message to say
  // so.
  bridge.answer({ 'pl:get-all': () => Promise.reject(new Error()) });
  await store.load();
  expect(store.getState().playlists).toMatchObject([{ id: 'sunday' }]);
  expect(told()).toEqual([NOTICES.listFailed]);
});
