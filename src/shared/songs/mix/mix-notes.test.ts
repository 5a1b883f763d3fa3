/*
 * Tests the log's wording for a change of mix, first note by note in the order they are made, then
 * in the order they are written.
 */
import { expect, it } from 'vitest';
import type { ArrangementMix } from './channels';
import { mixNotes, notesInOrder } from './mix-notes';

it.each<[before: ArrangementMix, after: ArrangementMix, notes: string[]]>([
  [{ groups: { drums: { level: 0.5 } } }, { groups: { drums: { level: 0.5, muted: false } }, master: 1 }, []],
  [{}, { groups: { drums: { level: 1, muted: false, soloed: false } } }, []],
  [{}, { groups: { drums: { level: 0.5, muted: true } } }, ['group drums 50% muted']],
  [{ groups: { drums: { level: 0.5 } } }, {}, ['group drums 100%']],
  [{ groups: { drums: { level: 0.5 } } }, { groups: { drums: { level: 0.5000001 } } }, ['group drums 50%']],
  [{}, { stems: { kit: { soloed: true, muted: true } }, master: 0.8 }, ['stem kit 100% muted soloed', 'master 80%']],
  [{}, { master: 0.145 }, ['master 15%']],
  [{}, { master: 0.125 }, ['master 13%']],
  [{}, { master: 0.0049 }, ['master 0%']],
])('from %j to %j notes %j', (before, after, notes) => {
  const noted = mixNotes(before, after);
  expect([...noted.values()]).toEqual(notes);
  for (const [name, note] of noted) expect(note.startsWith(`${name} `)).toBe(true);
});

it('logs the groups by name, then the master, then the stems', () => {
  const muted = { muted: true };
  // The channels are given out of order on purpose; sorting by name puts group before master
  // before stem.
  const after = { stems: { kit: muted, Bass: muted }, groups: { drums: muted, bass: muted }, master: 0.8 };
  expect(notesInOrder(mixNotes({}, after))).toEqual([
    'group bass 100% muted',
    'group drums 100% muted',
    'master 80%',
    'stem Bass 100% muted',
    'stem kit 100% muted',
  ]);
});
