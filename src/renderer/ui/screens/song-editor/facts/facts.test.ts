/*
 * Tests what the song editor works out and says: which edits an on-air lock holds back, what
 * counts as a change, the ways to save, the staged banner, and the words for backgrounds and their
 * downloads. The cases share small builders for content and targets and one lock. Wordings are
 * flattened to plain strings, so that the expectations read as the operator sees them.
 */
import { expect, it } from 'vitest';
import type { SongEditorTarget } from '../../../../../shared/ipc/songs';
import { fullBandSong } from '../../../../../shared/songs/package/fixtures/full-band';
import type { ArrangementContent, SlotItem } from '../../../../../shared/songs/slide/song-slot';
import { wordsOf } from '../../../../../shared/words/wording';
import { nullDownloadQueueApi } from '../../../window/downloads/download-queue-api';
import { createDownloadQueueStore } from '../../../window/downloads/download-queue-store';
import { stagedBanner } from '../copy';
import { arrivalOf, backgroundCaption, looksOf } from './background';
import { hasChanges } from './changes';
import { revertsTo, type Sentence, saveOptions, whatIsEdited } from './save-options';
import { fixedCountOf, heldBy, rowLock } from './song-on-air';

/**
 * Item and section share an id, so an order can be read from its letters.
 */
const items = (...ids: string[]): SlotItem[] => ids.map((id) => ({ id, sectionId: id, padAfter: false }));
/**
 * `changes` replaces whole top-level fields. A test that alters one part of the arrangement has to
 * spread the rest back in itself, or it loses the mix or the items.
 */
const content = (changes: Partial<ArrangementContent> = {}): ArrangementContent => ({
  arrangement: { items: items('a', 'b', 'c'), groups: {}, stems: {}, master: 1 },
  background: null,
  keyOffset: 0,
  tempoPercent: 0,
  capoFret: 0,
  lyrics: { linesPerPage: null, chords: null, musiciansView: null },
  ...changes,
});
/**
 * Rows a and b are fixed, b is the one playing and its pad is held; c is still free.
 */
const lock = { fixedItemIds: ['a', 'b'], playingItemId: 'b', holdingPad: true, nextFixed: false };

it('holds an edit to what the room has heard, and in a service to the key and tempo that it plays in', () => {
  // The opened order has a fourth row, d, that the edit lacks, to show that removing a free row is
  // kept.
  const opened = content({ arrangement: { ...content().arrangement, items: items('a', 'b', 'c', 'd') } });
  // This order drops a, which is fixed, and moves b, also fixed, behind c and the new x.
  const arrangement = { ...opened.arrangement, items: items('c', 'x', 'b'), master: 0.5 };
  const edit = content({ arrangement, keyOffset: 2, tempoPercent: 5, capoFret: 3 });
  const held = (inService: boolean) => {
    const { arrangement, keyOffset, tempoPercent, capoFret } = heldBy(edit, opened, { lock, inService });
    return [arrangement.items.map(({ id }) => id).join(''), arrangement.master, keyOffset, tempoPercent, capoFret];
  };
  // The fixed a and b come back in front in their opened order, b isn't doubled, and the free rows
  // follow as edited: "abcx". In a service the key and tempo return to the opened 0, while the
  // master level and capo stay as edited.
  expect(held(true)).toEqual(['abcx', 0.5, 0, 0, 3]);
  expect(held(false)).toEqual(['abcx', 0.5, 2, 5, 3]);
  // Without a lock the very same object comes back, hence `toBe` and not `toEqual`.
  expect(heldBy(edit, opened, null)).toBe(edit);
});

it('tells the row that sounds from those that have', () => {
  // Each id is asked twice, with the flag false and then true. They differ only for b, the playing
  // item with its pad held: false gives "played", true "playing".
  const rows = ['a', 'b', 'c'].flatMap((id) => [rowLock(id, false, lock), rowLock(id, true, lock)]);
  expect(rows).toEqual(['played', 'played', 'played', 'playing', 'editable', 'editable']);
  // Only fixed rows at the top count: "c a b" starts with a free row and gives 0, although a and b
  // are both in it. Without a lock the count is 0.
  const counts = [items('a', 'b', 'c'), items('c', 'a', 'b'), items('a', 'b')].map((order) =>
    fixedCountOf(order, lock),
  );
  expect([...counts, fixedCountOf(items('a'), null)]).toEqual([2, 0, 2, 0]);
});

it('counts only what is heard, shown or stored otherwise as a change', () => {
  const mixed = (changes: object) => content({ arrangement: { ...content().arrangement, ...changes } });
  // A fader put back by hand rarely lands on exactly 1, so 0.9995 here and a master of 1.0004 must
  // both read as unchanged.
  const putBack = { bass: { level: 0.9995, muted: false, soloed: false } };
  const changed = [
    mixed({ groups: putBack, master: 1.0004 }),
    mixed({ groups: { bass: { level: 0.5, muted: false, soloed: false } } }),
    mixed({ fullMixer: false }),
    mixed({ items: items('b', 'a', 'c') }),
    content({ capoFret: 1 }),
  ].map((edit) => hasChanges(edit, content()));
  // The third case shows that `fullMixer: false` differs from a switch that was never set.
  expect(changed).toEqual([false, true, true, true, true]);
});

