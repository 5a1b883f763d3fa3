import type { LegacyPlaylistRow, PlaylistThumbnail } from '../playlists/playlist-rows';

/** A playlist as the main process lists it, by default an empty one named by its id. */
export const playlistRow = (
  row: Partial<LegacyPlaylistRow> & Pick<LegacyPlaylistRow, 'id'>,
): LegacyPlaylistRow & { readonly first_slide_thumbnail: PlaylistThumbnail | null } => ({
  server_id: null,
  title: row.id,
  description: null,
  thumbnail_file_id: null,
  created_at: 0,
  updated_at: 0,
  last_played_at: null,
  last_validated_at: null,
  total_duration_seconds: null,
  slide_count: 0,
  final_action: 'pause',
  first_download_at: null,
  default_id: null,
  default_kind: null,
  first_slide_thumbnail: null,
  ...row,
});
