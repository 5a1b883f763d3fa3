/*
 * Checks the mixer's view of a song against two fixtures, a full band with groups and stems and a
 * piano version whose Simple mix is altered per case. The cases cover which groups get faders,
 * which starting mixes a mix counts as, and which moved controls are listed as changes. Mixes are
 * written sparsely, so a channel left out stands as recorded.
 */
import { expect, it } from 'vitest';
import { wordsOf } from '../../../words/wording';
import { fullBandSong } from '../../package/fixtures/full-band';
import { pianoVersion } from '../../package/fixtures/piano-version';
import type { ArrangementMix } from '../channels';
import { mixChanges } from './mix-changes';
import { fullMixerGroups, simpleMixerGroup } from './mixer-groups';
import { MIX_PRESETS, matchesPreset, presetMix } from './starting-mixes';

it('lists each group with its stems, the vocals first and the cues never', () => {
  const listed = fullMixerGroups(fullBandSong).map(({ name, stems }) => [name, ...stems.map(({ label }) => label)]);
  expect(listed).toEqual([
    ['Vocals', 'Lead vocal', 'Choir'],
    ['Acoustic Guitar', 'Acoustic guitar'],
    ['Piano', 'Piano'],
    ['Drums', 'Drum kit', 'Percussion'],
    ['Bass', 'Bass'],
    ['Strings', 'Strings'],
  ]);
});

it('has a fader for the vocals of a Simple mix that are sung', () => {
  const { audio } = pianoVersion;
  // Only the role of the one sum differs between the two songs, so the role alone decides whether
  // there is a group or undefined.
  const withVocals = { audio: { ...audio, coreTier: [{ file: 'sum', role: 'vocals' as const }] } };
  const without = { audio: { ...audio, coreTier: [{ file: 'sum', role: 'pitched' as const }] } };
  const found = [fullBandSong, withVocals, without].map((song) => simpleMixerGroup(song)?.name);
  expect(found).toEqual(['Vocals', 'Vocals', undefined]);
});

// The master of 0.4 doesn't matter, since matchesPreset builds the preset with the mix's own
// master. A level of 0.9995 still counts as recorded, but one stem at 0.5 is enough to light
// nothing.
it.each<[what: string, mix: ArrangementMix, lit: string[]]>([
  ['as recorded', {}, ['Full']],
  ['a fader put back by hand', { groups: { bass: { level: 0.9995 } }, master: 0.4 }, ['Full']],
  ['no vocals', { groups: { vocals: { muted: true } } }, ['Instrumental']],
  ['no vocals, and one stem quieter', { groups: { vocals: { muted: true } }, stems: { kit: { level: 0.5 } } }, []],
])('%s lights the starting mix that it is', (_what, mix, lit) => {
  const matching = MIX_PRESETS.filter((preset) => matchesPreset(preset, mix, fullBandSong));
  expect(matching.map(({ title }) => title)).toEqual(lit);
});

it('mutes only groups that the song has', () => {
  // Soft names five groups, yet only drums and bass come back, because presetMix filters the
  // song's own groups by the preset's ids.
  const soft = MIX_PRESETS.map((preset) => Object.keys(presetMix(preset, fullBandSong, 0.8).groups));
  expect(soft).toEqual([[], ['vocals'], ['drums', 'bass']]);
});

it('lists what was moved, and nothing of what the song hasn’t', () => {
  const mix: ArrangementMix = {
    groups: { drums: { muted: true, soloed: true, level: 0.5 }, bass: { level: 0.998 }, brass: { muted: true } },
    stems: { kit: { level: 0.2 } },
    master: 1.2,
  };
  const told = (song: Parameters<typeof mixChanges>[0], moved: ArrangementMix) =>
    mixChanges(song, moved).map(({ name, change }) => `${wordsOf(name)} ${change}`);
  // Brass is dropped because the song has no such group, and the drums' level of 0.5 goes untold
  // beside their mute. Bass at 0.998 is listed though it rounds to 100, while 0.9995 below is not.
  expect(told(fullBandSong, mix)).toEqual(['Drums soloed', 'Drums muted', 'Bass 100', 'Drum kit 20', 'Master 120']);
  expect(told(fullBandSong, { groups: { bass: { level: 0.9995 } } })).toEqual([]);
  const { audio } = pianoVersion;
  const sung = { audio: { ...audio, coreTier: [{ file: 'sum', role: 'vocals' as const }] } };
  // With a vocals sum and no stems of its own, the solo goes unlisted and only the level is told.
  expect(told(sung, { groups: { vocals: { soloed: true, level: 0.6 } } })).toEqual(['Vocals 60']);
});
