/*
 * Checks how `transposition` respells chord symbols when a song moves to another key. The table
 * splits a written progression at its spaces, moves each symbol and joins the results, so one row
 * covers a whole song. A property test then checks pitch alone over the spellings in `KEYS`, where
 * the table also fixes the letters.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { transposition } from './chord-transposition';
import { KEYS, keyToPitchClass, wrap } from './music-key';

describe('moving the chords of a song', () => {
  // Letters move along with pitch: from G to Gb the letter shift is 0, so C lands on pitch class
  // 11 as Cb, not B. From D to Db, Bb would need two flats on the letter B, so it takes the plain
  // name A. Only the first slash splits a symbol, hence G/B/D becomes A/C#/D, and texts that no
  // note leads, such as N.C. and (G), stay.
  it.each<[key: string, offset: number, written: string, moved: string]>([
    ['G', 2, 'G D Em7 C D/F#', 'A E F#m7 D E/G#'],
    ['A', 2, 'Amaj7/C# E/G# F#m7 D', 'Bmaj7/D# F#/A# G#m7 E'],
    ['Db', 1, 'Db Ab Bbm Gb Ab/C C#', 'D A Bm G A/C# D'],
    ['Em', 2, 'Em C G D B7', 'F#m D A E C#7'],
    ['C', 2, 'C G Am F Bb Ab', 'D A Bm G C Bb'],
    ['F', 2, 'F C/E Dm Bb Eb Db', 'G D/F# Em C F Eb'],
    ['B', 1, 'B F# G#m E', 'C G Am F'],
    ['D', -2, 'D A/C# Bm7 G C F#m E/G#', 'C G/B Am7 F Bb Em D/F#'],
    ['E', -1, 'E B C#m7 A F#m G#m', 'Eb Bb Cm7 Ab Fm Gm'],
    ['Bb', -2, 'Bb F Gm Eb Cm7 F/A', 'Ab Eb Fm Db Bbm7 Eb/G'],
    ['Dm', -2, 'Dm Bb F C A7', 'Cm Ab Eb Bb G7'],
    ['G', -2, 'G Cm Eb F D/F#', 'F Bbm Db Eb C/E'],
    ['D', 1, 'D A Bm G F#m E/G#', 'Eb Bb Cm Ab Gm F/A'],
    ['C', -1, 'C F G Am Dm Em Bb Ab', 'B E F# G#m C#m D#m A G'],
    ['Eb', 2, 'Eb Ab Bb Cm Fm Db', 'F Bb C Dm Gm Eb'],
    ['Am', 1, 'Am F C G E7 Dm', 'Bbm Gb Db Ab F7 Ebm'],
    ['Am', -1, 'Am Dm E7 F G', 'G#m C#m D#7 E F#'],
    ['C', 1, 'C C/D F/G Am/G', 'Db Db/Eb Gb/Ab Bbm/Ab'],
    ['D', -1, 'D G A Bb C F', 'Db Gb Ab A Cb Fb'],
    ['Db', 2, 'Db Gb F#', 'Eb Ab G#'],
    ['Gb', 1, 'Gb Db Ebm Cb Db/F', 'G D Em C D/F#'],
    ['Gb', -1, 'Gb Db Ebm Cb Abm', 'F C Dm Bb Gm'],
    ['C#', -1, 'C# F# G# A#m E#m', 'C F G Am Em'],
    ['G', -1, 'G D Em C D/F# Am7', 'Gb Db Ebm Cb Db/F Abm7'],
    ['Em', -1, 'Em C G D B7 Am Em/G C/E B7/D#', 'Ebm Cb Gb Db Bb7 Abm Ebm/Gb Cb/Eb Bb7/D'],
    ['G', 2, 'Gsus4 Gadd9 F#m7b5 G2/B N.C. (G) G/x G/B/D', 'Asus4 Aadd9 G#m7b5 A2/C# N.C. (G) A/x A/C#/D'],
  ])('a song in %s moved by %i', (key, offset, written, moved) => {
    const move = transposition(key, offset);
    expect(
      written
        .split(' ')
        .map((symbol) => move?.chord(symbol))
        .join(' '),
    ).toBe(moved);
  });

  it('names the landing key', () => {
    expect(transposition('G', -1)?.landingKey).toBe('Gb');
  });

  // Zero and -0 are equal under `===`, so both count as no move. H has no root at all, while EB
  // has one without a pitch class, so no landing key can be found for it.
  it('moves nothing by 0 or from an unreadable key', () => {
    expect([transposition('G', 0), transposition('G', -0), transposition('H', 2), transposition('EB', 2)]).toEqual([
      null,
      null,
      null,
      null,
    ]);
  });

  it('moves every chord by exactly the offset in pitch', () => {
    fc.assert(
      fc.property(
        fc.constantFrom(...KEYS),
        fc.constantFrom(...KEYS),
        fc.integer({ min: -7, max: 7 }),
        (key, note, by) => {
          // The keys drawn here are all readable, so the move is null only for an offset of 0,
          // where the note itself is the right answer.
          const chord = transposition(key, by)?.chord(note) ?? note;
          expect(keyToPitchClass(chord)).toBe(wrap((keyToPitchClass(note) ?? 0) + by, 12));
        },
      ),
    );
  });
});
