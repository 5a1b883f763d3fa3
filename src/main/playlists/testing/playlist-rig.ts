import type { SlideKeyAnswer } from '../../../shared/ipc/playlists';
import { createFileRepository } from '../../db/files/file-repository';
import { createPlaylistRepository } from '../../db/playlists/playlist-repository';
import { type FileRow, files as filesTable } from '../../db/schema';
import { insertInto } from '../../db/table';
import { openTestDatabase } from '../../db/testing/open-test-database';
import { createOrderUpkeep } from '../order/order-upkeep';
import type { PlaylistsGround, SlideKeys, SongsInPlaylists } from '../ports';
import { createSlideReports, type SlidesChange } from '../reports/slide-changes';
import { createStoredLog } from '../reports/stored-log';
import { createPlaylistRows } from '../rows/playlist-rows';
import { createPlaylistsService, type PlaylistsServicePorts } from '../service';

export type PlaylistRig = ReturnType<typeof createPlaylistRig>;

/**
 * The playlists over the profile's real database, in memory, with one playlist in it. A test takes from the rig what its
 * module asks for, or has a whole service made.
 */
export function createPlaylistRig() {
  const database = openTestDatabase();
  const { db, ports, log } = database;
  const playlists = createPlaylistRepository(ports);
  const files = createFileRepository(ports);
  const playlistId = playlists.create({ title: 'Sunday' }).id;
  const changes: SlidesChange[] = [];

  const ground: PlaylistsGround = {
    playlists,
    files,
    markFileUsed: files.markUsed,
    transact: db.transaction,
    afterCommit: db.afterCommit,
    clock: ports.clock,
    log: createStoredLog(log, db.afterCommit),
  };
  const order = createOrderUpkeep({ ...ground, repairSlideShapes: () => 0 });
  const reportSlidesChanged = createSlideReports([(change) => changes.push(change)], ground);

  return {
    ...database,
    ...ground,
    files,
    log,
    playlistId,
    order,
    reportSlidesChanged,
    /** What the listeners were told, in turn. */
    changes,
    /** A service on a computer without songs and catalogue, but for what a test gives it. */
    createService: (given: Partial<PlaylistsServicePorts> = {}) =>
      createPlaylistsService({
        ...ground,
        rows: createPlaylistRows({ playlists, files, songs: given.songs ?? noSongs }),
        order,
        reportSlidesChanged,
        songs: noSongs,
        keys: keysOf({}),
        transitionFacts: [],
        validatePlaylist: () => undefined,
        defaultRightChannelLevel: () => null,
        ...given,
      }),
    /** A file of the store on this computer, but for what a test changes. */
    addFile(fileId: string, mediaType: string, given: Partial<FileRow> = {}): string {
      const row = { fileId, productId: 'item', accessType: 'store', status: 'completed', mediaType, ...given } as const;
      db.statement<[object]>(insertInto(filesTable, row)).run(row);
      return fileId;
    },
    /** A card for every title; one that begins with a space goes into the slideshow before it. Answers the ids by title. */
    addCards(...titles: string[]): Record<string, string> {
      const ids: Record<string, string> = {};
      let slideshow: string | null = null;
      for (const [index, title] of titles.entries()) {
        const customTitle = title.trim();
        const isShow = !title.startsWith(' ') && titles[index + 1]?.startsWith(' ');
        const groupId: string | null = title.startsWith(' ') ? slideshow : null;
        const add = isShow ? playlists.addGroupSlide : playlists.addBackgroundSlide;
        const id: string = add({ playlistId, customTitle, groupId }).id;
        if (isShow) slideshow = id;
        ids[customTitle] = id;
      }
      return ids;
    },
    /** The titles of a playlist's slides in their order, those inside a slideshow after a space. */
    titles: (of = playlistId) =>
      playlists.getSlides(of).map(({ customTitle, groupId }) => `${groupId ? ' ' : ''}${customTitle}`),
  };
}

const noSongs: SongsInPlaylists = {
  withViews: (rows) => rows,
  openViews: () => () => null,
  isSongDownload: () => false,
  addSongDownload() {
    throw new Error('not-downloaded');
  },
};

/** The keys of slides, by id; any other slide has none. */
export function keysOf(keys: Readonly<Record<string, string>>): SlideKeys {
  const answer = (key: string | undefined): SlideKeyAnswer =>
    key === undefined ? { kind: 'none' } : { kind: 'key', key };
  return {
    ensureSlideKey: async (slideId) => answer(keys[slideId]),
    ensureKeysForPlaylist: async () => undefined,
  };
}
