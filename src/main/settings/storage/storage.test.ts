/*
 * Registers the storage channels over fakes and asks them by channel name, so the figures, the
 * clearing and the repeated download are tested along with their wiring. `setUp` catches the
 * handlers in a map, and `ask` calls one without arguments. The `state` object is shared with the
 * fakes: a test switches `isServiceActive` itself, while a started download sets `running`, which
 * nothing resets.
 */
import { expect, test } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import type { CompletedBytes } from '../../db/files/reads/file-counts';
import { registerSettingsNamespaces } from './register-settings';

/** Folders by path, with the sizes of their files; a number alone is a file. */
function setUp(disk: Record<string, Record<string, number> | number> = {}, held: CompletedBytes[] = []) {
  const answers = new Map<string, (...args: unknown[]) => unknown>();
  const log = createRecordingLog();
  const state = { isServiceActive: false, running: false };
  registerSettingsNamespaces({
    ipc: {
      handle: (channel, answer) => void answers.set(channel, answer),
      on: () => undefined,
      handleSync: () => undefined,
    },
    files: { getCompletedBytes: () => held },
    pictureBytes: () => 7,
    previewsFolder: '/previews',
    databaseFiles: ['/new.db', '/old.db'],
    disk: {
      async list(folder) {
        // Only a record can be listed; a number or an unknown path answers null, as the port
        // demands.
        const found = disk[folder];
        return typeof found === 'object' ? Object.keys(found) : null;
      },
      async sizeOf(path) {
        // Splits at the last slash: `/previews/item/a` becomes the folder `/previews/item` and the
        // name `a`.
        const [, folder = '', name = ''] = /^(.*)\/([^/]+)$/.exec(path) ?? [];
        // The path itself is looked up first, which finds `/new.db`; a clip is found through its
        // folder.
        const found = disk[path] ?? disk[folder];
        return typeof found === 'object' ? (found[name] ?? null) : (found ?? null);
      },
    },
    downloads: {
      // Answers 2 only for an age of zero days, which shows what the handler asked for.
      cleanupOrphanedPreviews: (days) => ({ deletedCount: days === 0 ? 2 : 0, freedBytes: 30 }),
      getStoreDownloadSummary: () => ({ total: 0, totalBytes: 0, byAccessType: {} }),
      redownloadAllContent() {
        if (state.running) return { started: false, refusal: 'already-running' };
        state.running = true;
        return { started: true, total: 3 };
      },
      getRedownloadStatus: () => null,
      stopRedownloadAll: () => ({ stopping: state.running }),
    },
    // Gives the bound back as the count, so a test can read from `deletedImages` which second was
    // passed.
    prunePictures: (beforeSec) => ({ deleted: beforeSec }),
    nowMs: () => 4000,
    isServiceActive: () => state.isServiceActive,
    appVersion: () => '3.0.0',
    log,
  });
  const lines = () => log.lines.map(({ name, payload }) => [name, payload]);
  return { ask: async (channel: string) => answers.get(`settings:${channel}`)?.(), state, lines };
}

test('tells what the downloads take by kind, and counts only the clips that lie in folders', async () => {
  const row = (accessType: CompletedBytes['accessType'], lapses: 0 | 1 | null, bytes: number) => ({
    accessType,
    lapses,
    bytes,
  });
  // `stray` lies directly among the previews and can't be listed, so its 999 bytes count nowhere.
  // `/old.db` does not exist and adds 0.
  const { ask } = setUp(
    { '/previews': { item: 0, stray: 999, gone: 0 }, '/previews/item': { a: 10, b: 20 }, '/new.db': 100 },
    [
      row('store', 0, 1),
      row(null, 1, 2),
      row('store', 1, 4),
      row('stock', null, 8),
      row('user_media', null, 1000),
      row('store', null, 16),
    ],
  );
  // Library is 1 + 2 + 16, since only a `store` row with `lapses` 1 is a subscription. Cache is
  // the 7 bytes of pictures with clips of 10 and 20. The 1000 bytes of `user_media` are left out,
  // also of the total.
  const parts = { library: 19, subscription: 4, stock: 8, cache: 37, database: 100 };
  expect(await ask('get-storage-stats')).toEqual({ ...parts, total: 168 });
});

test('empties the cache of all that nothing needs, however new', async () => {
  const { ask, lines } = setUp();
  const cleared = { deletedPreviews: 2, deletedImages: 5, freedBytes: 30 };
  expect(await ask('clear-download-cache')).toEqual({ success: true, ...cleared });
  expect(lines()).toEqual([['settings.download-cache.cleared', cleared]]);
});

test('fetches everything again, once at a time and never under a service', async () => {
  const { ask, state, lines } = setUp();
  expect(await ask('stop-redownload')).toEqual({ stopping: false });
  state.isServiceActive = true;
  expect(await ask('redownload-all-content')).toEqual({ started: false, refusal: 'playback-active' });
  state.isServiceActive = false;
  // Starts because the refusal before it never reached `downloads`, so `running` was still false.
  expect(await ask('redownload-all-content')).toEqual({ started: true, total: 3 });
  expect(await ask('redownload-all-content')).toEqual({ started: false, refusal: 'already-running' });
  // A service gives `refused`, but a refusal by `downloads` itself is logged as `requested` with
  // `started` false.
  expect(lines()).toEqual([
    ['settings.redownload-all.stopped', { stopping: false }],
    ['settings.redownload-all.refused', { reason: 'playback-active' }],
    ['settings.redownload-all.requested', { started: true, refusal: null, total: 3 }],
    ['settings.redownload-all.requested', { started: false, refusal: 'already-running', total: 0 }],
  ]);
});
