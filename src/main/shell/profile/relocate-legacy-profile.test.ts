/*
 * Moves profiles between real temporary folders and checks the outcome, the folders left over and
 * the profile folder in effect. `setUp` makes the files and returns a `move` that can be called
 * again on the same state; the clock, the living processes and, where needed, single disk calls
 * are replaced. Sleeping only advances that clock, so waits are measured without taking time. The
 * cases run from a plain move through refusals and a folder in the way to the lock of another
 * launch.
 */
import {
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, describe, expect, it } from 'vitest';
import { createProfileFiles } from '../../host/disk/profile-files';
import { profileMoveLogLine } from './move-log-line';
import { type ProfileFiles, type RelocationDeps, relocateLegacyProfile } from './relocate-legacy-profile';

const NOW = 1_800_000_000_000;
const folders: string[] = [];
afterEach(() => {
  // `splice(0)` empties the list as it hands the folders over, so the next test doesn't try to
  // remove them again.
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true });
});

/** A real application-data folder; `files` are made in it, the ones ending in "/" as empty folders. */
function setUp(files: readonly string[], deps: Partial<RelocationDeps> = {}, disk: Partial<ProfileFiles> = {}) {
  const appData = mkdtempSync(join(tmpdir(), 'profile-'));
  folders.push(appData);
  for (const file of files) {
    // Cuts off what follows the last slash: `Old/downloads/a.mp4` leaves `Old/downloads/`, and
    // `New/` stays whole. A bare `Old` leaves nothing, so it becomes a file directly in the
    // application-data folder.
    mkdirSync(join(appData, file.replace(/[^/]*$/, '')), { recursive: true });
    if (!file.endsWith('/')) writeFileSync(join(appData, file), file);
  }
  // Stays at `New` unless the move calls `setPath`.
  const profile = { userData: 'New' };
  const clock = { now: NOW };
  const move = () =>
    relocateLegacyProfile({
      app: {
        isPackaged: true,
        name: 'New',
        getPath: () => appData,
        setPath: (_, folder) => {
          // The added 1 drops the separator as well, so the path of the old folder becomes just
          // `Old`.
          profile.userData = folder.slice(appData.length + 1);
        },
      },
      argv: ['app'],
      appVersion: '3.0.0',
      legacyName: 'Old',
      legacyFiles: ['old.db', 'config.json'],
      freshFiles: ['new.db', 'config.json'],
      hasOverride: false,
      isInUse: () => false,
      files: { ...createProfileFiles(), ...disk },
      pid: 1,
      now: () => clock.now,
      // Process 1 is this launch and 2 another one that lives; any other holder of a lock, such as
      // 9, counts as dead.
      isAlive: (pid) => pid === 1 || pid === 2,
      sleep: (ms) => {
        clock.now += ms;
      },
      randomId: () => 'mine',
      ...deps,
    });
  return { appData, profile, clock, move, left: () => readdirSync(appData).sort() };
}

/**
 * Carries its `code` the way Node's file errors do. Returning `never`, the function fits in place
 * of any disk call.
 */
function failing(code: string): () => never {
  return () => {
    throw Object.assign(new Error(code), { code });
  };
}

it('moves the whole folder and leaves a link, so that the next launch has nothing to do', () => {
  const { appData, move, left, profile } = setUp(['Old/old.db', 'Old/downloads/a.mp4', 'New/']);
  expect(move()).toEqual({ kind: 'moved', setAside: null, markerError: null, linkError: null });
  expect(left()).toEqual(['New', 'Old']);
  expect(readdirSync(join(appData, 'New')).sort()).toEqual(['downloads', 'old.db', 'profile-moved.json']);
  expect(lstatSync(join(appData, 'Old')).isSymbolicLink()).toBe(true);
  // Both sides are resolved, since the temporary folder may itself be reached through a link.
  expect(realpathSync(join(appData, 'Old'))).toBe(realpathSync(join(appData, 'New')));
  expect(JSON.parse(readFileSync(join(appData, 'New/profile-moved.json'), 'utf8'))).toEqual({
    from: join(appData, 'Old'),
    to: join(appData, 'New'),
    movedAt: NOW,
    appVersion: '3.0.0',
  });
  // `Old` is a link by now, which is how the second run knows that there is nothing left to move.
  expect(move()).toEqual({ kind: 'skipped', reason: 'legacy-is-link' });
  expect(profile.userData).toBe('New');
});

