import { transposition } from './chord-transposition';
import { transposeKey } from './music-key';

/** What a key change respells in a song; everything else of it is carried through. */
export interface Chorded {
  key: string;
  sections: readonly ChordedSection[];
}

interface ChordedSection {
  lines: readonly { chords: readonly ChordSymbol[] }[];
  instrumentalChords?: readonly ChordSymbol[];
}

interface ChordSymbol {
  symbol: string;
}

/** The song in the key it lands in after a move by whole semitones; the very song when nothing moves. */
export function transposed<Song extends Chorded>(song: Song, offset: number): Song {
  const move = transposition(song.key, offset);
  if (move === null) return song;
  const respelt = (chords: readonly ChordSymbol[]) =>
    chords.map((chord) => ({ ...chord, symbol: move.chord(chord.symbol) }));
  return {
    ...song,
    key: move.landingKey,
    sections: song.sections.map((section) => ({
      ...section,
      lines: section.lines.map((line) => ({ ...line, chords: respelt(line.chords) })),
      ...(section.instrumentalChords && { instrumentalChords: respelt(section.instrumentalChords) }),
    })),
  };
}

/** The song as a guitarist with a capo fingers it: moved by its key change, then down by the capo's fret. */
export function transposedWithCapo<Song extends Chorded>(song: Song, offset: number, capoFret: number): Song {
  return transposed(transposed(song, offset), -capoFret);
}

/** The key whose shapes a capo on that fret plays; null when the song's key can't be read. */
export function capoShapeKey(key: unknown, offset: number, capoFret: number): string | null {
  return transposeKey(transposeKey(key, offset), -capoFret);
}
