/*
 * Drives the store's slide actions, selection, connectors and key lookups through one rig, with
 * the bridge's answers set per test. Most tests open the same playlist, act, and compare the state
 * with the calls that reached the bridge and the notices told. Some hold an answer back or reject
 * it, to see what the screen shows in between and afterwards. Timers are faked, so queued work
 * runs only when a test lets it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CHANGE_NOT_SAVED } from '../../../../../../shared/customer-copy/playlists';
import { connector } from '../../../../../../shared/testing/slide-rows';
import { NOTICES } from '../../copy';
import { createRig } from '../../testing/rig';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const refuse = () => Promise.reject(new Error('refused'));
/**
 * Five rows but three cards: 'one' and 'two' lie inside 'show', so row positions and card indexes
 * part after the second row.
 */
const SUNDAY = [
  { id: 'a' },
  { id: 'show', slide_type: 'group' },
  { id: 'one', group_id: 'show' },
  { id: 'two', group_id: 'show' },
  { id: 'b' },
] as const;

async function openSunday(answers: Parameters<typeof createRig>[1] = {}) {
  const rig = createRig({ sunday: SUNDAY }, answers);
  await rig.store.openEditor('sunday');
  return rig;
}

it('steps through the cards, round both ends', async () => {
  const { store } = await openSunday();
  const walk = (...steps: (1 | -1)[]) =>
    steps.map((step) => {
      store.selectAdjacent(step);
      return store.getState().selection?.id;
    });
  // Nothing is selected at first, so the first step forward lands on 'a'; the fourth wraps from
  // 'b' to 'a', and the step back wraps to 'b' again.
  expect(walk(1, 1, 1, 1, -1)).toEqual(['a', 'show', 'b', 'a', 'b']);
  // A transition is no starting card, even with a slide's id, so a step back begins at the last
  // card.
  store.select({ kind: 'transition', id: 'a' });
  expect(walk(-1)).toEqual(['b']);
  for (const [step, beside] of [
    [-1, 'a'],
    [1, 'b'],
  ] as const) {
    // A slide inside the slideshow counts as standing on the card 'show', whose neighbours are 'a'
    // and 'b'.
    store.select({ kind: 'slide', id: 'one' });
    expect(walk(step)).toEqual([beside]);
  }
});

it('shows the preview of the slide that is selected, and of no other', async () => {
  const answers: (() => void)[] = [];
  const { store } = await openSunday({
    'playback:prepare-slide': (id) => new Promise((resolve) => answers.push(() => resolve({ id } as never))),
  });
  store.select({ kind: 'slide', id: 'a' });
  store.select({ kind: 'slide', id: 'b' });
  // The newer question is answered first and the older one last, so without the check for the
  // latest question 'a' would overwrite 'b'.
  answers[1]?.();
  answers[0]?.();
  await vi.runAllTimersAsync();
  expect(store.getState().previewSlide).toEqual({ id: 'b' });
});

it.each([
  ['shows', null, 'b'],
  ['leaves what was opened meanwhile, and not', 'a', 'a'],
])('%s what has been made', async (_, openedMeanwhile, shown) => {
  let answer: (made: object) => void = () => undefined;
  // The answer is held back so that a row of the table can open another slide while the copy is
  // being made.
  const made = new Promise<object>((resolve) => {
    answer = resolve;
  });
  const { store } = await openSunday({ 'pl:duplicate-slide': () => made as never });
  store.select({ kind: 'slide', id: 'show' });
  const duplicated = store.duplicateSlide('a');
  // Lets the duplicate get past its flush and reach the held answer.
  await vi.advanceTimersByTimeAsync(0);
  if (openedMeanwhile) store.select({ kind: 'slide', id: openedMeanwhile });
  // The id is that of a slide already in the playlist, so selecting it finds a row.
  answer({ id: 'b' });
  await duplicated;
  expect(store.getState().selection?.id).toBe(shown);
});

it('asks before it removes a slide, drops what was typed there, and closes its panel', async () => {
  const { store, bridge, told } = await openSunday({ 'pl:delete-slide': () => true });
  const holder = { holds: () => true, flush: vi.fn(async () => undefined), drop: vi.fn() };
  store.holdEdits(holder);
  store.select({ kind: 'slide', id: 'show' });

  const declined = store.confirmDeleteSlide('show');
  expect(store.question.state.getState()?.message).toContain('The 2 slides inside it');
  store.question.answer(false);
  await declined;
  expect(bridge.calls('pl:delete-slide')).toEqual([]);

  const removed = store.confirmDeleteSlide('show');
  store.question.answer(true);
  await removed;
  // The slides inside the slideshow are dropped before the slideshow itself, and the declined
  // attempt has dropped nothing.
  expect(holder.drop.mock.calls).toEqual([['one'], ['two'], ['show']]);
  expect(store.getState().selection).toBeNull();

  bridge.answer({ 'pl:delete-slide': refuse });
  const refused = store.confirmDeleteSlide('a');
  store.question.answer(true);
  await refused;
  expect(told()).toEqual([NOTICES.removeFailed]);
});

it('leaves a card where it was dropped, and where it is stored when that was refused', async () => {
  const { store, bridge, told } = await openSunday({ 'pl:move-slide': refuse });
  const order = () => store.getState().slides.map(({ id }) => id);
  const moved = store.moveCard('b', 1);
  // Looked at before the move is awaited: the new order is on screen while the write is still
  // under way.
  expect(order()).toEqual(['a', 'b', 'show', 'one', 'two']);
  await moved;
  // After the refusal the playlist is read again, and the stored order returns.
  expect(order()).toEqual(['a', 'show', 'one', 'two', 'b']);
  expect(told()).toEqual([CHANGE_NOT_SAVED]);
  // 'b' is back at card index 2, so this drop changes nothing and the list of calls stays at one.
  await store.moveCard('b', 2);
  expect(bridge.calls('pl:move-slide')).toEqual([[{ slideId: 'b', newPosition: 1 }]]);
});

