/*
 * Pins down how free text is read as a musical key and how a key is named after a move. The first
 * group covers root, pitch class, mode and relative major, including texts that must give null in
 * all of these functions. The second covers `transposeKey`: the conventional name of each landing,
 * odd offsets, and the spelling of a key that stays.
 */
import { describe, expect, it } from 'vitest';
import { isValidKey, KEYS, keyMode, keyToPitchClass, relativeMajorPitchClass, transposeKey } from './music-key';

/**
 * The root must be the very first character, so even the leading space in " C" makes the text
 * unreadable; callers have to trim beforehand.
 */
const unreadable = [' C', 'H', 'minor', '#', '7', '', undefined, null, 5, { key: 'C' }];

describe('reading a key', () => {
  it.each<[string, number]>([
    ['C', 0],
    ['c', 0],
    ['B#', 0],
    ['C#', 1],
    ['Db/F', 1],
    ['eb minor', 3],
    ['Fb', 4],
    ['E#', 5],
    ['F#maj7', 6],
    ['Gb', 6],
    ['Abm', 8],
    ['Am', 9],
    ['bb', 10],
    ['Cb', 11],
  ])('%s is on pitch class %i', (key, pitchClass) => {
    expect(keyToPitchClass(key)).toBe(pitchClass);
    expect(isValidKey(key)).toBe(true);
  });

  it('finds no key where no root leads the text', () => {
    for (const key of unreadable) {
      expect([keyToPitchClass(key), keyMode(key), relativeMajorPitchClass(key), transposeKey(key, 1)]).toEqual([
        null,
        null,
        null,
        null,
      ]);
      expect(isValidKey(key)).toBe(false);
    }
  });

  // The letter matches in any case, and so does the sign, so EB is taken as a root of two
  // characters, which the pitch table doesn't list.
  it('takes a capital B after the letter for no flat sign', () => {
    expect(keyToPitchClass('EB')).toBeNull();
    expect(isValidKey('EB')).toBe(false);
  });

  it('lists the spellings by rising pitch', () => {
    expect(KEYS.join(' ')).toBe('C B# C# Db D D# Eb E Fb F E# F# Gb G G# Ab A A# Bb B Cb');
  });

  // The quality is what follows the root, without leading white space, a no-break space included.
  // "Ammaj7" leaves "mmaj7", which begins with a small m and not with "maj", so it is minor.
  // Filtering for the misread keys makes a failure list them by name.
  it('tells minor from major', () => {
    const minor = ['Am', 'Amin', 'AMIN', 'A minor', 'A Minor', 'A\u00a0minor', 'am', 'Am7', 'Ammaj7', 'Ebm', 'Bbm'];
    const major = ['AM', 'Amaj', 'A major', 'Amaj7', 'A dominant', 'A', 'Db', 'BbM', 'F#M', 'Abmaj', 'Db/F'];
    expect(minor.filter((key) => keyMode(key) !== 'minor')).toEqual([]);
    expect(major.filter((key) => keyMode(key) !== 'major')).toEqual([]);
  });

  // A minor key shares its notes with the major key three semitones up, wrapped at 12: Bbm is 10 +
  // 3 = 13, so 1.
  it.each([
    ['Am', 0],
    ['Dm', 5],
    ['F#m', 9],
    ['Bbm', 1],
    ['Ebm', 6],
    ['A minor', 0],
    ['A', 9],
    ['AM', 9],
  ])('%s shares its notes with the major key on %i', (key, pitchClass) => {
    expect(relativeMajorPitchClass(key)).toBe(pitchClass);
  });
});

describe('moving a key', () => {
  // The landing of C and of Cm for each number of semitones, whichever way the song goes there.
  const majorLandings = ['C', 'Db', 'D', 'Eb', 'E', 'F', 'Gb', 'G', 'Ab', 'A', 'Bb', 'B'];
  const minorLandings = ['Cm', 'C#m', 'Dm', 'Ebm', 'Em', 'Fm', 'F#m', 'Gm', 'G#m', 'Am', 'Bbm', 'Bm'];

  it('names the landing conventionally, up or down', () => {
    // Going up by n and down by 12 - n must reach the same name, so the direction never affects
    // the spelling.
    for (let semitones = 1; semitones < 12; semitones += 1) {
      expect([transposeKey('C', semitones), transposeKey('C', semitones - 12)]).toEqual([
        majorLandings[semitones],
        majorLandings[semitones],
      ]);
      expect([transposeKey('C minor', semitones), transposeKey('Cm7', semitones - 12)]).toEqual([
        minorLandings[semitones],
        minorLandings[semitones],
      ]);
    }
  });

  // Offsets are cut towards zero: 1.9 moves by 1, and -0.9 doesn't move, so F# keeps its spelling.
  // A full octave does count as a move, which turns F# into the conventional Gb. NaN counts as 0,
  // but infinity leaves no valid table index and gives null.
  it.each<[string, number | undefined, string | null]>([
    ['D', -1, 'Db'],
    ['G', -1, 'Gb'],
    ['Em', -1, 'Ebm'],
    ['Amaj', 2, 'B'],
    ['C', -13, 'B'],
    ['C', 12, 'C'],
    ['F#', 12, 'Gb'],
    ['C', 1.9, 'Db'],
    ['F#', -0.9, 'F#'],
    ['Bb', undefined, 'Bb'],
    ['Bb', Number.NaN, 'Bb'],
    ['Am', Number.POSITIVE_INFINITY, null],
  ])('%s moved by %s is %s', (key, offset, landing) => {
    expect(transposeKey(key, offset)).toBe(landing);
  });

  it('keeps the spelling of a key that stays', () => {
    const written = { Cb: 'Cb', 'D#m': 'D#m', ebmaj7: 'Eb', 'F# minor': 'F#m', Amin: 'Am', 'A major': 'A', 'f#': 'F#' };
    for (const [key, spelling] of Object.entries(written)) expect(transposeKey(key, 0)).toBe(spelling);
  });
});
