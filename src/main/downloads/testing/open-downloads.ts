/*
 * Builds a download manager whose database and disk are real, while network, library, probe and
 * clock are small functions that a test can steer. A queued file is granted access, its endpoint
 * is answered with a URL, and the transfer writes the text found under that URL. Tests queue
 * files, hold or let go steps, move the time, and read rows, pushed messages and files back. The
 * maps, the timers and the clock belong to one call of `openDownloads`. Work goes on in later
 * turns, so `settled` or `pass` has to come before its effects are read.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { onTestFinished } from 'vitest';
import { type AccessAnswer, normaliseAccessAnswer } from '../../../shared/store/item-access';
import { contentFromWire, type ItemContent } from '../../../shared/store/item-content';
import { itemFilesFromWire } from '../../../shared/store/item-file';
import { recordOf } from '../../../shared/values/json';
import { createFileRepository } from '../../db/files/file-repository';
import { projectFileRow } from '../../db/files/file-wire';
import type { FileRow } from '../../db/schema';
import { openTestDatabase } from '../../db/testing/open-test-database';
import { createNodeFsPort } from '../../host/disk/node-ports';
import { inTurns } from '../../utils/in-turns';
import { createDownloadManager } from '../manager';
import type { Denial, DownloadPorts, QueueItem } from '../ports';

export const ITEM: QueueItem = {
  productId: 'prod',
  variantId: null,
  type: 'product',
  title: 'Item',
  variantTitle: null,
  thumbnail: null,
  storeId: null,
  storeTitle: null,
  detail: null,
};

/**
 * The download manager over a real database and a real disk. The service serves every file as the text in `served`, at once;
 * what `hold` names waits until it is let go, and `time` goes on only when a test says so.
 */
