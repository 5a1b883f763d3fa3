/*
 * Supplies minimal song packs, aliases, previews, service music and stock refresh for tests of the
 * queue. Pack rows still go through a transfer, an unpacking step and completion, and aliases
 * still change the database; the other parts answer empty results and touch nothing.
 */
import { resolveAliasId } from '../../../shared/files/file-aliases';
import { songFilesToDownload } from '../../../shared/files/song-packs';
import { isObject } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import type { TestDatabase } from '../../db/testing/open-test-database';
import type { DownloadParts, RowKind, SongPackSteps } from '../parts';

/** Parts that do as little as a test of the queue needs: packs land as one file, and a replacement only renames its row. */
export function plainParts(files: FileRepository, { db, sqlite }: Pick<TestDatabase, 'db' | 'sqlite'>): DownloadParts {
  // Answers how many rows were changed, which `apply` adds up. An old id without a row, or a new
  // id that isn't a string, counts 0. Where the new id already has a row, the old one is deleted
  // and its variants aren't relinked here.
  const replace = (fileId: string, newFileId: unknown): number => {
    if (typeof newFileId !== 'string' || !files.exists(fileId)) return 0;
    if (files.exists(newFileId)) return files.delete(fileId);
    return db.transaction(() => {
      // Lets the variants name the new id before the row is renamed. It has to be set inside the
      // transaction, since it ends with it.
      sqlite.pragma('defer_foreign_keys = ON');
      files.relinkVariantsForAlias(fileId, newFileId);
      return files.renameForAlias(fileId, newFileId);
    });
  };
  return {
    songPacks: (steps) => ({
      kind: packKind(steps),
      filesToQueue: (_, listed) => songFilesToDownload(listed),
      extrasTarget: () => null,
    }),
    aliases: () => ({
      resolveId: resolveAliasId,
      apply(aliases) {
        const entries = isObject(aliases) ? Object.entries(aliases) : [];
        return { applied: entries.reduce((count, [from, to]) => count + replace(from, to), 0) };
      },
    }),
    previews: () => ({
      cachePreviewAssets: async () => undefined,
      recachePreviewAssets: async () => undefined,
      deleteCorruptPreview: () => ({ success: true, deleted: false }),
      cleanupOrphanedPreviews: () => ({ deletedCount: 0, freedBytes: 0 }),
    }),
    serviceMusic: () => ({
      noteQueued: () => undefined,
      noteProgress: () => undefined,
      noteComplete: () => undefined,
    }),
    stockRefresh: () => ({
      refreshChangedFiles: async () => [],
      currentRun: () => null,
      noteLanded: () => undefined,
    }),
  };
}

const packKind = (steps: SongPackSteps): RowKind => ({
  isFolder: true,
  pathIn: (folder, { id }) => `${folder}/${id}`,
  refreshedPath: (localPath) => localPath,
  retryPath: (row, folder) => `${folder}/${row.fileId}`,
  bytesNeeded: (bytes) => 2 * bytes,
  // With no size expected, the search for truncated files at launch passes these rows over.
  bytesExpected: () => null,
  bytesOnDisk: () => null,
  async start(row, url) {
    const path = row.localPath ?? '';
    const served = await steps.transfer(row, url, path);
    steps.emitProgress(row, served.totalBytes, served.totalBytes, 95, 'unpacking');
    await Promise.resolve();
    // The kept copy is retired before `complete` runs, since the call is evaluated as its
    // argument.
    steps.complete(row.fileId, served.totalBytes, served, steps.retireKeptCopy(row.fileId, path));
  },
  deletedWith: () => [],
});
