/*
 * Runs two small scripts from a temporary folder through `createCompiledScripts`, each `start`
 * standing for one process, and watches the `.compiled` files to see what was compiled anew.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { createCompiledScripts } from './compiled-scripts';

const folder = mkdtempSync(join(tmpdir(), 'compiled-'));
const main = join(folder, 'main.cjs');
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/** Loads the script as one process does at its start, and keeps what it had to compile. */
function start(): unknown {
  const load = createRequire(main);
  const plain = load.extensions['.cjs'];
  // The handler belongs to the whole process and would outlive the test.
  onTestFinished(() => {
    load.extensions['.cjs'] = plain;
  });
  const scripts = createCompiledScripts(load, folder);
  // A cached module would be answered without the handler being asked.
  delete load.cache[main];
  delete load.cache[join(folder, 'part.cjs')];
  const answer: unknown = load(main);
  scripts.keep();
  return answer;
}

test('runs a script as it was compiled before, and anew once its text has changed', () => {
  writeFileSync(join(folder, 'part.cjs'), 'exports.part = __filename;');
  const write = (word: string) => writeFileSync(main, `module.exports = ["${word}", require("./part.cjs").part];`);
  const kept = () => readFileSync(`${main}.compiled`);

  write('first');
  expect(start()).toEqual(['first', join(folder, 'part.cjs')]);
  const first = kept();
  expect(start()).toEqual(['first', join(folder, 'part.cjs')]);
  // Equal bytes: the second start had nothing to keep.
  expect(kept()).toEqual(first);

  // As long as before.
  write('other');
  expect(start()).toEqual(['other', join(folder, 'part.cjs')]);
  expect(kept()).not.toEqual(first);

  // Leaves the 32 bytes of state, which still match, and 68 of compiled code, which Node refuses;
  // the script must run all the same.
  writeFileSync(`${main}.compiled`, kept().subarray(0, 100));
  expect(start()).toEqual(['other', join(folder, 'part.cjs')]);
  // Each file is written under a name with the process id and then renamed, so none of those may
  // remain.
  expect(readdirSync(folder).filter((file) => !/\.(cjs|compiled)$/.test(file))).toEqual([]);
});
