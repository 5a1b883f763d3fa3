import type { Columns } from '../../../shared/ipc/playlists';
import type { LegacyPlaylistRow } from '../../../shared/playlists/playlist-rows';
import { numberOrNull } from '../../../shared/values/json';
import type { PlaylistPatch } from '../../db/playlists/playlist-part';
import type { PlaylistRow } from '../../db/schema';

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
    final_action: playlist.finalAction ?? 'pause',
    first_download_at: playlist.firstDownloadAt,
    default_id: playlist.defaultId,
    default_kind: null,
  };
}

/** What a window may write of a playlist: each column with its field in the repository and the reader of its value. */
const WRITABLE: readonly (readonly [column: string, field: keyof PlaylistPatch, read: (value: unknown) => unknown])[] =
  [
    ['title', 'title', readTitle],
    ['description', 'description', readText],
    ['thumbnail_file_id', 'thumbnailFileId', readText],
    ['last_played_at', 'lastPlayedAt', numberOrNull],
    ['last_validated_at', 'lastValidatedAt', numberOrNull],
    ['total_duration_seconds', 'totalDurationSeconds', numberOrNull],
    ['slide_count', 'slideCount', numberOrNull],
    ['server_id', 'serverId', readText],
    ['final_action', 'finalAction', readFinalAction],
    ['default_id', 'defaultId', readText],
  ];

/**
 * A window's update in the repository's names, by either of which a column may come; the repository's own wins. What
 * isn't writable is left out, and a value that the column can't hold fails the update.
 */
export function playlistUpdateInput(data: Columns): PlaylistPatch {
  const patch: PlaylistPatch = {};
  for (const [column, field, read] of WRITABLE) {
    const value = data[field] === undefined ? data[column] : data[field];
    if (value !== undefined) Object.assign(patch, { [field]: read(value) });
  }
  return patch;
}

function readTitle(value: unknown): string {
  if (typeof value !== 'string') throw new Error('Playlist title is required');
  return value;
}

function readText(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

const FINAL_ACTIONS: readonly unknown[] = ['pause', 'exit', 'loop'];

function readFinalAction(value: unknown): unknown {
  if (!FINAL_ACTIONS.includes(value)) throw new Error('A playlist ends with "pause", "exit" or "loop"');
  return value;
}
