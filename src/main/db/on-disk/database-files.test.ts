/*
 * Checks how a database on disk is fingerprinted, deleted and looked for, using real files in a
 * temporary folder that is made anew for every test. A small writer fixes the times of a file, so
 * a fingerprint can be compared to the exact number. Folders, a dangling link and a path through a
 * plain file bring about the failures that deleting and looking up have to tell apart.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { databaseFingerprint, fileExists, fingerprintText, removeDatabaseFiles } from './database-files';

let folder: string;
let file: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'database-files-'));
  file = join(folder, 'old.db');
});
afterEach(() => rmSync(folder, { recursive: true }));

const write = (path: string, text: string) => {
  writeFileSync(path, text);
  // The times are given in seconds and read back in milliseconds: 1000.5 becomes the 1000500
  // expected below.
  utimesSync(path, 1000, 1000.5);
};

it('tells a state of a database by its size, its time and its log', () => {
  expect(databaseFingerprint(file)).toBeNull();
  write(file, 'four');
  const alone = databaseFingerprint(file);
  expect(alone && fingerprintText(alone)).toBe('{"size":4,"mtimeMs":1000500,"walSize":0,"walMtimeMs":0}');
  write(`${file}-wal`, '');
  // An empty log counts as no log, so its own time must not show in the fingerprint.
  expect(databaseFingerprint(file)).toEqual(alone);
  write(`${file}-wal`, 'log');
  expect(databaseFingerprint(file)).toEqual({ ...alone, walSize: 3, walMtimeMs: 1_000_500 });
});

it('deletes a database with its companions, and leaves them to one that stays', () => {
  const parts = ['', '-wal', '-shm', '-journal'].map((suffix) => file + suffix);
  for (const part of parts) write(part, 'x');
  expect(removeDatabaseFiles(file)).toBe(true);
  expect(parts.filter(existsSync)).toEqual([]);
  expect(removeDatabaseFiles(file)).toBe(true);

  // A folder stands for what can't be deleted.
  mkdirSync(file);
  write(`${file}-wal`, 'x');
  // The main file stays, so the deletion stops before the companions and the log survives.
  expect(removeDatabaseFiles(file)).toBe(false);
  expect(existsSync(`${file}-wal`)).toBe(true);
  rmSync(file, { recursive: true });
  mkdirSync(`${file}-shm`);
  // Now the main file is gone and the log goes too, but the folder at `-shm` remains, and one
  // leftover is enough for false.
  expect(removeDatabaseFiles(file)).toBe(false);
  expect(existsSync(`${file}-wal`)).toBe(false);
});

it('takes a file for absent only when there is none', () => {
  // The link points nowhere; it is found because the link itself is looked at, not its target.
  symlinkSync(join(folder, 'unplugged', 'old.db'), file);
  // A plain file used as a folder makes the lookup fail with another code than ENOENT, which must
  // count as present.
  write(join(folder, 'drive'), '');
  expect(fileExists(file)).toBe(true);
  expect(fileExists(join(folder, 'drive', 'old.db'))).toBe(true);
  expect(fileExists(join(folder, 'none.db'))).toBe(false);
});
