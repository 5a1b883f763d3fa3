/*
 * Tests the song panel as a user meets it, by opening the slide panel on made-up rows and watching
 * the calls that cross the bridge. Covered are the delay before levels are stored, the lock on key
 * and tempo during a service, the mark left by a review, and the display of an arrangement. The
 * last test needs no panel and checks the arrangement view directly.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import type { SongEditorOpening } from '../../../../../../shared/ipc/songs';
import { songView, wireSlide } from '../../../../../../shared/testing/slide-rows';
import { EXAMPLE_END_SEC, exampleItems, exampleSong, exampleSongSlide } from '../../../../testing/example-song';
import { songArrangementView } from '../../facts/arrangement-view';
import { SlidePanel } from '../../slide-panel';
import { openPanel } from '../../testing/open-panel';

const { content } = exampleSongSlide().song ?? {};
/**
 * Lays the changes over the example's arrangement and leaves the rest of its content alone. The
 * cast stands in for a full type check, so a field missing here would not be reported.
 */
const opening = (changes: object = {}) =>
  ({
    song: exampleSong,
    recordingEndSec: EXAMPLE_END_SEC,
    lyricDefaults: { linesPerPage: 4, chords: 'off', musiciansView: 'pages' },
    content: { ...content, arrangement: { ...content?.arrangement, ...changes } },
  }) as SongEditorOpening;

/**
 * A slide with simple controls and vocals unless a test says otherwise; what is passed in comes
 * last and wins.
 */
const song = (more: Parameters<typeof songView>[0] = {}) => ({
  id: 'song',
  slide_type: 'song' as const,
  song: songView({ simpleControls: true, hasVocals: true, ...more }),
});

it('stores a level once it rests, and one that was moved back not at all', async () => {
  const view = await openPanel(<SlidePanel slideId="song" />, [song()], {
    'pl:song-change': () => wireSlide({ id: 'song' }),
  });
  const volume = view.getByRole('slider', { name: 'Volume' });
  // However long a busy computer takes from one press to the next.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Registered at once, so the real timers come back even when an expectation below fails.
  onTestFinished(() => void vi.useRealTimers());
  await volume.fill('60');
  await volume.fill('100');
  // Long enough for the level to have come to rest. It went to 60 and back to 100, where it began,
  // so nothing may be sent.
  vi.advanceTimersByTime(400);
  expect(view.bridge.calls('pl:song-change')).toEqual([]);
  await volume.fill('60');
  // Pressing a key within the same wait shows that changes are gathered: the level and the key
  // offset must arrive in one call, not two.
  await view.getByRole('button', { name: 'E', exact: true }).click();
  vi.advanceTimersByTime(400);
  await vi.waitFor(() =>
    expect(view.bridge.calls('pl:song-change')).toEqual([[{ slideId: 'song', change: { master: 0.6, keyOffset: 2 } }]]),
  );
  // What came before is stored by now: moving back is a change.
  await volume.fill('100');
  // The stored level is now 0.6, so 100 differs from it and makes a second call, although the same
  // value made none at the start.
  vi.advanceTimersByTime(400);
  await vi.waitFor(() => expect(view.bridge.calls('pl:song-change')).toHaveLength(2));
});

it('leaves the key of a song alone while the room hears it', async () => {
  const view = await openPanel(<SlidePanel slideId="song" />, [song()]);
  // Puts the slide on air in a service through the store. The lock plays no part in this test,
  // hence the cast null.
  view.store.setState({ songOnAir: { slideId: 'song', inService: true, lock: null as never } });
  await expect.element(view.getByText(/can't be changed while this song is playing/)).toBeVisible();
  // The tempo is held along with the key, while the volume must still be adjustable.
  await expect.element(view.getByRole('slider', { name: 'Tempo' })).toBeDisabled();
  await expect.element(view.getByRole('slider', { name: 'Volume' })).toBeEnabled();
});

it('has been reviewed once its panel is left', async () => {
  const view = await openPanel(<SlidePanel slideId="song" />, [song({ needsReview: true }), { id: 'other' }], {
    'pl:song-reviewed': () => undefined,
  });
  await expect.element(view.getByText(/Please review/)).toBeVisible();
  expect(view.bridge.calls('pl:song-reviewed')).toEqual([]);
  // Selecting another slide is what counts as leaving. The call is expected right after it, with
  // no wait, and must not have been made while the notice was merely on screen.
  view.store.select({ kind: 'slide', id: 'other' });
  expect(view.bridge.calls('pl:song-reviewed')).toEqual([['song']]);
});

it('tells what an arrangement has changed, and remembers how it is shown', async () => {
  // Taking every item of one section out of the order is what turns that section into a row marked
  // "left out".
  const items = exampleItems.filter(({ sectionId }) => sectionId !== 'link');
  const view = await openPanel(<SlidePanel slideId="song" />, [song({ simpleControls: false })], {
    'pl:song-editor-open': () => opening({ items, groups: { drums: { level: 1, muted: true, soloed: false } } }),
    'store:get': () => 'runningOrder',
    'store:set': () => undefined,
  });
  // These words appear only in the running order, so finding them also proves that the stored
  // choice was read and used.
  await expect.element(view.getByRole('listitem').filter({ hasText: 'Link' }).first()).toHaveTextContent('left out');
  await expect.element(view.getByText('Drums muted')).toBeVisible();
  await view.getByRole('button', { name: 'Sections' }).click();
  await expect.element(view.getByRole('list', { name: 'Song sections' })).toBeVisible();
  // Exactly one write is expected, from the click: reading the stored choice must not write it
  // back.
  expect(view.bridge.calls('store:set')).toEqual([['songSlide.arrangementDisplay', 'sections']]);
});

it('calls the recorded order as recorded', () => {
  // The first section is skipped and no pads are added. That must still count as the recorded
  // order, with no length or order line to report.
  const items = exampleSong.sections.slice(1).map(({ id }) => ({ id, sectionId: id, padAfter: false }));
  expect(songArrangementView(opening({ items }))).toMatchObject({ asRecorded: true, length: null, orderLine: null });
});
