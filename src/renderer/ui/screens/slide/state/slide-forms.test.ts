/*
 * Runs slide forms against a playlists store whose bridge answers from plain objects, so that what
 * was typed, what is shown and what is stored can be compared. Tests open the `sunday` playlist
 * through `open`, select a slide, type through `forms.change` and move a fake clock on, because
 * writing waits for a pause. The first plays random sequences against slow answers. The others pin
 * single rules: when a write goes out, what a refusal does to typed values, and how long a trim
 * warning stands.
 */
import fc from 'fast-check';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { CHANGE_NOT_SAVED } from '../../../../../shared/customer-copy/playlists';
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import { wireSlide } from '../../../../../shared/testing/slide-rows';
import type { Answers } from '../../../testing/test-bridge';
import { leaveWindow, unsavedQuestion } from '../../../window/leaving/leaving';
import { createRig, playlistAnswers, type StoredSlide } from '../../playlists/test-rig';
import type { SlideForm } from '../facts/form/slide-form';
import { createSlideForms } from './slide-forms';

// The clock stands still until a test advances it, so the pauses between changes are exact and
// cost no real time.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const FILM = { media_type: 'video', duration_seconds: 200, volume: 1 };

/** Two playlists whose slides are stored as they are written. */
async function open(more: Answers = {}) {
  // Answers are made from these very objects, so a test that changes one of them acts as a change
  // from elsewhere, seen at the next read.
  const stored: Record<string, StoredSlide[]> = {
    sunday: [
      { id: 'a', ...FILM, start_time_seconds: 10.2, end_time_seconds: 10.8 },
      { id: 'b', ...FILM },
    ],
    evening: [{ id: 'c', ...FILM }],
  };
  const find = (slideId: string) =>
    Object.values(stored)
      .flat()
      .find(({ id }) => id === slideId);
  // The columns are merged into the stored slide itself, so a later read gives them back. An
  // unknown id gets a fresh object that nobody keeps.
  const rig = createRig(stored, {
    'pl:update-slide': ({ slideId, data }) => wireSlide(Object.assign(find(slideId) ?? { id: slideId }, data)),
    ...more,
  });
  const forms = createSlideForms(rig.store, rig.bridge.api);
  await rig.store.openEditor('sunday');
  // Gives what the panel would show: the stored row overlaid with what is typed. It gives nothing
  // for a slide that isn't in the open playlist, such as 'c' while `sunday` is open.
  const form = (slideId: string) => {
    const row = runningOrder(rig.store.getState().slides).row(slideId);
    return row && forms.shown(row, forms.typed.getState()[slideId]);
  };
  return {
    ...rig,
    forms,
    form,
    stored,
    find,
    select: (id: string) => rig.store.select({ kind: 'slide', id }),
    // One flat object for each write, so that a test sees both how many writes went out and which
    // columns each one carried.
    writes: () => rig.bridge.calls('pl:update-slide').map(([{ slideId, data }]) => ({ slideId, ...data })),
  };
}

