/*
 * Tests which mix a play starts on and how the Full mixer switch reads. The tests follow the
 * decision as it is built up: first what the levels need, then what the song, the switch and the
 * download setting choose, then what can be opened from the files that are here. The switch's
 * readings rest on that same choice, so they are tested over similar arrangements. The last test
 * covers the files that each mix loads.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from '../package/fixtures/full-band';
import { pianoVersion } from '../package/fixtures/piano-version';
import type { ArrangementMix } from './channels';
import {
  fullMixAsked,
  fullMixerReading,
  fullMixerReadsOn,
  offersFullMixer,
  ownFullMixerReads,
  playsSimpleBecause,
} from './full-mixer';
import { choice, lacksAskedFullMix, needed, toPlay } from './mix-choice';
import { type MixedSong, stemsFor } from './mix-files';

const { audio } = fullBandSong;
/**
 * Without sums the Full mix is the only one, the reverse of the piano version, which has sums and
 * no stems.
 */
const stemsOnly: MixedSong = { audio: { ...audio, coreTier: [] } };
const mutedBass = { groups: { bass: { muted: true } } };
/**
 * Only the number of arguments matters, not their values: vocals(1, 2, 3) makes three vocal stems
 * whose files are '0', '1' and '2'.
 */
const vocals = (...levels: number[]): MixedSong => ({
  audio: {
    ...audio,
    fullStems: levels.map((_, index) => ({
      file: `${index}`,
      label: '',
      group: 'vocals',
      pitched: true,
      cueOnly: false,
    })),
  },
});
/**
 * The keys are the same indexes that name the files above, so the first level goes to stem '0'.
 */
const levelled = (...levels: number[]): ArrangementMix => ({
  stems: Object.fromEntries(levels.map((level, index) => [index, { level }])),
});

it.each<[what: string, ArrangementMix, MixedSong, mix: string]>([
  ['a song as recorded', {}, fullBandSong, 'simple'],
  ['quieter vocals', { groups: { vocals: { level: 0.3 } } }, fullBandSong, 'simple'],
  ['muted vocals', { groups: { vocals: { muted: true } } }, fullBandSong, 'simple'],
  ['one singer apart', { stems: { choir: { level: 0.5 } } }, fullBandSong, 'full'],
  ['every singer alike', levelled(0.5, 0.5009, 0.4992), vocals(1, 2, 3), 'simple'],
  ['a hair off the recording', { groups: { bass: { level: 0.9995 } } }, fullBandSong, 'simple'],
  ['an instrument moved', { groups: { bass: { level: 0.998 } } }, fullBandSong, 'full'],
  ['soloed vocals', { groups: { vocals: { soloed: true } } }, fullBandSong, 'full'],
  ['what the song never plays', { stems: { click: { soloed: true }, gone: { muted: true } } }, fullBandSong, 'simple'],
  ['a version', mutedBass, pianoVersion, 'simple'],
  ['a song without sums', {}, stemsOnly, 'full'],
])('%s needs its mix', (_, mix, song, expected) => expect(needed(mix, song)).toBe(expected));

describe('a play', () => {
  // The rows follow the order of precedence: a song with one mix is settled before its switch is
  // read, the switch comes before the levels, and the setting is last. Only a choice left to the
  // setting is not required, and a null setting then gives the Simple mix.
  it.each<
    [what: string, ArrangementMix, MixedSong, downloads: 'light' | 'full' | null, mix: string, required: boolean]
  >([
    ['follows the setting', {}, fullBandSong, 'full', 'full', false],
    ['follows the setting', {}, fullBandSong, 'light', 'simple', false],
    ['follows no setting', {}, fullBandSong, null, 'simple', false],
    ['follows its levels', mutedBass, fullBandSong, 'light', 'full', true],
    ['follows the switch over its levels', { ...mutedBass, fullMixer: false }, fullBandSong, 'full', 'simple', true],
    ['follows the switch', { fullMixer: true }, fullBandSong, null, 'full', true],
    ['of a version has one mix', { fullMixer: true }, pianoVersion, 'full', 'simple', true],
    ['of a song without sums has one mix', { fullMixer: false }, stemsOnly, null, 'full', true],
  ])('%s', (_, mix, song, downloads, expected, required) =>
    expect(choice(mix, song, downloads)).toEqual({ mix: expected, required }),
  );

  // The last two columns are what opens when the Simple mix and when the Full mix was chosen.
  it.each<[hasSimple: boolean, hasFull: boolean, simple: string | null, full: string | null]>([
    [true, true, 'simple', 'full'],
    [true, false, 'simple', 'simple'],
    [false, true, 'full', 'full'],
    [false, false, null, null],
  ])('with the Simple mix here %j and the Full mix %j', (hasSimple, hasFull, simple, full) => {
    const here = { hasSimple, hasFull };
    expect(toPlay({ mix: 'simple', required: true }, here)).toBe(simple);
    expect(toPlay({ mix: 'full', required: true }, here)).toBe(full);
    // Of the four rows only the second lacks it: with neither mix here, nothing stands in for the
    // Full mix.
    expect(lacksAskedFullMix({ mix: 'full', required: true }, here)).toBe(hasSimple && !hasFull);
    // A Full mix chosen by the setting alone is never reported as lacking, even where the Simple
    // mix stands in.
    expect(lacksAskedFullMix({ mix: 'full', required: false }, here)).toBe(false);
  });
});

