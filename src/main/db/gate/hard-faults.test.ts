/*
 * Puts the gate through faults that can't be mocked: a kill in the middle of a write, a full disk,
 * files nobody may write and a folder nobody may read. Kills and changes of user need a process of
 * their own, which the built gate program gives; elsewhere the gate runs in this one. All cases
 * work in `folder`, made anew for each test, and check that the rows arrive whole or that the
 * files stay as they were.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, chownSync, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statfsSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';
import Database from 'better-sqlite3';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { silentLog } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';
import { applyEarlierSchema } from '../testing/earlier-schema';
import { buildGateProgram, type GateProgram, profileIn } from '../testing/gate-process';
import { cutPowerDuring } from '../testing/power-cut';
import { createPreviousRelease, usualRows } from '../testing/previous-release';
import { runDatabaseGate } from './database-gate';

vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 });

/**
 * Windows has no `getuid`; the optional call then gives undefined, and so false.
 */
const isRoot = process.getuid?.() === 0;

let program: GateProgram;
beforeAll(async () => {
  program = await buildGateProgram();
});
afterAll(() => program.remove());

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'faults-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const launch = () => runDatabaseGate({ ...profileIn(folder), log: silentLog });
const path = (name: string) => join(folder, name);
/**
 * `sql` is whatever follows FROM, so a WHERE may come along.
 */
const count = (sql: string) => {
  const sqlite = new Database(path('new.db'), { readonly: true });
  const answer = sqlite.prepare(`SELECT count(*) FROM ${sql}`).pluck().get();
  sqlite.close();
  return answer;
};

/** Kills the gate some time after it has begun to write; answers whether it was still at it. */
async function killWhileWriting(afterMs: number): Promise<boolean> {
  const gate = program.start(folder);
  // Listens before the loop: `once` misses an event that came earlier, and the await below would
  // never end.
  const ended = once(gate, 'exit');
  // SQLite makes the journal when it begins to change the file. A gate that ends too early for the
  // loop to see one ends the loop by its exit code.
  while (!existsSync(path('new.db-journal')) && gate.exitCode === null) await wait(1);
  await wait(afterMs);
  // SIGKILL can't be caught, so the gate gets no chance to roll back or tidy up.
  gate.kill('SIGKILL');
  await ended;
  return existsSync(path('new.db-journal'));
}

describe('a gate that is killed', () => {
  it.each([0, 20, 80])('%i ms into the import starts anew', async (afterMs) => {
    createPreviousRelease(path('old.db'), { playlists: 20, slidesEach: 200 });
    const before = readFileSync(path('old.db'));
    // A kill that came too late would prove nothing, so the journal has to be there still. That is
    // what the 20 × 200 = 4000 slides are for: they keep the import writing.
    expect(await killWhileWriting(afterMs)).toBe(true);
    expect(launch()).toEqual({ ok: true, afterAbort: false });
    expect([count('playlist_slides'), count('playlist_transitions')]).toEqual([4000, 4000]);
    expect(readFileSync(path('old.db')).equals(before)).toBe(true);
    expect(readdirSync(folder).sort()).toEqual(['new.db', 'old.db']);
  });

  it.each([0, 20])('%i ms into a change of shape finds the database as it was', async (afterMs) => {
    earlierDatabase(150_000);
    expect(await killWhileWriting(afterMs)).toBe(true);
    expect(launch()).toEqual({ ok: true, afterAbort: false });
    // The files went in as 'free' and the single product into `library`. Finding 'store' and one
    // row in `access` shows that the launch after the kill made the whole change.
    expect([count("files WHERE access_type = 'store'"), count('access')]).toEqual([150_000, 1]);
  });
});

/**
 * The record of a finished import leaves the gate only the schema steps to do. The recursive query
 * counts from 1 up to `files`, one row for each number.
 */
function earlierDatabase(files: number): void {
  const sqlite = new Database(path('new.db'));
  applyEarlierSchema(sqlite);
  sqlite.exec(`
    INSERT INTO migration_state (id, source_file, source_schema_version, completed_at, row_counts, checksums)
      VALUES ('legacy-import', '', -1, 1, '{}', '{}');
    INSERT INTO library (product_id) VALUES ('p');
    WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${files})
      INSERT INTO files (file_id, product_id, access_type) SELECT n, 'p', 'free' FROM numbers;
  `);
  sqlite.close();
}