export function openDownloads(changes: Partial<DownloadPorts> = {}) {
  const database = openTestDatabase();
  const files = createFileRepository(database.ports);
  const root = mkdtempSync(join(tmpdir(), 'downloads-'));
  // The cleanup is registered with the running test, so `openDownloads` must be called from a test
  // or its `beforeEach`.
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const downloadsRoot = join(root, 'downloads');
  const ownMedia = { copies: join(root, 'my-media-copies'), pulled: join(root, 'user-media-downloads') };

  const served = new Map<string, string | Uint8Array | Error>();
  const held = new Map<string, () => void>();
  const pushed: { readonly channel: string; readonly payload: unknown }[] = [];
  const reports: string[] = [];
  const timers = new Set<{ readonly atMs: number; readonly run: () => void }>();
  let nowMs = 1_700_000_000_000;

  /** Passes once the step isn't held, or was let go. */
  const passes = async (step: string): Promise<void> => {
    // The resolver takes the place of the empty function from `hold`, so a step has room for one
    // waiter at a time.
    if (held.has(step)) await new Promise<void>((resolve) => held.set(step, resolve));
  };
  const write = (path: string, text: string | Uint8Array) => {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, text);
  };
  /** A pack lands as one file, which is the pack itself. */
  const land = async (zip: string, folder: string) => {
    write(join(folder, 'text'), readFileSync(zip));
    return { bytes: 7 };
  };
  // Looked up at each request, so a test can put another function here after the manager has been
  // opened.
  const answers = {
    access: (): AccessAnswer => {
      // Rows still in the queue are granted without being named in `served`; the set keeps an id
      // that is in both from being granted twice.
      const fileIds = [...new Set([...served.keys(), ...files.getIncomplete().map(({ fileId }) => fileId)])];
      const granted = fileIds.map((id) => ({ id, access: { endpoints: { download: id } } }));
      return normaliseAccessAnswer({ access: { has_access: true, access: { type: 'free' }, files: granted } });
    },
    content: (): ItemContent => contentFromWire({ content: {} }),
    denial: (): Denial => ({ kind: 'access-denied', problemDetail: null, aliasMap: null }),
    // The access answer gives the id as the endpoint and this gives it back as the URL, so
    // `served` and `hold` can name such a file by its id.
    serve: (fileId: string): unknown => ({ serve: { id: `serve-${fileId}`, url: fileId } }),
  };

  // `changes` is spread last and replaces a port whole: a test that passes `feeds` has to give
  // both of its loaders.
  const ports: DownloadPorts = {
    files,
    projectRow: projectFileRow,
    reports: { queue: ({ event, fileId }) => void reports.push(`${event} ${fileId}`) },
    slides: { markFileSlidesAvailable: () => 0, markFileSlidesMissing: () => 0, markFileSlidesContentRemoved: () => 0 },
    library: {
      registerItem: () => undefined,
      cacheItemDetail: () => undefined,
      cacheContent: () => undefined,
      recalculateDownloadStatus: () => undefined,
      getKeptItemIds: () => [],
      getCachedDetail: () => null,
    },
    transact: database.db.transaction,
    access: {
      async checkAccess() {
        await passes('access');
        return answers.access();
      },
      clearAccessCache: () => undefined,
      classifyDenial: async () => answers.denial(),
    },
    content: { fetchContent: async () => answers.content() },
    http: {
      apiRequest: async (endpoint) => answers.serve(endpoint),
      fetchPreviewUrl: async () => null,
      downloadFile: async (url, path) => write(path, url),
      downloadFileWithCancel(url, path, { onProgress }) {
        let stop: (failure: Error) => void = () => undefined;
        const stopped = new Promise<never>((_, reject) => {
          stop = reject;
        });
        const receive = async () => {
          // Reported before the caller has the handle and before any hold, so a held transfer
          // stands at 50 percent.
          onProgress({ downloadedBytes: 1, totalBytes: 2, percent: 50 });
          // A cancel ends a held transfer here, before anything is written. Once the race is won,
          // a later cancel changes nothing, and the race has already taken care of its rejection.
          await Promise.race([passes(url), stopped]);
          // An `Error` in `served` fails the transfer; without an entry the file holds its own
          // URL.
          const text = served.get(url) ?? url;
          if (text instanceof Error) throw text;
          write(path, text);
          return { totalBytes: text.length, servedBytes: text.length, contentType: null };
        };
        return { completion: receive(), cancel: async () => stop(new Error('Download cancelled')) };
      },
    },
    images: { ensure: async () => null, refreshMany: async () => undefined, resolve: () => null },
    songPackages: {
      landStandard: land,
      landFull: land,
      stemsFolderIn: (folder) => join(folder, 'full'),
      refusalOf: (failure) => (failure instanceof RangeError ? { kind: 'manifest', detail: failure.message } : null),
    },
    feeds: {
      loadStock: async () => null,
      serviceMusic: { load: async () => undefined, getItems: () => [] },
    },
    // Each rename runs through `inItsTurn`, and `applied` counts those where there was a row to
    // replace.
    async moveToNewFiles(aliases, inItsTurn) {
      const entries = Object.entries(recordOf(aliases)).map(([from, to]) => [from, String(to)] as const);
      const moves = await inTurns(entries, ([from, to]) => inItsTurn(from, to, () => replaceRow(from, to)));
      return { applied: moves.filter(Boolean).length, merged: 0, slidesTouched: 0, playlistIds: [], orphanedPaths: [] };
    },
    disk: createNodeFsPort(),
    downloadsRoot,
    ownMedia,
    freeSpaceBytes: () => null,
    probe: { duration: async () => 60 },
    nowMs: () => nowMs,
    after(ms, run) {
      const timer = { atMs: nowMs + ms, run };
      timers.add(timer);
      return () => void timers.delete(timer);
    },
    isAuthenticated: () => true,
    isServiceActive: () => false,
    push: (channel, ...[payload]) => void pushed.push({ channel, payload }),
    log: database.log,
    ...changes,
  };
  const manager = createDownloadManager(ports);

  /** Answers false where there was nothing to replace. */
  function replaceRow(fileId: string, newFileId: string): boolean {
    if (!files.exists(fileId)) return false;
    database.db.transaction(() => {
      // SQLite then checks foreign keys at the commit, so variants can point to the new id before
      // its row exists. The setting ends with the transaction, so it has to be made inside.
      database.sqlite.pragma('defer_foreign_keys = ON');
      files.relinkVariantsForAlias(fileId, newFileId);
      if (files.exists(newFileId)) files.delete(fileId);
      else files.renameForAlias(fileId, newFileId);
    });
    return true;
  }

  /** Lets everything happen that waits for nothing but its turn. */
  const settled = async () => {
    // Gives promises and disk work fifty rounds of the event loop while the clock stands still.
    // Timers armed through `after` don't run here.
    for (let turn = 0; turn < 50; turn += 1) await new Promise((resolve) => setImmediate(resolve));
  };

  return {
    manager,
    ports,
    files,
    database,
    downloadsRoot,
    ownMedia,
    served,
    answers,
    reports,
    log: database.log,
    hold: (...steps: string[]) => steps.forEach((step) => void held.set(step, () => undefined)),
    async letGo(step: string) {
      const go = held.get(step);
      // Removed before the waiter goes on, so later arrivals at the step pass straight through.
      // Letting go a step that isn't held has no effect on it.
      held.delete(step);
      go?.();
      await settled();
    },
    settled,
    async pass(ms: number) {
      // The clock leaps to the end first, and the timers that are due are picked once. One that
      // arms itself again counts from the new time: a 1000 ms timer runs once in a pass of 60,000,
      // not sixty times.
      nowMs += ms;
      for (const timer of [...timers].filter(({ atMs }) => atMs <= nowMs)) {
        timers.delete(timer);
        timer.run();
      }
      await settled();
    },
    /** Queues files of one item, each by its id, which is its name too. */
    async queue(...listed: readonly (string | { readonly id: string; readonly size: number })[]) {
      const wire = listed
        .map((file) => (typeof file === 'string' ? { id: file, size: 100 } : file))
        .map((file) => ({
          ...file,
          filename: `${file.id}.mp4`,
          extension: 'mp4',
          media: { type: 'video' },
          access: { permissions: ['download'] },
        }));
      const answer = await manager.queueDownload(ITEM, itemFilesFromWire(wire));
      await settled();
      return answer;
    },
    row(fileId: string): FileRow {
      const row = files.getById(fileId);
      if (!row) throw new Error(`${fileId} has no row`);
      return row;
    },
    /** Each file by its status. */
    statuses: () =>
      Object.fromEntries(
        database.sqlite
          .prepare<[], { id: string; status: string }>('SELECT file_id AS id, status FROM files ORDER BY rowid')
          .all()
          .map(({ id, status }) => [id, status]),
      ),
    text: (path: string | null) => (path && existsSync(path) ? readFileSync(path, 'utf8') : null),
    write,
    pushesOf: (channel: string) =>
      pushed.filter((push) => push.channel === `download-manager:${channel}`).map(({ payload }) => payload),
  };
}