it('ends with what was typed last on the slide that it was typed for, whatever else goes on', async () => {
  // 'type' stands three times among ten, so that typing is common enough to meet the other steps.
  // The pauses lie on both sides of the time a change needs to rest: 100 ms is too short, 320 ms
  // is enough.
  const step = fc.record({
    does: fc.constantFrom('type', 'type', 'type', 'a', 'b', 'close', 'refresh', 'elsewhere', 'back', 'live'),
    volume: fc.constantFrom(100, 80, 50),
    afterMs: fc.constantFrom(0, 10, 100, 320),
  });
  await fc.assert(
    fc.asyncProperty(
      fc.array(step, { maxLength: 14 }),
      fc.array(fc.nat(400), { minLength: 1 }),
      async (steps, delays) => {
        const answers = playlistAnswers({});
        let asked = 0;
        const rig = await open();
        // The answer is worked out at once but handed over later, after a delay picked in turn
        // from `delays`. So an early read can arrive after a later write and carry old values,
        // which must not replace what was typed.
        const slow =
          <Args extends unknown[], Answer>(answer: (...args: Args) => Answer) =>
          (...args: Args): Promise<Answer> => {
            const now = answer(...args);
            asked += 1;
            return new Promise((resolve) => setTimeout(resolve, delays[asked % delays.length], now));
          };
        // The read is cloned, because the stored objects go on changing while the answer is under
        // way; without the clone a late answer would show the newest values and hide the race.
        const read = playlistAnswers(rig.stored);
        rig.bridge.answer({
          ...answers,
          'pl:get-with-slides': slow((id: string) => structuredClone(read['pl:get-with-slides'](id))),
          'pl:update-slide': slow(({ slideId, data }) =>
            wireSlide({ ...Object.assign(rig.find(slideId) ?? { id: slideId }, data) }),
          ),
        });

        // The last volume typed for each slide, whichever slide is selected at the end.
        const typed = new Map<string, number>();
        for (const { does, volume, afterMs } of steps) {
          await vi.advanceTimersByTimeAsync(afterMs);
          const { selection } = rig.store.getState();
          if (does === 'type' && selection?.id) {
            // The notes end in a space that isn't stored: typing 80 has to end as volume 0.8 and
            // notes '80'.
            rig.forms.change(selection.id, { volume, presenterNotes: `${volume} ` });
            typed.set(selection.id, volume);
          }
          // Only a slide of the open playlist can be selected, so 'a' and 'b' do nothing while
          // `evening` is shown.
          if ((does === 'a' || does === 'b') && rig.form(does)) rig.select(does);
          if (does === 'close') rig.store.closePanel();
          if (does === 'refresh') void rig.store.refreshEditor();
          if (does === 'elsewhere') void rig.store.openEditor('evening');
          if (does === 'back') void rig.store.openEditor('sunday');
          // Another column of the same slide is stored from elsewhere.
          if (does === 'live') Object.assign(rig.find('a') ?? {}, { loop_media: 1 });
        }
        // Lets the outstanding pauses, writes and slow answers run out before anything is judged.
        await vi.runAllTimersAsync();

        for (const [slideId, volume] of typed) {
          expect(rig.find(slideId)).toMatchObject({ volume: volume / 100, presenter_notes: String(volume) });
          const shown = rig.form(slideId);
          // A slide typed on may belong to a playlist that is no longer open; then only its stored
          // values are checked.
          if (shown) expect(shown.volume).toBe(volume);
        }
        // Nobody typed a trim, so the fractions of a second must survive the writes of other
        // fields.
        expect(rig.find('a')).toMatchObject({ start_time_seconds: 10.2, end_time_seconds: 10.8 });
        expect(rig.told()).toEqual([]);
      },
    ),
    { numRuns: 200 },
  );
});

it('stores a burst of changes once, when it rests', async () => {
  const { select, forms, writes } = await open();
  select('b');
  // Changes 200 ms apart never rest long enough. The last comes 600 ms after the first, and 300 ms
  // later one write carries the notes and the volume together.
  for (const presenterNotes of ['N', 'No', 'Nod']) {
    forms.change('b', { presenterNotes });
    await vi.advanceTimersByTimeAsync(200);
  }
  forms.change('b', { volume: 70 });
  expect(writes()).toEqual([]);
  await vi.advanceTimersByTimeAsync(300);
  expect(writes()).toEqual([{ slideId: 'b', presenter_notes: 'Nod', volume: 0.7 }]);
});

it('stores a steady typist every second, and all of it when the window is to close', async () => {
  const { store, select, forms, writes } = await open();
  // `start` returns what undoes it, and that runs when the test is over.
  onTestFinished(store.start());
  select('b');
  // Letter n is typed at (n − 1) × 100 ms. The tenth comes at 900 ms, the write goes out at 1000
  // ms, and the eleventh is typed just after it, so the write holds ten letters.
  for (let letters = 1; letters <= 12; letters += 1) {
    forms.change('b', { presenterNotes: 'a'.repeat(letters) });
    await vi.advanceTimersByTimeAsync(100);
  }
  expect(writes()).toEqual([{ slideId: 'b', presenter_notes: 'a'.repeat(10) }]);
  expect(await leaveWindow()).toBe(true);
  expect(writes().at(-1)).toEqual({ slideId: 'b', presenter_notes: 'a'.repeat(12) });
});

