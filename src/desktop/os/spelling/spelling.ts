import { existsSync, mkdirSync, readdirSync, readlinkSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import type { DesktopSpelling } from '../../types';
import { type LearnedWords, openLearnedWords } from './learned-words';
import type { Answer, Question } from './worker';

/** Checks what operators write: the browser marks wrong words, and menus offer the right ones. */
export interface Spelling extends DesktopSpelling {
  /** Lays the dictionaries where a browser that is about to start looks for them; answers the languages it is to use. */
  layDictionaries(browserProfile: string): readonly string[];
  /** Answers what the word may have been meant for, or null when it is right or can't be judged in time. */
  check(word: string): Promise<readonly string[] | null>;
  /** The word is right from now on; the browser's mark goes at its next start. */
  learn(word: string): void;
  /** Somebody writes: the first menu shouldn't have to wait for the dictionary. */
  prepare(): void;
}

export interface SpellingOptions {
  /** Holds the dictionaries and the built `worker.cjs`; where it is missing, every word is right. */
  readonly folder: string;
  readonly browserProfile: () => string;
  readonly report: (error: unknown) => void;
}

/** The browser looks for exactly one version of a dictionary, another every few years; 10-2 is today's. */
const VERSIONS = ['10-1', '10-2', '10-3', '11-0', '11-1', '12-0'];
/** A menu without the right word is no help, and a busy computer takes seconds to read a dictionary. */
const MENU_WAITS_MS = 5_000;

export function createSpelling({ folder, browserProfile, report }: SpellingOptions): Spelling {
  const program = join(folder, 'worker.cjs');
  const isThere = existsSync(program);
  let languages: () => readonly string[] = () => [];
  let worker: Worker | null = null;
  let learned: LearnedWords | null = null;
  let asked = 0;
  const waiting = new Map<number, (suggestions: Answer['suggestions']) => void>();

  const learnedWords = () => {
    learned ??= openLearnedWords(browserProfile());
    return learned;
  };

  function start(): Worker {
    const started = new Worker(program, { workerData: folder });
    started.unref();
    started.on('message', ({ id, suggestions }: Answer) => waiting.get(id)?.(suggestions));
    started.on('error', (error) => {
      worker = null;
      for (const answer of waiting.values()) answer(null);
      report(error);
    });
    return started;
  }

  function ask(word: string): Promise<Answer['suggestions']> {
    worker ??= start();
    asked += 1;
    const question: Question = { id: asked, word, languages: languages() };
    worker.postMessage(question);
    return new Promise((resolve) => {
      const answer = (suggestions: Answer['suggestions']) => {
        clearTimeout(patience);
        waiting.delete(question.id);
        resolve(suggestions);
      };
      const patience = setTimeout(() => answer(null), MENU_WAITS_MS);
      waiting.set(question.id, answer);
    });
  }

  const isChecked = () => isThere && languages().length > 0;

  return {
    setLanguages(next) {
      languages = next;
    },
    layDictionaries(profile) {
      if (!isChecked()) return [];
      const target = join(profile, 'Dictionaries');
      const links = readdirSync(folder)
        .filter((name) => name.endsWith('.bdic'))
        .flatMap((file) =>
          VERSIONS.map((version) => ({
            path: join(target, file.replace('.bdic', `-${version}.bdic`)),
            to: join(folder, file),
          })),
        );
      if (!links.every(({ path, to }) => leadsTo(path, to))) {
        rmSync(target, { recursive: true, force: true });
        mkdirSync(target, { recursive: true });
        for (const { path, to } of links) symlinkSync(to, path);
      }
      return languages();
    },
    async check(word) {
      if (!isChecked() || !/\p{L}/u.test(word) || learnedWords().has(word)) return null;
      return ask(word);
    },
    learn: (word) => learnedWords().add(word),
    prepare() {
      if (isChecked()) void ask('a');
    },
  };
}

function leadsTo(link: string, file: string): boolean {
  try {
    return readlinkSync(link) === file;
  } catch {
    // The browser's own dictionary, or nothing.
    return false;
  }
}
