/*
 * Creates, reads, changes, deletes and duplicates playlists, answering in the row shape that the
 * windows use. Creating and duplicating share one inner step, and both wrap it in a transaction.
 * Duplicating then copies the slides, which yields a map from old to new ids, and uses that map to
 * carry over the connectors. Reconciling comes last inside the transaction, validation after it.
 */
import type { contract } from '../../shared/ipc';
import type { ResultOf } from '../../shared/ipc/define';
import type { Columns } from '../../shared/ipc/playlists';
import type { LegacyPlaylistRow } from '../../shared/playlists/playlist-rows';
import { textOrNull } from '../../shared/values/json';
import { inTurns } from '../utils/in-turns';
import { listThumbnail } from './facts/list-thumbnail';
import type { OrderUpkeep } from './order/order-upkeep';
import type { PlaylistsGround, SongsInPlaylists } from './ports';
import { playlistUpdateInput, projectPlaylist } from './rows/playlist-row';
import type { PlaylistRows } from './rows/playlist-rows';
import { copyOf } from './slides/place-slides';

/**
 * Ties an answer to the IPC contract, so a change there shows up here as a type error.
 */
type Answer<Member extends keyof typeof contract.playlists> = ResultOf<(typeof contract.playlists)[Member]>;

/** Playlists as a whole. A read of one that isn't there answers null. */
export interface WholePlaylists {
  create(data: Columns): LegacyPlaylistRow;
  getById(playlistId: string): LegacyPlaylistRow | null;
  /** The one changed last comes first. */
  getAll(): Promise<Answer<'getAll'>>;
  getWithSlides(playlistId: string): Answer<'getWithSlides'>;
  /** Changes what the columns name. */
  update(playlistId: string, data: Columns): LegacyPlaylistRow | null;
  /** False when there was none. */
  delete(playlistId: string): boolean;
  /** A local copy with its slides and connectors: it isn't the account's playlist, nor an included one. */
  duplicatePlaylist(playlistId: string, overrides: Columns): LegacyPlaylistRow;
  markPlayed(playlistId: string): void;
  /** The operator did something with it. */
  markEngaged(playlistId: string): { success: true };
}

export interface WholePlaylistPorts extends Pick<PlaylistsGround, 'playlists' | 'transact' | 'clock'> {
  readonly rows: Pick<PlaylistRows, 'rowsWithTransitions'>;
  readonly songs: Pick<SongsInPlaylists, 'openViews'>;
  readonly reconcilePlaylistOrder: OrderUpkeep['reconcilePlaylistOrder'];
  readonly validatePlaylist: (playlistId: string, force: boolean) => unknown;
}

export function createWholePlaylists(ports: WholePlaylistPorts): WholePlaylists {
  const { playlists, transact, clock, rows } = ports;
  const getById = (playlistId: string) => {
    const playlist = playlists.getById(playlistId);
    return playlist && projectPlaylist(playlist);
  };

  // Opens no transaction itself: it makes two writes, so its callers must wrap it in `transact`.
  function create(title: string, description: string | null): LegacyPlaylistRow {
    const { id } = playlists.create({ title, description });
    playlists.markFirstDownload(id);
    return existing(id);
  }

  // For playlists that must be there, such as one just created; `getById` answers null instead.
  function existing(playlistId: string): LegacyPlaylistRow {
    const playlist = getById(playlistId);
    if (!playlist) throw new Error('Playlist not found');
    return playlist;
  }

  function copySlides(fromId: string, toId: string): void {
    // From the id of each source slide to the id of its copy. Null is never set as a key, so
    // looking up the group of a slide outside any slideshow finds nothing.
    const copies = new Map<string | null, string>();
    playlists.addSlides(toId, (add) => {
      for (const slide of playlists.getSlides(fromId)) {
        const { position, serviceRole } = slide;
        // Relies on a slideshow being listed before its children. A child met first would find no
        // copy of its group and end up outside the slideshow.
        const groupId = copies.get(slide.groupId) ?? null;
        // Position and role are kept here, unlike when a single slide is duplicated, because the
        // whole playlist is reproduced.
        copies.set(slide.id, add({ ...copyOf(slide), position, serviceRole, groupId, skipRoleRules: true }).id);
      }
    });
    // Runs after all slides are added, when the map is complete.
    for (const transition of playlists.getTransitionsByPlaylist(fromId)) {
      const fromSlideId = copies.get(transition.fromSlideId);
      // A connector belongs to the slide it leaves from, so it is moved over to that slide's copy;
      // one whose slide wasn't copied is dropped.
      if (fromSlideId) playlists.setTransition({ ...transition, playlistId: toId, fromSlideId });
    }
  }

  return {
    create(data) {
      const title = trimmed(data.title);
      // Catches a title that is missing, not a string, or only spaces.
      if (!title) throw new Error('Playlist title is required');
      return transact(() => create(title, trimmed(data.description)));
    },
    getById,
    async getAll() {
      // Opened once and shared by the thumbnails of all playlists in this call.
      const songs = { viewOf: ports.songs.openViews() };
      const pictures = new Map(
        await inTurns(playlists.getAll(), ({ id }) => [id, listThumbnail(id, { playlists, songs })]),
      );
      // Read anew: meanwhile, some may have been changed or deleted.
      return playlists.getAll().map((playlist) => ({
        ...projectPlaylist(playlist),
        first_slide_thumbnail: pictures.get(playlist.id) ?? null,
      }));
    },
    getWithSlides(playlistId) {
      // A missing playlist answers null, and its slides are then not read.
      const playlist = getById(playlistId);
      return playlist && { ...playlist, slides: rows.rowsWithTransitions(playlistId) };
    },
    update(playlistId, data) {
      const playlist = playlists.update(playlistId, playlistUpdateInput(data));
      return playlist && projectPlaylist(playlist);
    },
    delete(playlistId) {
      // Looked up before the delete, since this is what the answer rests on.
      const exists = playlists.getById(playlistId) !== null;
      playlists.delete(playlistId);
      return exists;
    },
    duplicatePlaylist(playlistId, { title, description }) {
      const source = playlists.getById(playlistId);
      if (!source) throw new Error('Playlist not found');
      // Creation, slides, connectors and order are stored together, so a failure in any of them
      // leaves no half-made copy.
      const copyId = transact(() => {
        // Without a title, a source called Sunday becomes "Sunday (copy)". A description left
        // undefined keeps the source's, while null clears it.
        const { id } = create(
          trimmed(title) ?? `${source.title} (copy)`,
          description === undefined ? source.description : textOrNull(description),
        );
        playlists.update(id, { finalAction: source.finalAction ?? 'pause' });
        copySlides(playlistId, id);
        // Needs the copied slides in place, so it follows `copySlides`.
        ports.reconcilePlaylistOrder(id);
        return id;
      });
      // Runs once the copy is stored, so a failure here doesn't undo it. The playlist is read only
      // afterwards, for the answer.
      ports.validatePlaylist(copyId, true);
      return existing(copyId);
    },
    // `void` discards the updated playlist, so the caller gets nothing back, even for an unknown
    // id.
    markPlayed: (playlistId) => void playlists.update(playlistId, { lastPlayedAt: clock() }),
    markEngaged(playlistId) {
      playlists.markFirstDownload(playlistId);
      return { success: true };
    },
  };
}

/**
 * Anything but a string counts as not given, so a number as title is treated like a missing one.
 */
function trimmed(value: unknown): string | null {
  return typeof value === 'string' ? textOrNull(value.trim()) : null;
}
