import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';
import nspell from 'nspell';
import { bestSuggestions } from './suggestions';

export interface Question {
  readonly id: number;
  readonly word: string;
  readonly languages: readonly string[];
}

export interface Answer {
  readonly id: number;
  /** Null for a word that one of the languages knows. */
  readonly suggestions: readonly string[] | null;
}

// A thread of its own: to read a dictionary takes up to a second, and nothing else may wait for that.
const folder = String(workerData);
const read = new Map<string, ReturnType<typeof nspell>>();

function dictionaryOf(language: string): ReturnType<typeof nspell> {
  const dictionary =
    read.get(language) ??
    nspell(readFileSync(join(folder, `${language}.aff`)), readFileSync(join(folder, `${language}.dic`)));
  read.set(language, dictionary);
  return dictionary;
}

parentPort?.on('message', ({ id, word, languages }: Question) => {
  const dictionaries = languages.map(dictionaryOf);
  const plain = word.replaceAll('’', "'");
  const isKnown = dictionaries.some((dictionary) => dictionary.correct(plain));
  const offered = isKnown ? [] : dictionaries.flatMap((dictionary) => dictionary.suggest(plain));
  const answer: Answer = { id, suggestions: isKnown ? null : bestSuggestions(plain, offered) };
  parentPort?.postMessage(answer);
});
