/*
 * Exercises the strike record against a real sidecar file in a temporary folder that is made anew
 * for each test. The databases themselves are never created: their paths serve only to place the
 * sidecar and to name an entry in it. What one call saves is read back through the others, or
 * straight from the file.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { abortHistory, clearRecord, recordForBuild, recordOf, saveRecord } from './strike-file';

const OLD = '/profile/old.db';

let folder: string;
let target: string;
let sidecar: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'strikes-'));
  target = join(folder, 'new.db');
  // Spelled out here, so a changed suffix makes the tests that touch the file directly fail.
  sidecar = `${target}.migration-strikes.json`;
});
afterEach(() => rmSync(folder, { recursive: true }));

const build = (appVersion: string, fingerprint = 'as found') => ({ appVersion, fingerprint });
const strikes = (count: number) =>
  saveRecord(target, OLD, { strikes: count, limitLogged: true, everAborted: true, ...build('1.0.0') });

// Each case changes one of the two values and keeps the other, since either alone must start a new
// count.
it.each([
  ['version', build('2.0.0')],
  ['state of the database', build('1.0.0', 'mended')],
])('counts for one version and one database, and for another %s starts anew without forgetting', (_, other) => {
  const log = createRecordingLog();
  expect(recordForBuild(target, OLD, build('1.0.0'), log)).toEqual({
    strikes: 0,
    limitLogged: false,
    everAborted: false,
    ...build('1.0.0'),
  });
  strikes(2);
  expect(recordForBuild(target, OLD, build('1.0.0'), log)).toMatchObject({ strikes: 2, limitLogged: true });
  expect(log.lines).toEqual([]);

  // `everAborted` outlives the reset, and the new record is saved at once, so `recordOf` reads the
  // same.
  const anew = { strikes: 0, limitLogged: false, everAborted: true, ...other };
  expect(recordForBuild(target, OLD, other, log)).toEqual(anew);
  expect(recordOf(target, OLD)).toEqual(anew);
  const payload = { source: 'old.db', strikes: 2, recordedBy: '1.0.0', appVersion: other.appVersion };
  expect(log.lines).toEqual([{ level: 'event', name: 'db.migration.strikes-reset', payload }]);
});

it('is cleared by a success, but for the history of failures', () => {
  saveRecord(target, OLD, { strikes: 0, limitLogged: false, everAborted: false, ...build('1.0.0') });
  clearRecord(target, OLD);
  expect([readFileSync(sidecar, 'utf8'), abortHistory(target)]).toEqual(['{}\n', 'none']);
  // With a failure on record the entry stays, stripped of version and fingerprint, which therefore
  // read as null.
  strikes(2);
  clearRecord(target, OLD);
  expect(recordOf(target, OLD)).toEqual({
    strikes: 0,
    limitLogged: false,
    everAborted: true,
    appVersion: null,
    fingerprint: null,
  });
  expect(abortHistory(target)).toBe('aborted');
});

// The entries are for other paths than `OLD`, so "/a" with 1 strike makes the history "aborted"
// while `OLD` still has 0.
it.each([
  ['{}', 'none'],
  ['{"/a": {"strikes": 0}}', 'none'],
  ['{"/a": {"strikes": 1}}', 'aborted'],
  ['{"/a": {"strikes": 0}, "/b": {"everAborted": true}}', 'aborted'],
  ['{"/a": 3}', 'unreadable'],
  ['[]', 'unreadable'],
  ['', 'unreadable'],
])('reads %s as the history "%s", and as no strikes', (text, history) => {
  writeFileSync(sidecar, text);
  expect(abortHistory(target)).toBe(history);
  expect(recordOf(target, OLD).strikes).toBe(0);
  // Saving works over unreadable content too, which counts as no records and is replaced.
  strikes(1);
  expect(recordOf(target, OLD).strikes).toBe(1);
});
