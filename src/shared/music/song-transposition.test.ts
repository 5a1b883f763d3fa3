/*
 * Checks that a key change reaches the song's key and its chords and leaves the rest alone. The
 * capo table compares the shape key with the respelt song, since both come from two moves in a
 * row. The last test compares identity, not just content.
 */
import { describe, expect, it } from 'vitest';
import { sixEightSong } from '../songs/package/fixtures/six-eight';
import { capoShapeKey, transposed, transposedWithCapo } from './song-transposition';

const songOf = (key: string, chords: string) => ({
  key,
  sections: [{ lines: [{ chords: chords.split(' ').map((symbol) => ({ symbol })) }] }],
});

describe('a song under a capo', () => {
  // The key change comes first, then the capo: C up 2 is D, and D down 3 is B. Two moves that
  // cancel out can still respell, as F# goes by way of Ab to Gb. With the unreadable X the shape
  // key is null and the song stays as written.
  it.each<[key: string, offset: number, fret: number, shapeKey: string | null, written: string, shown: string]>([
    ['D', 0, 2, 'C', 'D A Bm G A/C#', 'C G Am F G/B'],
    ['D', 0, 1, 'Db', 'D G A', 'Db Gb Ab'],
    ['A', 0, 7, 'D', 'A D E F#m', 'D G A Bm'],
    ['Eb', 0, 1, 'D', 'Eb Ab Bb Cm', 'D G A Bm'],
    ['Bb', 0, 3, 'G', 'Bb F Gm Eb', 'G D Em C'],
    ['Em', 0, 2, 'Dm', 'Em C G D', 'Dm Bb F C'],
    ['C', 2, 3, 'B', 'C F G/B', 'B E F#/A#'],
    ['G', 2, 2, 'G', 'G D Em7 C D/F#', 'G D Em7 C D/F#'],
    ['E', 1, 1, 'E', 'E A B7', 'E A B7'],
    ['F#', 2, 2, 'Gb', 'F# B', 'Gb Cb'],
    ['G', 0, 5, 'D', 'G N.C. C', 'D N.C. G'],
    ['X', 2, 1, null, 'D G', 'D G'],
  ])('in %s, moved by %i, capo %i: shapes of %s', (key, offset, fret, shapeKey, written, shown) => {
    expect(capoShapeKey(key, offset, fret)).toBe(shapeKey);
    expect(transposedWithCapo(songOf(key, written), offset, fret)).toEqual(songOf(shapeKey ?? key, shown));
  });
});

it('respells lines and instrumental sections and carries everything else through', () => {
  const moved = transposed(sixEightSong, -2);
  const before = JSON.stringify(sixEightSong);
  // `replace` with a text changes the first match alone, so none of these may occur twice in the
  // fixture. The comparison also depends on the property order, which the spreads keep.
  const written = before
    .replace('"key":"Em"', '"key":"Dm"')
    .replace('"symbol":"Em"', '"symbol":"Dm"')
    .replace('"symbol":"B7/D#"', '"symbol":"A7/C#"');
  expect(JSON.stringify(moved)).toBe(written);
});

it('answers the very song when nothing moves', () => {
  const unreadable = songOf('H', 'G');
  expect(transposed(sixEightSong, 0)).toBe(sixEightSong);
  expect(transposedWithCapo(sixEightSong, 0, 0)).toBe(sixEightSong);
  expect(transposed(unreadable, 2)).toBe(unreadable);
});
