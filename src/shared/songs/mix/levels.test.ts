/*
 * Tests how loud each file of a song plays under a given arrangement, in either mix. The table of
 * stem cases goes through a helper that keeps the levels other than 1, so each row states a
 * complete difference from the recording. The solo predicates are then tested by themselves, and
 * the Simple mix last, where the vocals alone can move. One fixture song has both mixes, while the
 * piano version has sums but no stems, which takes the vocals down another path.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from '../package/fixtures/full-band';
import { pianoVersion } from '../package/fixtures/piano-version';
import type { ArrangementMix } from './channels';
import { fileLevels, simpleMixMakeUpGain, sumLevel } from './levels';
import { anyStemSoloed, groupSilenced, stemSilenced } from './solos';

const soloed = { soloed: true };
const muted = { muted: true };

/** The stems that don't sound as recorded. */
function moved(mix: ArrangementMix): Record<string, number> {
  // Because exactly 1 is dropped, a stem that moved unexpectedly turns up as an extra key and
  // fails its row.
  return Object.fromEntries([...fileLevels(mix, fullBandSong, 'full')].filter(([, level]) => level !== 1));
}

const silentBut = (...files: string[]) => {
  // The names come from an empty mix, so stems that carry only cues are absent here too. With no
  // arguments every played stem is expected at 0.
  const played = [...fileLevels({}, fullBandSong, 'full').keys()];
  return Object.fromEntries(played.filter((file) => !files.includes(file)).map((file) => [file, 0]));
};

// Faders multiply: kit plays at 0.5 × 0.5 = 0.25, while percussion has only its group's 0.5. A
// mute beats a solo, so soloing kit inside its muted group leaves nothing sounding.
it.each<[what: string, ArrangementMix, levels: Record<string, number>]>([
  ['an arrangement without a mix', {}, {}],
  [
    'a fader of a group and one of its stem',
    { groups: { drums: { level: 0.5 } }, stems: { kit: { level: 0.5 } } },
    { kit: 0.25, percussion: 0.5 },
  ],
  ['a muted group', { groups: { drums: muted }, stems: { kit: soloed } }, silentBut()],
  ['a muted stem', { stems: { kit: muted } }, { kit: 0 }],
  ['a soloed group', { groups: { drums: soloed } }, silentBut('kit', 'percussion')],
  ['a soloed stem', { stems: { choir: soloed } }, silentBut('choir')],
  ['a soloed stem in its soloed group', { groups: { vocals: soloed }, stems: { choir: soloed } }, silentBut('choir')],
  ['a group both soloed and muted', { groups: { bass: { ...soloed, ...muted } } }, silentBut()],
  ['solos of what the song never plays', { groups: { cues: soloed }, stems: { click: soloed, gone: soloed } }, {}],
])('plays the stems of %s', (_, mix, levels) => expect(moved(mix)).toEqual(levels));

// Soloing one stem keeps its group open but silences the stem's neighbours: vocals stays on,
// lead-vocal does not.
it('tells what the solos silence', () => {
  const mix = { stems: { choir: soloed } };
  expect(anyStemSoloed(mix, 'vocals', fullBandSong)).toBe(true);
  expect(anyStemSoloed(mix, 'drums', fullBandSong)).toBe(false);
  expect(groupSilenced(mix, 'vocals', fullBandSong)).toBe(false);
  expect(groupSilenced(mix, 'drums', fullBandSong)).toBe(true);
  expect(stemSilenced(mix, { file: 'choir', group: 'vocals' }, fullBandSong)).toBe(false);
  expect(stemSilenced(mix, { file: 'lead-vocal', group: 'vocals' }, fullBandSong)).toBe(true);
  expect(stemSilenced(mix, { file: 'kit', group: 'drums' }, fullBandSong)).toBe(true);
});

describe('the Simple mix', () => {
  // The bass solo silences lead-vocal, the first singer, so the vocal sum falls to 0 despite its
  // fader at 0.6. With the Full mixer off the stems aren't consulted and 0.6 returns. The choir's
  // mute never counts, as it isn't the first singer.
  const fullMix: ArrangementMix = {
    groups: { vocals: { level: 0.6 }, bass: soloed, drums: muted },
    stems: { choir: muted },
  };

  it.each<[what: string, ArrangementMix, song: typeof fullBandSong, vocals: number]>([
    ['as recorded', {}, fullBandSong, 1],
    ["at the first singer's level", { stems: { 'lead-vocal': { level: 0.5 }, choir: muted } }, fullBandSong, 0.5],
    ['silent under a solo elsewhere', fullMix, fullBandSong, 0],
    ['at their own fader with the Full mixer off', { ...fullMix, fullMixer: false }, fullBandSong, 0.6],
    ['at their own fader in a version', { groups: { vocals: { level: 0.4 }, bass: soloed } }, pianoVersion, 0.4],
    ['muted in a version', { groups: { vocals: muted } }, pianoVersion, 0],
  ])('plays the vocals %s', (_, mix, song, vocals) => expect(sumLevel(mix, 'vocals', song)).toBe(vocals));

  // The map is spread into an array so that the order of the files is compared as well.
  it('plays the other sums as recorded', () =>
    expect([...fileLevels({ groups: { vocals: { level: 0.3 }, drums: muted } }, fullBandSong, 'simple')]).toEqual([
      ['sum-vocals', 0.3],
      ['sum-drums', 1],
      ['sum-pitched', 1],
    ]));

  // 1.25 is the inverse of a sum gain of 0.8.
  it('is made up for the gain of its sums', () => expect(simpleMixMakeUpGain(fullBandSong)).toBe(1.25));
});
