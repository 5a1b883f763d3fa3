import { createHash } from 'node:crypto';
import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** The browser's list of the operator's own words, which it reads as it starts. */
export interface LearnedWords {
  has(word: string): boolean;
  add(word: string): void;
}

/** The browser drops a list without the right sum at its end. */
const SUM = 'checksum_v1 = ';

export function openLearnedWords(browserProfile: string): LearnedWords {
  const file = join(browserProfile, 'Default/Custom Dictionary.txt');
  const words = new Set(readWords(file));
  return {
    has: (word) => words.has(word),
    add(word) {
      words.add(word);
      const list = [...words].sort().map((one) => `${one}\n`);
      const sum = createHash('md5').update(list.join('')).digest('hex');
      writeFileSync(`${file}.new`, `${list.join('')}${SUM}${sum}`);
      renameSync(`${file}.new`, file);
    },
  };
}

function readWords(file: string): string[] {
  try {
    return readFileSync(file, 'utf8')
      .split('\n')
      .filter((line) => line !== '' && !line.startsWith(SUM));
  } catch {
    // Nothing has been learned yet.
    return [];
  }
}
