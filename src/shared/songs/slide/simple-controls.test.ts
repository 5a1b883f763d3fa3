/*
 * Checks the arrangement made from a song's recorded order, whether the simple controls can show a
 * given arrangement, and what a simple change does to a slide's content. The natural arrangement
 * is the common baseline: the cases spread a few differences over it and compare the outcome. Its
 * ids come from a counter shared by the whole module, so the order of the calls at the top
 * matters.
 */
import { expect, it } from 'vitest';
import { naturalArrangement, naturalContent } from './natural-content';
import { fitsSimpleControls, withSimpleChange } from './simple-controls';
import type { SlotArrangement, SongSlideContent } from './song-slot';

const song = {
  sections: [
    { id: 'start', type: 'start' },
    { id: 'verse', type: 'verse' },
    { id: 'chorus', type: 'chorus' },
    { id: 'end', type: 'end' },
  ],
};

/**
 * `natural` must be the first to mint, as a test below expects its ids to end in 1, 2 and 3; the
 * later `content` continues from 4.
 */
let minted = 0;
const mintId = () => `0f8fad5b-d9cb-469f-a165-${String(++minted).padStart(12, '0')}`;
const natural = naturalArrangement(song, mintId);
const level = (value: number, changes = {}) => ({ level: value, muted: false, soloed: false, ...changes });

// The ids are minted in lower case and expected in upper case, the form in which `read` returns
// them too.
it('takes every section but the count-in into the order as recorded, with an id of its own', () => {
  expect(natural.items.map(({ sectionId }) => sectionId)).toEqual(['verse', 'chorus', 'end']);
  expect(natural.items.map(({ id }) => id)).toEqual([
    '0F8FAD5B-D9CB-469F-A165-000000000001',
    '0F8FAD5B-D9CB-469F-A165-000000000002',
    '0F8FAD5B-D9CB-469F-A165-000000000003',
  ]);
});

// Only the level of the vocals may differ. Muting or soloing them fails just as it does for other
// groups, and a stem fails at 0.99 already.
it.each<[string, Partial<SlotArrangement>, boolean]>([
  ['the song as recorded', {}, true],
  ['a Full mixer switched off', { fullMixer: false }, true],
  ['a Full mixer switched on', { fullMixer: true }, false],
  ['quieter vocals', { groups: { vocals: level(0.4) } }, true],
  ['muted vocals', { groups: { vocals: level(1, { muted: true }) } }, false],
  ['soloed vocals', { groups: { vocals: level(1, { soloed: true }) } }, false],
  ['muted drums', { groups: { drums: level(1, { muted: true }) } }, false],
  ['a stem a little quieter', { stems: { 'bass.m4a': level(0.99) } }, false],
  ['a pad after a section', { items: natural.items.map((item) => ({ ...item, padAfter: true })) }, false],
  ['a section left out', { items: natural.items.slice(1) }, false],
  ['a section more', { items: [...natural.items, ...natural.items.slice(2)] }, false],
  ['another order', { items: natural.items.toReversed() }, false],
])('tells whether the simple controls can show %s', (_, changes, fits) =>
  expect(fitsSimpleControls({ ...natural, ...changes }, song)).toBe(fits),
);

const content: SongSlideContent = {
  ...naturalContent(song, mintId),
  songId: 'song-1',
  fileId: null,
  sourceId: 'saved-1',
  sourceRevision: 2,
  sourceName: null,
  basedOn: null,
};
const withMaster = (master: number) => ({ ...content, arrangement: { ...content.arrangement, master } });

// The ceiling is the larger of 1 and the present master: 0.5 by 3 would be 1.5 and stops at 1,
// while 1.4 by 2 stays at 1.4. A negative scale ends at 0.
it.each([
  [0.5, 3, 1],
  [1.4, 0.5, 0.7],
  [1.4, 2, 1.4],
  [0.8, 0, 0],
  [0.8, -1, 0],
])('scales the master %d by %d to %d', (master, masterScale, expected) =>
  expect(withSimpleChange(withMaster(master), { masterScale }).arrangement.master).toBeCloseTo(expected, 12),
);

// A master of 0 is a real value, so it wins over the scale instead of counting as missing.
it('moves only what a change names', () => {
  expect(withSimpleChange(content, {})).toEqual(content);
  expect(withSimpleChange(content, { master: 0, masterScale: 0.5, keyOffset: 0, tempoPercent: -3 })).toEqual({
    ...withMaster(0),
    tempoPercent: -3,
  });
});

// The groups are compared as entries because their order shows up in the stored text, which is how
// two contents are told apart.
it('moves the vocal level in its place, or adds the group last', () => {
  const groupsAfter = (groups: SlotArrangement['groups']) =>
    Object.entries(
      withSimpleChange({ ...content, arrangement: { ...natural, groups } }, { vocalLevel: 0.6 }).arrangement.groups,
    );
  // A group that was missing starts from the recorded channel, so it is neither muted nor soloed.
  expect(groupsAfter({ drums: level(1) })).toEqual([
    ['drums', level(1)],
    ['vocals', level(0.6)],
  ]);
  // Only the level is replaced; the mute stays.
  expect(groupsAfter({ vocals: level(1, { muted: true }), drums: level(1) })).toEqual([
    ['vocals', level(0.6, { muted: true })],
    ['drums', level(1)],
  ]);
});