describe('nothing is touched', () => {
  // Looking at a path or making the lock throws, so these cases get their reason only if they are
  // decided before the disk is touched.
  const noDisk = { lstat: failing('EIO'), createExclusive: failing('EIO') };
  it.each<[string, Partial<RelocationDeps>]>([
    ['no-predecessor', { legacyName: null }],
    ['not-packaged', { app: { isPackaged: false, name: 'New', getPath: failing('EIO'), setPath: failing('EIO') } }],
    ['override', { hasOverride: true }],
    ['squirrel-hook', { argv: ['app', '--squirrel-updated', '3.0.0'] }],
    ['same-folder', { legacyName: 'New' }],
  ])('without looking: %s', (reason, deps) => {
    expect(setUp(['Old/old.db'], deps, noDisk).move()).toEqual({ kind: 'skipped', reason });
  });

  // The second row's `Old` is a file and so no legacy folder at all. A folder counts as a profile
  // only with one of the `legacyFiles` in it, which `notes.txt` isn't; on the new side, the marker
  // or a fresh file is enough to stop the move.
  it.each([
    ['no-legacy', []],
    ['no-legacy', ['Old']],
    ['no-legacy-profile', ['Old/notes.txt']],
    ['fresh-populated', ['Old/old.db', 'New/profile-moved.json']],
    ['fresh-populated', ['Old/old.db', 'New/config.json']],
  ])('%s: %o', (reason, files) => {
    const { move, left } = setUp(files);
    const before = left();
    expect(move()).toEqual({ kind: 'skipped', reason });
    // Comparing the whole listing also shows that no lock file stays behind.
    expect(left()).toEqual(before);
  });
});

describe('a folder in the way', () => {
  it('that holds only caches is set aside', () => {
    const { appData, move, left } = setUp(['Old/old.db', 'New/Cache/x']);
    const setAside = join(appData, `New.pre-move-${NOW}`);
    expect(move()).toMatchObject({ kind: 'moved', setAside });
    // The `Old` in this list is the link that the move left in place of the folder.
    expect(left()).toEqual(['New', `New.pre-move-${NOW}`, 'Old']);
  });

  it('is put back when the move fails', () => {
    const { rename } = createProfileFiles();
    const { appData, move, left, profile } = setUp(
      ['Old/old.db', 'New/Cache/x'],
      {},
      {
        // Refuses only the move of `Old`; setting `New` aside and putting it back start from other
        // paths and reach the real rename.
        rename: (from, to) => (from.endsWith('Old') ? failing('EXDEV')() : rename(from, to)),
      },
    );
    expect(move()).toEqual({ kind: 'deferred', code: 'EXDEV', userData: join(appData, 'Old') });
    expect(left()).toEqual(['New', 'Old']);
    expect(readdirSync(join(appData, 'New'))).toEqual(['Cache']);
    // The old folder never moved, so this launch has to go on working in it.
    expect(profile.userData).toBe('Old');
  });

  it('that is no folder defers the move', () => {
    const { appData, move } = setUp(['Old/old.db', 'New']);
    expect(move()).toMatchObject({ code: 'fresh-unexpected' });
    rmSync(join(appData, 'New'));
    // The link leads nowhere: a check that followed it would find nothing and take the place for
    // free.
    symlinkSync('elsewhere', join(appData, 'New'));
    expect(move()).toMatchObject({ code: 'fresh-unexpected' });
  });
});

it.each([
  ['EBUSY', 3],
  ['ENOENT', 1],
])('tries a rename refused with %s %i times', (code, tries) => {
  let tried = 0;
  const { move, clock } = setUp(
    ['Old/old.db'],
    {},
    {
      rename: () => {
        tried += 1;
        failing(code)();
      },
    },
  );
  expect(move()).toMatchObject({ kind: 'deferred', code });
  // Pauses of 100 ms lie only between tries, so three tries take 200 ms and a single one takes
  // none.
  expect([tried, clock.now - NOW]).toEqual([tries, (tries - 1) * 100]);
});

