import type { LegacyPlaylistRow, PlaylistThumbnail } from '../../../../shared/playlists/playlist-rows';
import type { AddToPlaylistRequest } from '../../shell/ports/add-to-playlist-port';

/** A film that the operator has downloaded, or means to. */
export const addRequest = (more: Partial<AddToPlaylistRequest> = {}): AddToPlaylistRequest => ({
  fileId: 'film',
  title: 'Harvest film',
  mediaType: 'video',
  extension: 'mp4',
  item: {
    kind: 'download',
    productId: 'product',
    variantId: null,
    variantTitle: null,
    productTitle: 'Harvest',
    thumbnail: null,
    filename: 'harvest.mp4',
  },
  ...more,
});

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
  final_action: 'exit',
  first_download_at: null,
  default_id: null,
  default_kind: null,
  first_slide_thumbnail: null,
  ...row,
});
