import { isResponseLine } from '../../../shared/songs/lyrics/lyric-pages';
import type { SungLine } from '../../../shared/songs/package/manifest';

/** A word and the chords over it; the word is empty under chords that are played after the last one. */
export interface Column {
  readonly word: string;
  readonly chords: readonly string[];
}

/** A row of words on the stage: a sung line, or a part of one. */
export interface WordRow {
  readonly columns: readonly Column[];
  /** Sung in answer to the line before it. */
  readonly isResponse: boolean;
}

export type ChordedLine = Pick<SungLine, 'text' | 'chords'>;

export function rowOf(line: ChordedLine): WordRow {
  return { columns: columns(line), isResponse: isResponseLine(line) };
}

export function columns({ text, chords }: ChordedLine): Column[] {
  const words = text.split(' ').filter((word) => word !== '');
  const over = (isHere: (word: number | null) => boolean) =>
    chords.filter(({ word }) => isHere(word)).map(({ symbol }) => symbol);
  const after = over((word) => word === null || words[word] === undefined);
  return [
    ...words.map((word, index) => ({ word, chords: over((place) => place === index) })),
    ...(after.length > 0 ? [{ word: '', chords: after }] : []),
  ];
}
