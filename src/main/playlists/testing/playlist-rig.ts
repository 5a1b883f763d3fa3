import { createFileRepository } from '../../db/files/file-repository';
import { createPlaylistRepository } from '../../db/playlists/playlist-repository';
import { type FileRow, files as filesTable } from '../../db/schema';
import { insertInto } from '../../db/table';
import { openTestDatabase } from '../../db/testing/open-test-database';

export type PlaylistRig = ReturnType<typeof createPlaylistRig>;

/** The profile's real database, in memory, with one playlist in it. A test takes from it what its module asks for. */
export function createPlaylistRig() {
  const database = openTestDatabase();
  const { db, ports } = database;
  const playlists = createPlaylistRepository(ports);
  const repository = createFileRepository(ports);
  const used: string[] = [];
  const files = {
    ...repository,
    markUsed(fileId: string) {
      repository.markUsed(fileId);
      used.push(fileId);
    },
  };
  const playlistId = playlists.create({ title: 'Sunday' }).id;

  return {
    ...database,
    playlists,
    files,
    /** The files that were marked as used, in turn. */
    used,
    playlistId,
    transact: db.transaction,
    afterCommit: db.afterCommit,
    clock: ports.clock,
    /** A store's file on this computer, but for what a test changes. */
    addFile(fileId: string, mediaType: string, changes: Partial<FileRow> = {}): string {
      const row = {
        fileId,
        productId: 'item',
        accessType: 'store',
        status: 'completed',
        mediaType,
        ...changes,
      } as const;
      db.statement<[object]>(insertInto(filesTable, row)).run(row);
      return fileId;
    },
    /** The slides of the playlist by title, a slideshow's indented. */
    order: () =>
      playlists.getSlides(playlistId).map(({ customTitle, groupId }) => `${groupId ? '  ' : ''}${customTitle}`),
  };
}