it('keeps what can’t be stored now, stores it with the next change, and lets nobody lose it unasked', async () => {
  const { store, select, forms, form, told, find, bridge } = await open();
  const refusing = vi.spyOn(bridge.api.playlists, 'updateSlide').mockRejectedValue(new Error('database is locked'));
  onTestFinished(store.start());
  // Answers the question about unsaved changes with no, so the window has to stay.
  onTestFinished(unsavedQuestion.fill(async () => false));
  select('b');
  forms.change('b', { presenterNotes: 'Softly' });
  await store.flushSlideEdits();
  select('a');
  // The text outlives both the refusal and the move to another slide, and the operator is told
  // once.
  expect([form('b')?.presenterNotes, told()]).toEqual(['Softly', [CHANGE_NOT_SAVED]]);
  expect(await leaveWindow()).toBe(false);
  refusing.mockRestore();
  // Only 'a' is changed after storing works again, yet 'b' has to be stored too by the end.
  forms.change('a', { volume: 50 });
  await vi.advanceTimersByTimeAsync(1000);
  expect(await leaveWindow()).toBe(true);
  expect([find('a')?.volume, find('b')?.presenter_notes]).toEqual([0.5, 'Softly']);
});

it('keeps a number as it is typed until its slide is left, unless another value comes from elsewhere', async () => {
  const { store, select, forms, form, find } = await open();
  select('b');
  forms.change('b', { loopMedia: true });
  forms.change('b', { loopCrossfade: '3.' });
  await vi.advanceTimersByTimeAsync(400);
  // The text '3.' is stored as the number 3. Reading 3 back must not turn the field into '3', or
  // nobody could go on to type '3.5'.
  expect([form('b')?.loopCrossfade, find('b')?.loop_crossfade_seconds]).toEqual(['3.', 3]);
  await store.refreshEditor();
  expect(form('b')?.loopCrossfade).toBe('3.');

  // 5 isn't what '3.' stands for, so the stored value wins over the typed text.
  Object.assign(find('b') ?? {}, { loop_crossfade_seconds: 5 });
  await store.refreshEditor();
  expect(form('b')?.loopCrossfade).toBe('5');
  forms.change('b', { loopCrossfade: '1.50' });
  // Leaving the slide ends the hold on the text: '1.50' comes back as '1.5', written from the
  // stored number.
  select('a');
  await vi.runAllTimersAsync();
  select('b');
  expect(form('b')?.loopCrossfade).toBe('1.5');
});

it('shows what is stored when a change is refused, and says so once', async () => {
  // This refusal carries a code, unlike the plain error of a locked database above, and here the
  // typed values are given up: the volume goes back from 10 to 100.
  const { store, select, forms, form, told } = await open({
    'pl:update-slide': () => Promise.reject(Object.assign(new Error('Slide not found'), { code: 'slide-gone' })),
  });
  select('b');
  forms.change('b', { volume: 10, background_color: '#FFFFFF' });
  await store.flushSlideEdits();
  expect(form('b')?.volume).toBe(100);
  expect(told()).toEqual([CHANGE_NOT_SAVED]);
});

it('writes nothing to a slide that is being removed', async () => {
  const { store, select, forms, writes } = await open({ 'pl:delete-slide': () => true });
  select('b');
  // No time passes before the removal starts, so this change is still waiting when the slide goes.
  forms.change('b', { volume: 10 });
  const removed = store.confirmDeleteSlide('b');
  store.question.answer(true);
  await removed;
  await vi.runAllTimersAsync();
  expect(writes()).toEqual([]);
});

it('says what became of an end that can’t be until the next one is typed', async () => {
  const { select, forms, form, writes } = await open();
  const warning = () => forms.trimWarnings.getState().b ?? null;
  const type = (change: Partial<SlideForm>) => forms.change('b', change);
  select('b');
  type({ trimEnabled: true });
  // The clip lasts 200 seconds, which is 3:20, so an end at 4:00 lies past it.
  type({ endTime: '4:00' });
  forms.settleTrim('b');
  expect(form('b')?.endTime).toBe('3:20');
  await vi.advanceTimersByTimeAsync(1000);
  expect(warning()).toBe('End clamped to the clip length (3:20)');
  // Typing in a field outside the trim leaves the warning standing; a new end takes it away at
  // once, before anything is written.
  type({ presenterNotes: 'Nod' });
  expect(warning()).not.toBeNull();
  type({ endTime: '0:30' });
  expect(warning()).toBeNull();
  await vi.advanceTimersByTimeAsync(1000);
  type({ trimEnabled: false });
  await vi.advanceTimersByTimeAsync(1000);
  // The notes and the new end were typed without a pause and share one write. Switching the trim
  // off stores null as the end.
  expect(writes()).toMatchObject([
    { end_time_seconds: 200 },
    { end_time_seconds: 30, presenter_notes: 'Nod' },
    { end_time_seconds: null },
  ]);
});