/**
 * A null sentence stays null, so the table can tell "says nothing" from any words.
 */
const written = (sentence: Sentence | null) => sentence?.map(wordsOf).join('') ?? null;
/**
 * The name doubles as the id, and only null means that there is no arrangement.
 */
const slide = (follows: string | null, cameFrom: string | null): SongEditorTarget => {
  const named = (name: string | null) => (name === null ? null : { id: name, name });
  return { kind: 'slide', slideId: 's', follows: named(follows), cameFrom: named(cameFrom) };
};

// Titles are compared in order. Just one target offers a revert: the slide's own copy whose origin
// is still known.
it.each<[what: string, target: SongEditorTarget, edited: string | null, titles: string[], reverts: string | null]>([
  [
    'a slide that follows an arrangement',
    slide('Quiet', null),
    'From “Quiet”',
    ['Just this playlist', 'Update “Quiet”', 'Save as a new arrangement'],
    null,
  ],
  [
    'a slide’s own copy',
    slide(null, 'Quiet'),
    'This playlist only',
    ['Just this playlist', 'Update “Quiet”', 'Save as a new arrangement'],
    'Quiet',
  ],
  [
    'a copy of what has gone',
    slide(null, null),
    'This playlist only',
    ['Just this playlist', 'Save as a new arrangement'],
    null,
  ],
  [
    'a slide whose arrangement has no name',
    slide('', null),
    null,
    ['Just this playlist', 'Save as a new arrangement'],
    null,
  ],
  [
    'a saved arrangement',
    { kind: 'arrangement', arrangement: { id: 'q', name: 'Quiet' } },
    'Quiet · Saved arrangement',
    ['Update “Quiet”', 'Save as a new arrangement'],
    null,
  ],
  [
    'a new arrangement',
    { kind: 'newArrangement' },
    'New arrangement · As recorded',
    ['Save as a new arrangement'],
    null,
  ],
])('saves %s in its own ways', (_what, target, edited, titles, reverts) => {
  expect(written(whatIsEdited(target))).toBe(edited);
  expect(saveOptions(target).map(({ title }) => written(title))).toEqual(titles);
  expect(revertsTo(target)).toBe(reverts);
});

// The second and fourth rows differ in "here": it is said while another slide plays, and left out
// when this song is on air.
it.each([
  [true, null, "Playlist playing — your changes aren't heard or shown until you save."],
  [false, null, "Playlist playing — changes here aren't heard or shown until you save."],
  [true, { hasPlayed: false }, "Playing now — your changes aren't heard or shown until you save."],
  [
    false,
    { hasPlayed: true },
    "Playing now — changes aren't heard or shown until you save. Sections already played are locked.",
  ],
])('says what a change waits for (changed: %s, on air: %o)', (changed, onAir, words) => {
  expect(stagedBanner(changed, onAir)).toBe(words);
});

it('names a background, and the operator’s own by their name', () => {
  const looks = looksOf(fullBandSong, '#1d3a5f');
  const file = { custom_title: null, filename: 'Sunrise.jpg', playback_fault: 'cut' } as const;
  // Only an image is handed the file, so its name and fault can't leak into the other captions.
  const caption = (type: string, id: string) =>
    backgroundCaption(looks, { type, id, fileId: id }, type === 'image' ? file : null)
      .map(wordsOf)
      .join(' · ');
  // The standard colour matches in capitals too and gets its title. Another colour falls through
  // to its kind and a name made from its value.
  expect([
    caption('stock', 'stock-sunrise'),
    caption('color', '#1D3A5F'),
    caption('image', 'x'),
    caption('color', '#1A2B3C'),
  ]).toEqual([
    'Motion background',
    'Standard background',
    'Image background · Sunrise · It is damaged, or still being copied',
    'Colour background · Custom #1A2B3C',
  ]);
  expect(looksOf(fullBandSong, null)).toHaveLength(1);
});

it('tells how a background comes along', () => {
  // The real store supplies the rest of the state; each case overrides just the entries and the
  // pause.
  const { getState } = createDownloadQueueStore({ api: nullDownloadQueueApi() });
  const entry = { productId: null, variantId: null, title: null, productTitle: null, fileSize: null, seq: 1 };
  const told = (status: 'queued' | 'downloading' | 'paused' | 'failed' | 'completed', paused = false) => {
    const entries = new Map([['sea', { ...entry, fileId: 'sea', percent: 40.2, status }]]);
    return arrivalOf({ ...getState(), entries, paused }, 'sea')?.words;
  };
  // A queued entry shows no percentage although it holds 40.2, which is rounded elsewhere. A
  // completed one gives undefined, because `arrivalOf` returns null.
  expect([told('queued'), told('downloading'), told('downloading', true), told('failed'), told('completed')]).toEqual([
    'Downloading background…',
    'Downloading background… 40%',
    'Background download paused · 40%',
    'Background didn’t download',
    undefined,
  ]);
});