it('counts as moved without its marker and its link', () => {
  // Both steps fail after the folder has reached its new place, so their codes are reported beside
  // a move that still counts, and the log line becomes a warning.
  const { move } = setUp(['Old/old.db'], {}, { writeFile: failing('ENOSPC'), link: failing('EPERM') });
  const outcome = move();
  expect(outcome).toEqual({ kind: 'moved', setAside: null, markerError: 'ENOSPC', linkError: 'EPERM' });
  expect(profileMoveLogLine(outcome).level).toBe('warn');
});

describe('beside another launch', () => {
  const LOCK = 'New.profile-move.lock';

  // A lock is stale once its age exceeds 60,000 ms. At 60,001 it is taken over at once; at exactly
  // 60,000 it takes one pause of 50 ms to get past the limit. A dead holder needs no wait, however
  // fresh the lock.
  it.each([
    ['of a dead one', { pid: 9, at: NOW }, 0],
    ['that is too old', { pid: 2, at: NOW - 60_001 }, 0],
    ['that gets too old', { pid: 2, at: NOW - 60_000 }, 50],
  ])('takes over a lock %s', (_, holder, waitedMs) => {
    const { appData, move, clock, left } = setUp(['Old/old.db']);
    writeFileSync(join(appData, LOCK), JSON.stringify(holder));
    expect(move().kind).toBe('moved');
    expect(clock.now - NOW).toBe(waitedMs);
    expect(left()).toEqual(['New', 'Old']);
  });

  it('waits ten seconds for a lock, then runs in the old folder', () => {
    const { appData, move, clock, left } = setUp(['Old/old.db']);
    writeFileSync(join(appData, LOCK), JSON.stringify({ pid: 2, at: NOW }));
    expect(move()).toMatchObject({ kind: 'deferred', code: 'locked' });
    // That is 200 pauses of 50 ms, each followed by another try.
    expect(clock.now - NOW).toBe(10_000);
    // The lock still belongs to the other launch, so giving up must not remove it.
    expect(left()).toContain(LOCK);
  });

  it('writes into its own lock when it took it, not when it began to wait', () => {
    let body = '';
    const { appData, move } = setUp(['Old/old.db'], {
      // Asked while the lock is held, which gives the test a moment to read the file.
      isInUse: () => {
        body = readFileSync(join(appData, LOCK), 'utf8');
        return false;
      },
    });
    writeFileSync(join(appData, LOCK), JSON.stringify({ pid: 2, at: NOW - 60_000 }));
    expect(move().kind).toBe('moved');
    // The first try at `NOW` fails, as the other lock is exactly 60,000 ms old. The second comes
    // 50 ms later and writes its own time.
    expect(JSON.parse(body)).toEqual({ pid: 1, at: NOW + 50, nonce: 'mine' });
  });

  it('judges an unreadable lock by its time on the disk', () => {
    const { lstat } = createProfileFiles();
    const { appData, move } = setUp(
      ['Old/old.db'],
      {},
      {
        // The test's clock has nothing to do with real time, so the file's own date would say
        // nothing about its age; this one puts it 60,001 ms back.
        lstat: (path) =>
          path.endsWith('.lock') ? Object.assign(lstatSync(path), { mtimeMs: NOW - 60_001 }) : lstat(path),
      },
    );
    // Doesn't parse as JSON, so it yields neither a process nor a time.
    writeFileSync(join(appData, LOCK), '{');
    expect(move().kind).toBe('moved');
  });

  it('finds that the other one has moved the folder', () => {
    const { appData, move } = setUp(['Old/old.db'], {
      // Plays the other launch during the first pause: it finishes, drops its lock and leaves its
      // marker in `New`. The next try gets the lock, so the move has to look at the folders again
      // before it touches `Old`.
      sleep: () => {
        rmSync(join(appData, LOCK));
        mkdirSync(join(appData, 'New'));
        writeFileSync(join(appData, 'New/profile-moved.json'), '');
      },
    });
    writeFileSync(join(appData, LOCK), JSON.stringify({ pid: 2, at: NOW }));
    expect(move()).toEqual({ kind: 'skipped', reason: 'raced' });
  });

  it('leaves a folder in use alone', () => {
    const { move, left } = setUp(['Old/old.db'], { isInUse: () => true });
    const outcome = move();
    expect(profileMoveLogLine(outcome)).toEqual({
      level: 'warn',
      name: 'shell.profile-move.deferred',
      payload: { code: 'in-use', profile: 'Old' },
    });
    // Neither the lock nor a new folder remains.
    expect(left()).toEqual(['Old']);
  });
});
