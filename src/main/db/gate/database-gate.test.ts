/*
 * Runs the database gate on real files in a temporary folder, where an old release's database is
 * imported into a new one. The tests play successive launches by calling launch with different
 * versions, so the state that links one launch to the next is what lies on disk. They cover locks
 * held by others, when the old file may go, and a schema step that fails. The rules for keeping
 * the old file are also tested alone, on plain facts.
 */
import { appendFileSync, existsSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createPreviousRelease } from '../testing/previous-release';
import { runDatabaseGate } from './database-gate';
import { type ReaperFacts, reasonToKeep } from './legacy-reaper';
import { untilFree } from './until-free';

let folder: string;
let legacyPath: string;
let targetPath: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'gate-'));
  legacyPath = join(folder, 'old.db');
  targetPath = join(folder, 'new.db');
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Each launch has a log of its own, so its lines tell of that launch alone.
 */
const launch = (appVersion: string) => {
  const log = createRecordingLog();
  const outcome = runDatabaseGate({ legacyPath, targetPath, appVersion, log });
  return { outcome, lines: log.lines.map(({ name, payload }) => [name, payload]) };
};
const passed = { ok: true, afterAbort: false };

// One case locks the source before it is imported, the other the target after an import. The time
// limit is raised to 30 seconds because a launch may wait for the lock before it gives up.
it.each(['old.db', 'new.db'])(
  'tells that another program holds %s, and counts nothing against the data',
  (held) => {
    createPreviousRelease(legacyPath);
    // The new database exists only after a launch has passed. For the old one this is skipped, so
    // that the import still lies ahead when the lock is met.
    if (held === 'new.db') expect(launch('3.0.0').outcome).toEqual(passed);
    const other = new Database(join(folder, held));
    other.exec('BEGIN EXCLUSIVE');
    expect(launch('3.0.0').outcome).toMatchObject({ ok: false, cause: 'in-use', aborted: false, strikes: 0 });
    other.close();
    // Closing the other connection ends its transaction and its lock. The same version then passes
    // on the same files, so the refusal has left nothing behind that stands in the way.
    expect(launch('3.0.0').outcome).toEqual(passed);
  },
  30_000,
);

it('waits for a database that another program holds, and lets this process go on meanwhile', async () => {
  createPreviousRelease(legacyPath);
  expect(launch('3.0.0').outcome).toEqual(passed);
  const other = new Database(targetPath);
  other.exec('BEGIN EXCLUSIVE');
  const order: string[] = [];
  // Not awaited here: the lock is let go further down in this same process, so a wait that blocked
  // the thread would never end.
  const waiting = untilFree({ targetPath, log: createRecordingLog() }).then(() => order.push('free'));
  await pause(200);
  order.push('let go');
  other.close();
  await waiting;
  expect(order).toEqual(['let go', 'free']);
});