describe('the Full mixer switch', () => {
  it('is offered where there are two mixes', () =>
    expect([fullBandSong, pianoVersion, stemsOnly].map(offersFullMixer)).toEqual([true, false, false]));

  // The three results part ways here. The setting can turn the switch on without the arrangement
  // asking for anything, since asking is judged with a null setting. A switch turned on by hand
  // does ask, yet reads off without the Full mix unless the levels need it too.
  it.each<
    [what: string, ArrangementMix, downloads: 'full' | null, on: boolean, onWithoutFullMix: boolean, asked: boolean]
  >([
    ['never turned', {}, null, false, false, false],
    ['never turned, where the setting is Full', {}, 'full', true, false, false],
    ['never turned, over levels that need it', mutedBass, null, true, true, true],
    ['turned on', { fullMixer: true }, null, true, false, true],
    ['turned on, over levels that need it', { ...mutedBass, fullMixer: true }, null, true, true, true],
    ['turned off, over levels that need it', { ...mutedBass, fullMixer: false }, 'full', false, false, false],
  ])('%s', (_, mix, downloads, on, onWithoutFullMix, asked) => {
    expect(fullMixerReading(mix, fullBandSong, downloads)).toEqual({ on, onWithoutFullMix });
    expect(fullMixerReadsOn(mix, fullBandSong, downloads, true)).toBe(on);
    expect(fullMixerReadsOn(mix, fullBandSong, downloads, false)).toBe(onWithoutFullMix);
    expect(fullMixAsked(mix, fullBandSong)).toBe(asked);
    expect(playsSimpleBecause(mix, fullBandSong, false)).toBe(asked ? 'fullMixNotHere' : null);
    expect(playsSimpleBecause(mix, fullBandSong, true)).toBeNull();
  });

  it("reads as the slide's own, of a song that is here", () => {
    const on = {
      content: { arrangement: {} },
      download: { song: fullBandSong },
      plays: { songDownloads: 'full' },
    } as const;
    const off = { ...on, content: { arrangement: { fullMixer: false } } };
    // A missing arrangement or download gives null, which has to stay distinct from the false of a
    // switch that is off.
    const songs = [on, off, { ...on, content: null }, { ...on, download: null }];
    expect(songs.map(ownFullMixerReads)).toEqual([true, false, null, null]);
  });

  // Each song gets there differently: the piano version's choice is the Simple mix whatever the
  // switch says, while the song without sums does choose the Full mix and is ruled out for having
  // no Simple mix.
  it('asks for nothing on a song with one mix', () =>
    expect([pianoVersion, stemsOnly].map((song) => fullMixAsked({ fullMixer: true }, song))).toEqual([false, false]));
});

it('loads the sums, or the stems without the cues', () => {
  // A sum takes its role as its group, and is pitched unless that role is drums.
  expect(stemsFor(fullBandSong, 'simple')).toEqual([
    { file: 'sum-vocals', group: 'vocals', pitched: true },
    { file: 'sum-drums', group: 'drums', pitched: false },
    { file: 'sum-pitched', group: 'pitched', pitched: true },
  ]);
  const files = stemsFor(fullBandSong, 'full').map(({ file }) => file);
  expect(files).toEqual(['kit', 'percussion', 'bass', 'strings', 'lead-vocal', 'choir', 'piano', 'acoustic']);
  expect(stemsFor(pianoVersion, 'full')).toEqual([]);
});