describe('a disk that is full', () => {
  const mount = (options: string) =>
    execFileSync('mount', ['-t', 'tmpfs', '-o', options, 'tmpfs', folder], { stdio: 'ignore' });
  beforeEach(({ skip }) => {
    // `attempt` answers its second argument when the work throws. `void` makes a successful mount
    // undefined, so only a failed one gives a text to skip with.
    const failure = attempt(() => void mount('size=100m'), 'no small disk can be mounted here: that takes root');
    if (failure) skip(failure);
  });
  // Runs before the outer `afterEach`, which couldn't remove a folder that is still a mount point.
  afterEach(() => void attempt(() => execFileSync('umount', ['--lazy', folder], { stdio: 'ignore' }), null));

  const previous = () => createPreviousRelease(path('old.db'), { playlists: 10, slidesEach: 200 });
  it.each([
    ['import', 0, previous, 'playlist_slides', 2000],
    ['import', 100_000, previous, 'playlist_slides', 2000],
    ['import', 1_000_000, previous, 'playlist_slides', 2000],
    ['change of shape', 100_000, () => earlierDatabase(40_000), 'files', 40_000],
  ])('refuses the %s with %i bytes free, and does it once there is room', (_, free, make, table, rows) => {
    make();
    // In latin1 each byte becomes one character, so no difference between two files gets lost.
    const contents = () => readdirSync(folder).map((name) => [name, readFileSync(path(name), 'latin1')]);
    const before = contents();
    const { blocks, bfree, bsize } = statfsSync(folder);
    // What is used plus `free` is the new size: 300 used blocks of 4096 bytes and 100,000 free
    // make 1,328,800. A remount keeps the files.
    mount(`remount,size=${(blocks - bfree) * bsize + free}`);
    expect(launch()).toMatchObject({ ok: false, cause: 'disk-full', strikes: 0, retry: 'will-retry' });
    expect(contents()).toEqual(before);

    mount('remount,size=100m');
    expect(launch()).toEqual({ ok: true, afterAbort: false });
    expect(count(table)).toBe(rows);
  });
});

it('repairs a copy of a database that nobody may write', async () => {
  createPreviousRelease(path('old.db'));
  // Leaves a half-changed file beside its journal. SQLite would roll that back on opening, which
  // means writing; as both files become read-only, it can only be done in a copy.
  cutPowerDuring(path('old.db'), "UPDATE files SET filename = 'half'; DELETE FROM playlist_slides");
  for (const name of ['old.db', 'old.db-journal']) chmodSync(path(name), 0o444);
  // Root may write everything, so somebody else has to try.
  if (isRoot) chownSync(folder, 65_534, 65_534);
  const gate = program.start(folder, isRoot ? { uid: 65_534 } : {});
  expect(JSON.parse(gate.stdout ? await text(gate.stdout) : '')).toEqual({ ok: true, afterAbort: false });
  expect(count('playlist_slides')).toBe(2 * usualRows.length);
});

it('takes a folder that it may not read for no empty one', async () => {
  createPreviousRelease(path('old.db'));
  launch();
  // The launch kept old.db, since the version that imported is still the one running. Without it,
  // new.db holds the only rows, and taking it for missing would lose them.
  rmSync(path('old.db'));
  const before = readFileSync(path('new.db'));
  // Root may read everything, so somebody else has to try.
  chmodSync(folder, 0);
  const gate = program.start(folder, isRoot ? { uid: 65_534 } : {});
  const outcome = JSON.parse(gate.stdout ? await text(gate.stdout) : '');
  // Before the expectations, so that new.db can be read and the folder removed even if one fails.
  chmodSync(folder, 0o700);
  expect(outcome).toMatchObject({ ok: false, reason: 'the database could not be opened; it was left untouched' });
  expect(readFileSync(path('new.db')).equals(before)).toBe(true);
});
