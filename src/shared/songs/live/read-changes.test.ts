/*
 * Checks that the readers keep the fields they know, drop the others and answer null as soon as
 * one part is unreadable. The group and stem readers run through one table of bad input, while the
 * whole mix, the master, the switch and the lyric choice have cases of their own.
 */
import { expect, it } from 'vitest';
import {
  readLyricDisplayChoice,
  readSongLiveFullMixer,
  readSongLiveGroup,
  readSongLiveMaster,
  readSongLiveMix,
  readSongLiveStem,
} from './read-changes';

it('reads the parts of a channel that are sent', () => {
  expect(readSongLiveGroup({ groupId: 'vocals', level: 0, later: 1 })).toEqual({
    groupId: 'vocals',
    change: { level: 0 },
  });
  const change = { level: 1, muted: true, soloed: false };
  expect(readSongLiveStem({ file: 'kit', ...change })).toEqual({ file: 'kit', change });
});

// A null part isn't the same as one left out: `muted: null` refuses the change although its level
// of 0.5 is fine. A name without any part is refused too.
it.each([
  null,
  'vocals',
  { level: 0.5 },
  { id: '', level: 0.5 },
  { id: 'vocals' },
  { id: 'vocals', level: 1.2 },
  { id: 'vocals', level: -0.1 },
  { id: 'vocals', level: Number.NaN },
  { id: 'vocals', level: 0.5, muted: null },
  { id: 'vocals', level: 0.5, soloed: 1 },
])('refuses the channel change %j', (sent) => {
  // The table names the channel `id`; this copies it to the key that the reader under test looks
  // for, so that one row serves both readers. Null and the plain string pass through unchanged.
  const named = (key: string) => (typeof sent === 'object' && sent ? { ...sent, [key]: sent.id } : sent);
  expect(readSongLiveGroup(named('groupId'))).toBeNull();
  expect(readSongLiveStem(named('file'))).toBeNull();
});

const channel = { level: 1, muted: true, soloed: false };
const mix = { groups: { drums: channel }, stems: {}, master: 1 };

it('reads a whole mix, over a master of the slide above 1 too', () => {
  expect(readSongLiveMix({ ...mix, later: 1 })).toEqual(mix);
  // Only the master of a whole mix may exceed 1. The same 1.2 is refused as a channel's level
  // below, and `readSongLiveMaster` refuses 1.1.
  expect([0, 1.2].map((master) => readSongLiveMix({ ...mix, master })?.master)).toEqual([0, 1.2]);
});

it.each([
  null,
  { ...mix, groups: undefined },
  { ...mix, groups: { drums: { level: 1 } } },
  { ...mix, groups: { drums: { ...channel, level: 1.2 } } },
  { ...mix, stems: { kit: null } },
  { ...mix, master: '1' },
  { ...mix, master: -1 },
  { ...mix, master: Number.POSITIVE_INFINITY },
])('refuses the mix %j', (sent) => expect(readSongLiveMix(sent)).toBeNull());

it('reads a master and a switch', () => {
  expect([0, 0.5, 1, 1.1, -0.1, '0.5', null].map(readSongLiveMaster)).toEqual([0, 0.5, 1, null, null, null, null]);
  expect([true, false, 1, null].map(readSongLiveFullMixer)).toEqual([true, false, null, null]);
});

const choice = { linesPerPage: 2, chords: null, musiciansView: 'pageTurn' };

it.each([
  [{ ...choice, later: 1 }, choice],
  [{ ...choice, linesPerPage: 3 }, null],
  [{ ...choice, chords: 'above' }, null],
  [{ ...choice, musiciansView: undefined }, null],
  [null, null],
])('reads the lyric choice %j as %j', (sent, read) => expect(readLyricDisplayChoice(sent)).toEqual(read));