describe("the previous release's file", () => {
  it('goes at the first launch of another version than the importing one', () => {
    createPreviousRelease(legacyPath);
    expect(launch('3.0.0').outcome).toEqual(passed);
    // The importing version may start again and again without touching the old file, and without a
    // line in the log.
    expect(launch('3.0.0')).toEqual({ outcome: passed, lines: [] });
    expect(existsSync(legacyPath)).toBe(true);
    const payload = { file: 'old.db', importedBy: '3.0.0', appVersion: '3.0.1' };
    expect(launch('3.0.1')).toEqual({ outcome: passed, lines: [['db.legacy-file.reaped', payload]] });
    // The whole folder is compared, so companions such as -wal and -shm must be gone too.
    expect(readdirSync(folder)).toEqual(['new.db']);
    expect(launch('3.0.2').lines).toEqual([]);
  });

  it('stays once the previous release has run on', () => {
    createPreviousRelease(legacyPath);
    launch('3.0.0');
    // Four more bytes change the size that the import recorded, as a write by the previous release
    // would. The reason is then given at each later launch, not just the first.
    appendFileSync(legacyPath, 'more');
    const kept = ['db.legacy-file.kept', { file: 'old.db', reason: 'changed-since-import' }];
    expect([launch('3.0.1').lines, launch('3.0.2').lines]).toEqual([[kept], [kept]]);
    expect(existsSync(legacyPath)).toBe(true);
  });

  it('stays when an import has left something behind', () => {
    createPreviousRelease(legacyPath);
    const sqlite = new Database(legacyPath);
    // The transition starts from a slide that isn't there, so the import can't carry it over and
    // counts one row left out. The old file is then the only place that still has it.
    sqlite.exec("INSERT INTO playlist_transitions (id, playlist_id, from_slide_id) VALUES ('t', 'p0', 'gone')");
    sqlite.close();
    const leftBehind = { leftOut: { playlist_transitions: 1 }, setApart: 0, unknown: [], damage: null };
    expect(launch('3.0.0').lines).toContainEqual(['db.migration.left-behind', leftBehind]);
    expect(launch('3.0.1').lines).toEqual([['db.legacy-file.kept', { file: 'old.db', reason: 'left-behind' }]]);
    expect(existsSync(legacyPath)).toBe(true);
  });

  it('leaves companions that go at once, but none of a link to a drive that is unplugged', () => {
    // A companion without its main file belongs to nothing and is removed at the first launch.
    writeFileSync(`${legacyPath}-shm`, '');
    expect(launch('3.0.0').lines.at(-1)).toEqual(['db.legacy-file.leftovers-removed', { file: 'old.db' }]);
    // The link's target doesn't exist, so a plain check for existence would take the old database
    // for gone. The -wal beside it may hold rows that the file on the drive lacks, and so both
    // have to stay.
    symlinkSync(join(folder, 'unplugged', 'old.db'), legacyPath);
    writeFileSync(`${legacyPath}-wal`, 'rows');
    expect(launch('3.0.1').lines).toEqual([]);
    expect(readdirSync(folder)).toEqual(['new.db', 'old.db', 'old.db-wal']);
  });

  const fingerprint = { size: 4, mtimeMs: 5_900, walSize: 0, walMtimeMs: 0 };
  // The base case, in which nothing speaks for keeping the file: the import is complete, the
  // fingerprint matches the marker's, and another version is running. Each case below overrides
  // just the facts it is about.
  const facts: ReaperFacts = {
    abortHistory: 'none',
    marker: {
      completed_at: 9,
      source_file: 'old.db',
      app_version: '3.0.0',
      source_fingerprint: '{"size":4,"mtimeMs":5900,"walSize":0,"walMtimeMs":0}',
    },
    legacyName: 'old.db',
    legacyFingerprint: fingerprint,
    runningVersion: '3.0.1',
  };
  // With no fingerprint to compare, the file's times are held against the completion time.
  // Completed at 5, a change at 5,900 ms still passes and one at 6,000 ms counts as later, which
  // fits a time kept in whole seconds.
  const early = { completed_at: 5, source_file: 'old.db' };
  // Null means that the file may go. A completion time that is no number counts as no import, and
  // a left_behind entry is reason enough to keep the file even when it is empty.
  it.each<[string | null, Partial<ReaperFacts>]>([
    [null, {}],
    ['aborted', { abortHistory: 'aborted', marker: null }],
    ['abort-history-unreadable', { abortHistory: 'unreadable' }],
    ['not-imported', { marker: null }],
    ['not-imported', { marker: { ...facts.marker, completed_at: 'yesterday' } }],
    ['not-this-file', { marker: { ...facts.marker, source_file: '' } }],
    ['left-behind', { marker: { ...facts.marker, row_counts: '{"playlists":2,"left_behind":{}}' } }],
    ['changed-since-import', { legacyFingerprint: { ...fingerprint, walSize: 1, walMtimeMs: 1 } }],
    ['build-unknown', { runningVersion: '' }],
    ['importing-build', { runningVersion: '3.0.0' }],
    // An import of before fingerprints and versions were recorded.
    [null, { marker: early }],
    ['changed-since-import', { marker: early, legacyFingerprint: { ...fingerprint, walMtimeMs: 6_000 } }],
  ])('is kept because of %s: %j', (reason, difference) => {
    expect(reasonToKeep({ ...facts, ...difference })).toBe(reason);
  });
});

it('refuses the launch when a change of shape fails, without a strike', () => {
  createPreviousRelease(legacyPath);
  launch('3.0.0');
  const sqlite = new Database(targetPath);
  // With its record deleted, the step runs again on a database that already has its result, and
  // fails on a column that is there already.
  sqlite.exec("DELETE FROM migration_state WHERE id = 'access-kind-collapse'; CREATE TABLE library (source)");
  sqlite.close();
  const { outcome, lines } = launch('3.0.1');
  // Such a failure is not held against the data: no strike is counted towards the limit of 3, and
  // the next launch may try again.
  expect(outcome).toEqual({
    ok: false,
    reason: expect.stringMatching(/^the access-kind-collapse step failed: duplicate column name/),
    aborted: false,
    strikes: 0,
    retry: 'will-retry',
    abortLimit: 3,
  });
  expect(lines.map(([name]) => name)).toEqual(['db.schema-step.failed']);
  // Version 3.0.1 didn't do the import and would otherwise remove the old file; a refused launch
  // must leave it.
  expect(existsSync(legacyPath)).toBe(true);
});
