/*
 * Picks the one slide that stands for a playlist in a list: the first by position that carries an
 * image, a video, primary audio or a song. A single query finds it and also tells, through
 * `isMedia`, which of the two shapes the caller gets.
 */
import type { Db } from '../../db';
import { itemRowid } from '../../item-match';

/** The slide that pictures its playlist in a list; `preview` is a path or an address. */
export type ThumbnailSlide =
  | { readonly kind: 'song'; readonly slideId: string }
  | { readonly kind: 'media'; readonly slideId: string; readonly preview: string | null };

/**
 * Without the `ifnull`, a slide with audio but no visual would compare NULL with 'children' and
 * drop out of the media test.
 */
const VISUAL_KIND = "ifnull(json_extract(slide.layers, '$.visual.kind'), '')";
const IS_MEDIA = `(${VISUAL_KIND} <> 'children'
  AND (${VISUAL_KIND} IN ('image', 'video') OR json_extract(slide.layers, '$.audio.primary') IS NOT NULL))`;
const IS_SONG = "ifnull(json_type(slide.layers, '$.song'), '') = 'object'";

const FIRST_THUMBNAIL = `
  SELECT slide.id AS slideId, ${IS_MEDIA} AS isMedia,
    coalesce(file.preview_image_path, thumbnail.local_path, access.thumbnail_url) AS preview
  FROM playlist_slides AS slide
  LEFT JOIN files AS file ON file.file_id = slide.primary_file_id
  LEFT JOIN access ON access.rowid = ${itemRowid('access', 'file')}
  LEFT JOIN image_cache AS thumbnail
    ON thumbnail.remote_url = access.thumbnail_url AND thumbnail.status = 'cached'
  WHERE slide.playlist_id = ? AND (${IS_MEDIA} OR ${IS_SONG})
  ORDER BY slide.position LIMIT 1`;

/** The first slide with media or a song, a slideshow's own slides among them. */
export function firstThumbnailSlide(db: Db, playlistId: string): ThumbnailSlide | null {
  const row = db
    .statement<[string], { slideId: string; isMedia: 0 | 1; preview: string | null }>(FIRST_THUMBNAIL)
    .get(playlistId);
  if (!row) return null;
  const { slideId, isMedia, preview } = row;
  // A slide with both media and a song counts as media. An empty preview becomes null here.
  return isMedia ? { kind: 'media', slideId, preview: preview || null } : { kind: 'song', slideId };
}