it('pastes a copy once, behind the whole card, and waits for files that it lacks', async () => {
  const pasted = { slide: { id: 'b' }, needsDownload: false, fileIds: [] } as never;
  const { store, bridge, told } = await openSunday({
    'pl:get-slide-clipboard-data': () => ({ slide_type: 'media' }),
    'pl:paste-slide': () => pasted,
  });
  await store.copySlide('show');
  await store.pasteSlide({ kind: 'after', slideId: 'show' });
  // The first paste has emptied the clipboard, so this one ends before it reaches the bridge.
  await store.pasteSlide({ kind: 'end' });
  // Position 4 lies behind 'one' and 'two', not directly behind the row of 'show' at 1.
  expect(bridge.calls('pl:paste-slide')).toMatchObject([[{ position: 4, options: { serviceRole: null } }]]);
  expect(store.getState()).toMatchObject({ selection: { id: 'b' }, clipboard: null });

  bridge.answer({
    'pl:paste-slide': () => ({ ...(pasted as object), needsDownload: true, fileIds: ['film'] }) as never,
    'dm:check-files-status': () => ({ film: { status: 'downloading' } }) as never,
  });
  await store.copySlide('a');
  // Cleared so that the null expected below proves the pasted slide was not opened while its file
  // is missing.
  store.select(null);
  await store.pasteSlide({ kind: 'pre' });
  expect(bridge.calls('pl:paste-slide')[1]).toMatchObject([{ options: { serviceRole: 'pre' } }]);
  expect(store.getState()).toMatchObject({ selection: null, batch: { fileIds: ['film'] } });
  expect(told()).toContain('Slide pasted — downloading media…');
});

it('shows of a connector and of the end what is stored, also when another choice was refused', async () => {
  const stored = connector('crossfade', { overlap_duration_seconds: 12 });
  const { store, bridge, told } = await openSunday({ 'pl:set-transition': () => stored });
  expect(await store.saveTransition('a', { type: 'crossfade' })).toBe(stored);
  // Both writes now fail, so the transition and the final action on screen have to stay as they
  // were.
  bridge.answer({ 'pl:set-transition': refuse, 'pl:update': refuse });
  expect(await store.saveTransition('a', { type: 'cut' })).toBeNull();
  await store.setFinalAction('loop');
  expect(store.getState()).toMatchObject({
    slides: [{ transition: stored }, {}, {}, {}, {}],
    playlist: { final_action: 'pause' },
  });
  expect(told()).toEqual([CHANGE_NOT_SAVED]);
});

it('asks once for a key: a firm "none" stands, a refusal is tried again when there is reason to', async () => {
  const song = (id: string) => ({ id, file_id: `${id}.mp3`, catalogue_song: true }) as const;
  const answers: Record<string, object> = {
    a: { kind: 'key', key: 'G' },
    b: { kind: 'none' },
    c: { kind: 'refused', reason: 'offline' },
    d: { kind: 'refused', reason: 'busy' },
  };
  const { store, bridge } = createRig(
    { sunday: [song('a'), song('b'), song('c'), song('d'), { id: 'own' }] },
    { 'pl:ensure-slide-key': (id) => answers[id] as never },
  );
  // Answers with the ids asked for during one act: the earlier calls are counted first and then
  // cut off, each call holding one id.
  const asked = async (act: () => unknown) => {
    const before = bridge.calls('pl:ensure-slide-key').length;
    await act();
    await vi.runAllTimersAsync();
    return bridge.calls('pl:ensure-slide-key').flat().slice(before);
  };
  // 'own' is neither a catalogue song nor a stock one, so no question is asked for it.
  expect(await asked(() => store.openEditor('sunday'))).toEqual(['a', 'b', 'c', 'd']);
  expect(store.getState().slides[0]?.music_key).toBe('G');
  // An offline refusal keeps the question marked as asked, so opening the slide does not repeat
  // it.
  expect(await asked(() => store.select({ kind: 'slide', id: 'c' }))).toEqual([]);
  // A busy answer removes that mark, so opening the slide asks again.
  expect(await asked(() => store.select({ kind: 'slide', id: 'd' }))).toEqual(['d']);
  // Retrying frees 'c' and then goes through all slides, which picks up 'd' too; the firm "none"
  // of 'b' still stands.
  expect(await asked(store.retryRefusedKeyLookups)).toEqual(['c', 'd']);
  // Forgetting frees 'b' as well, while 'a' is left out because its row already has a key.
  expect(await asked(store.forgetKeyLookups)).toEqual(['b', 'c', 'd']);
});

it('asks again for a key that was refused as the playlist is opened, not whenever it is read', async () => {
  const { store, bridge } = createRig(
    { sunday: [{ id: 'a', file_id: 'a.mp3', catalogue_song: true }] },
    { 'pl:ensure-slide-key': () => ({ kind: 'refused', reason: 'offline' }) },
  );
  const asked = async (act: () => Promise<void>) => {
    await act();
    await vi.runAllTimersAsync();
    return bridge.calls('pl:ensure-slide-key').length;
  };
  const open = () => store.openEditor('sunday');
  // The numbers are running totals: the first opening asks once, the refresh adds nothing, and
  // opening again adds one.
  expect([await asked(open), await asked(store.refreshEditor), await asked(open)]).toEqual([1, 1, 2]);
});
