/*
 * Checks how a customer's session ends, against settings kept in memory and steps that only write
 * their name into `done`. The settings outlive each call of `open()`, which builds a new session
 * end over them, so a second call within a test plays the next launch. Tests steer a run through
 * `broken` and `cutAt`, then compare the answered names, the steps done and the settings left. The
 * note of an owed wipe passes from one launch to the next through those same settings.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createSessionRepository } from '../session/session-repository';
import { createFakeSealer, createMemorySettings } from '../testing/memory-settings';
import { createSessionEnd } from './session-end';

let settings: ReturnType<typeof createMemorySettings>;
/** What was done, in turn. */
let done: string[];
/** The steps that fail. */
let broken: string[];
/** The step in which the power goes. */
let cutAt: string;
beforeEach(() => {
  cutAt = '';
  done = [];
  broken = [];
  settings = createMemorySettings({
    ...{ 'auth.accessToken': 'a', 'auth.refreshToken': 'r', 'auth.expiresAt': 1, 'auth.scope': 'all' },
    ...{ 'auth.apiBaseUrl': 'https://api', 'auth.tokenStoredAt': 5, 'audio.countIn': 'off' },
    ...{ customer: { id: 'ann' }, stores: [], profileFetchedAt: 1 },
  });
});

function open() {
  const log = createRecordingLog();
  // The name is read against `cutAt` and `broken` when the step runs, not when it is built, so a
  // test can change them after `open()`.
  const step = (name: string) => async () => {
    if (cutAt === name) {
      // Marks the cut as used: the test waits for this word, and the relaunch gets past the same
      // step. The promise below never settles, so the interrupted wipe goes no further.
      cutAt = 'over';
      await new Promise(() => undefined);
    }
    if (broken.includes(name)) throw new Error(`${name} failed`);
    done.push(name);
  };
  const session = createSessionRepository({
    ...{ settings: settings.store, sealer: createFakeSealer(), now: () => 1, randomId: () => 'id', log },
  });
  const clearTables = () => {
    if (broken.includes('tables')) throw new Error('disk full');
    done.push('tables');
  };
  const end = createSessionEnd({
    teardown: { stopPlayback: step('stop'), flushReports: step('flush'), stopReportTimer: step('timer') },
    wipe: {
      ...{ endIncludedPlaylists: step('included'), deleteAllDownloads: step('downloads'), clearTables },
      ...{ clearServiceMusicCache: step('music'), clearImageCaches: step('images'), forgetItemChecks: step('checks') },
    },
    ...{ session, settings: settings.store, log },
  });
  return { ...end, log };
}

it('every step runs, whatever became of those before it, and those that failed are named', async () => {
  broken = ['flush', 'downloads', 'images'];
  const { stopSessionBeforeWipe, wipeLocalData, log } = open();
  expect(await stopSessionBeforeWipe('sign-out')).toEqual(['flush-reports']);
  expect(await wipeLocalData('sign-out')).toEqual(['downloads', 'image-caches']);
  expect(done).toEqual(['stop', 'timer', 'included', 'music', 'checks', 'tables']);
  // The exact comparison also proves that the note of the owed wipe was deleted.
  expect(settings.all()).toEqual({ 'auth.apiBaseUrl': 'https://api', 'auth.tokenStoredAt': 5, 'audio.countIn': 'off' });
  expect(log.lines.at(-1)).toMatchObject({ name: 'auth.wipe.completed', payload: { reason: 'sign-out', failed: 2 } });
});

it('a switch of accounts leaves the tokens to the customer who comes', async () => {
  expect(await open().wipeLocalData('account-switch')).toEqual([]);
  expect(Object.keys(settings.all())).toContain('auth.accessToken');
  expect(Object.keys(settings.all())).not.toContain('customer');
});

it('playlists that could not be deleted are, before anybody else signs in, also after a relaunch', async () => {
  broken = ['tables'];
  const { wipeLocalData, finishOwedWipe } = open();
  // Nothing is owed yet, so this answers true without running a step.
  expect(await finishOwedWipe()).toBe(true);
  expect(await wipeLocalData('sign-out')).toEqual(['tables']);
  expect(await finishOwedWipe()).toBe(false);

  const relaunched = open();
  // The new session end knows of the debt only from the stored note. The array is filled from the
  // left, so `isWipeOwed` is asked before the wipe is tried again.
  expect([relaunched.isWipeOwed(), await relaunched.finishOwedWipe()]).toEqual([true, false]);
  broken = [];
  expect(await relaunched.finishOwedWipe()).toBe(true);
  expect([relaunched.isWipeOwed(), open().isWipeOwed()]).toEqual([false, false]);
});

it('a power cut during any step leaves nothing that the next launch doesn’t delete', async () => {
  const steps = ['included', 'downloads', 'music', 'images', 'checks'];
  for (const step of steps) {
    cutAt = step;
    void open().wipeLocalData('account-switch');
    await vi.waitFor(() => expect(cutAt).toBe('over'));
    // Forgets what was done before the cut: the relaunch has to run all six steps again, not just
    // the rest.
    done = [];
    const relaunched = open();
    expect([relaunched.isWipeOwed(), await relaunched.finishOwedWipe()]).toEqual([true, true]);
    expect(done).toEqual([...steps, 'tables']);
    // An owed wipe is finished as a sign-out, so the tokens go although the interrupted one was a
    // switch.
    expect(Object.keys(settings.all())).not.toContain('auth.accessToken');
  }
});

it('nobody signs in while the note of an ended wipe would have their playlists deleted', async () => {
  const { wipeLocalData, finishOwedWipe } = open();
  const wiping = wipeLocalData('sign-out');
  // The call above ran up to its first await, so the note was already stored. Only later writes
  // meet the full disk, among them the note's deletion.
  settings.disk.isFull = true;
  expect(await wiping).toContain('owed-wipe');
  expect(await finishOwedWipe()).toBe(false);
  settings.disk.isFull = false;
  expect(await finishOwedWipe()).toBe(true);
  expect(open().isWipeOwed()).toBe(false);
});
