/*
 * Checks which files a song's manifest assigns to the Standard and Full packs, and how delivered
 * entry names are held against that. The full-band song is the base, a copy of it adds click
 * sounds of its own, and the piano version stands for a song without stems. Expected errors are
 * compared as a list, so their order is checked too.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from './fixtures/full-band';
import { pianoVersion } from './fixtures/piano-version';
import type { SongPackage } from './manifest';
import { checkPackMembership, packMembership } from './pack-membership';

const { click } = fullBandSong.cues;
const withClickSounds: SongPackage = {
  ...fullBandSong,
  cues: { ...fullBandSong.cues, click: { ...click, samples: { low: 'tick', high: 'tock' } } },
};
const standard = ['song.json', 'sum-vocals.m4a', 'sum-drums.m4a', 'sum-pitched.m4a'];
/**
 * Built from the membership itself, so the delivered Full pack agrees with the fixture however its
 * stems change.
 */
const full = packMembership(fullBandSong).full.map((id) => `${id}.m4a`);

it('tells the members of each pack and the field that names them', () => {
  const membership = packMembership(withClickSounds);
  expect(membership.standard).toEqual(['song.json', 'sum-vocals', 'sum-drums', 'sum-pitched', 'tick', 'tock']);
  // The stems are taken straight from the manifest's list, whether or not they carry cues only.
  expect(membership.full).toHaveLength(9);
  expect([membership.fieldOf.get('tock'), membership.fieldOf.get('kit')]).toEqual([
    'cues.click.samples.high',
    'audio.fullStems[0].file',
  ]);
  expect(packMembership(pianoVersion).full).toEqual([]);
});

describe('delivered packs', () => {
  // A null Full pack means that it wasn't asked for, so no stem is reported missing.
  it.each<[what: string, standard: string[], full: string[] | null]>([
    ['a Standard pack alone', standard, null],
    ['names without extensions', ['song', 'sum-vocals', 'sum-drums', 'sum-pitched'], null],
    ['both packs', standard, full],
  ])('pass as %s', (_what, standardNames, fullNames) => {
    expect(checkPackMembership(fullBandSong, { standard: standardNames, full: fullNames })).toEqual({
      ok: true,
      errors: [],
    });
  });

  // Only the last extension is stripped: "sum-vocals.m4a.enc" becomes "sum-vocals.m4a", which is
  // both a missing member and a stray. A folder stays part of the name, so "stems/kit" isn't
  // "kit". The two notes files shrink to one name in a set and give one error.
  it.each<[what: string, song: SongPackage, standard: string[], full: string[] | null, errors: string[]]>([
    [
      'a second extension',
      fullBandSong,
      ['song.json', 'sum-vocals.m4a.enc', 'sum-drums', 'sum-pitched'],
      null,
      [
        'audio.coreTier[0].file: "sum-vocals" missing from the Standard pack',
        'pack.standard: stray entry "sum-vocals.m4a"',
      ],
    ],
    [
      'a stem in the Standard pack',
      fullBandSong,
      [...standard, 'kit.m4a'],
      null,
      ['audio.fullStems[0].file: "kit" duplicated into the Standard pack'],
    ],
    [
      'a sum in both packs',
      fullBandSong,
      standard,
      [...full, 'sum-drums.m4a'],
      ['audio.coreTier[1].file: "sum-drums" present in both packs'],
    ],
    [
      'a stem in a folder',
      fullBandSong,
      standard,
      ['stems/kit.m4a', ...full.slice(1)],
      ['audio.fullStems[0].file: "kit" missing from the Full pack', 'pack.full: stray entry "stems/kit"'],
    ],
    [
      'strays of one name',
      fullBandSong,
      [...standard, 'notes.txt', 'notes.md'],
      null,
      ['pack.standard: stray entry "notes"'],
    ],
    [
      'a Full pack for a version',
      pianoVersion,
      ['song.json', 'sum-vocals', 'sum-piano'],
      ['kit.m4a'],
      ['pack.full: stray entry "kit"'],
    ],
    [
      'missing click sounds',
      withClickSounds,
      standard,
      null,
      [
        'cues.click.samples.low: "tick" missing from the Standard pack',
        'cues.click.samples.high: "tock" missing from the Standard pack',
      ],
    ],
  ])('are refused for %s', (_what, song, standardNames, fullNames, errors) => {
    const check = checkPackMembership(song, { standard: standardNames, full: fullNames });
    expect(check.ok).toBe(false);
    // Faults of Standard members come first, then those of stems, then the strays of each pack.
    expect(check.errors.map(({ field, message }) => `${field}: ${message}`)).toEqual(errors);
  });

  it('miss every stem of a Full pack without entries', () => {
    // An empty list, unlike null, is a pack that was delivered, so each of the 9 stems is missing
    // from it.
    expect(checkPackMembership(fullBandSong, { standard, full: [] }).errors).toHaveLength(9);
  });
});
