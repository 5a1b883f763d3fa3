/*
 * Translates a playlist between its stored row and the columns that windows read and write.
 * Reading is lenient, so an ending that isn't known still gives a usable one, while writing throws
 * on a title or ending that can't be held.
 */
import type { Columns } from '../../../shared/ipc/playlists';
import type { FinalAction } from '../../../shared/playback/session-records';
import type { LegacyPlaylistRow } from '../../../shared/playlists/playlist-rows';
import { FINAL_ACTIONS, normaliseFinalAction } from '../../../shared/playlists/stored-choices';
import { choiceOf } from '../../../shared/values/choice';
import { numberOrNull, stringOrNull } from '../../../shared/values/json';
import type { PlaylistPatch } from '../../db/playlists/playlist-part';
import type { PlaylistRow } from '../../db/schema';
import { type ColumnReaders, readColumns } from './read-columns';

/** A playlist as the windows read it. */
export function projectPlaylist(playlist: PlaylistRow): LegacyPlaylistRow {
  return {
    id: playlist.id,
    server_id: playlist.serverId,
    title: playlist.title,
    description: playlist.description,
    thumbnail_file_id: playlist.thumbnailFileId,
    created_at: playlist.createdAt,
    updated_at: playlist.updatedAt,
    last_played_at: playlist.lastPlayedAt,
    last_validated_at: playlist.lastValidatedAt,
    total_duration_seconds: playlist.totalDurationSeconds,
    slide_count: playlist.slideCount ?? 0,
    final_action: normaliseFinalAction(playlist.finalAction),
    first_download_at: playlist.firstDownloadAt,
    default_id: playlist.defaultId,
    default_kind: null,
  };
}

/** What a window may write of a playlist; a value that its column can't hold fails the update. */
const WRITABLE: ColumnReaders<WritablePlaylist> = {
  title: ['title', readTitle],
  description: ['description', stringOrNull],
  thumbnailFileId: ['thumbnail_file_id', stringOrNull],
  lastPlayedAt: ['last_played_at', numberOrNull],
  lastValidatedAt: ['last_validated_at', numberOrNull],
  totalDurationSeconds: ['total_duration_seconds', numberOrNull],
  slideCount: ['slide_count', numberOrNull],
  serverId: ['server_id', stringOrNull],
  finalAction: ['final_action', readFinalAction],
  defaultId: ['default_id', stringOrNull],
};

/**
 * These four are left out, so a window can't set them through an update.
 */
type WritablePlaylist = Omit<PlaylistRow, 'id' | 'createdAt' | 'updatedAt' | 'firstDownloadAt'>;

/**
 * Columns without a reader are dropped: { created_at: 1 } gives an empty patch. Where both
 * spellings come, finalAction wins over final_action.
 */
export function playlistUpdateInput(data: Columns): PlaylistPatch {
  return readColumns(data, WRITABLE);
}

/**
 * Stays a function declaration, since WRITABLE names it while the module is still loading.
 */
function readTitle(value: unknown): string {
  if (typeof value !== 'string') throw new Error('Playlist title is required');
  return value;
}

/**
 * Null as the fallback lets the reader below tell an unknown ending from a chosen one.
 */
const chosenAction = choiceOf(FINAL_ACTIONS, null);

/**
 * Refuses 'stop', which projectPlaylist would show as 'exit' if it were stored.
 */
function readFinalAction(value: unknown): FinalAction {
  const action = chosenAction(value);
  if (!action) throw new Error('A playlist ends with "pause", "exit" or "loop"');
  return action;
}
