/*
 * Makes real writes fail partway by lowering this process's file size limit with `prlimit`, then
 * checks that the log and a replaced file come out whole.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { attempt } from '../../../shared/values/attempt';
import { createLogFiles } from './log-files';
import { replaceFile } from './one-file/replace-file';

/** As on a full disk, a write ends part of the way. */
const limitFiles = (bytes: number | 'unlimited') =>
  void execFileSync('prlimit', ['--pid', String(process.pid), `--fsize=${bytes}:`], { stdio: 'ignore' });

let folder = '';
beforeEach(({ skip }) => {
  folder = mkdtempSync(join(tmpdir(), 'full-'));
  // Also a probe: where `prlimit` is missing or refused, the fallback text comes back and becomes
  // the reason for skipping.
  const failure = attempt(() => limitFiles('unlimited'), 'files have no limit here');
  if (failure) skip(failure);
});
afterEach(() => rmSync(folder, { recursive: true }));

function whileFull(bytes: number, run: () => void): void {
  limitFiles(bytes);
  try {
    expect(run).toThrow();
  } finally {
    // The limit holds for the whole process, so left in place it would break later writes too.
    limitFiles('unlimited');
  }
}

it('no torn line of the log swallows the next one', () => {
  const { append } = createLogFiles();
  const path = join(folder, 'day.log');
  append(path, 'one\n');
  // The first line takes 4 bytes, so 2 of the next 5 fit before the write fails, and `append` cuts
  // the file back to 4.
  whileFull(6, () => append(path, 'lost\n'));
  append(path, 'two\n');
  expect(readFileSync(path, 'utf8')).toBe('one\ntwo\n');
});

it('a file that is replaced keeps its old text, and nothing lies beside it', () => {
  const path = join(folder, 'config.json');
  writeFileSync(path, 'old');
  whileFull(6, () => replaceFile(path, 'much longer', { mode: 0o600 }));
  expect([readFileSync(path, 'utf8'), readdirSync(folder)]).toEqual(['old', ['config.json']]);
});
