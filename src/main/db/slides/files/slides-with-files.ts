import { isUserMedia } from '../../../../shared/files/access-type';
import { shownMediaName, slideOwnName } from '../../../../shared/files/names/media-title';
import { nonEmptyString } from '../../../../shared/values/json';
import type { Db } from '../../db';
import { THUMBNAIL_JOIN, THUMBNAIL_PATH, THUMBNAIL_URL } from '../../files/thumbnail-join';
import { type FileRow, files, playlistSlides, type SlideRow } from '../../schema';
import { narrowed, type RowOf, rowColumns } from '../../table';
import { type SlideRecord, slideRecord } from '../slide-reads';

const playedFile = narrowed(files, [
  'product_id',
  'variant_id',
  'store_title',
  'product_title',
  'variant_title',
  'filename',
  'extension',
  'media_type',
  'local_path',
  'file_size',
  'duration_seconds',
  'duration_formatted',
  'resolution',
  'preview_local_path',
  'preview_endpoint',
  'access_type',
  'content_removed_at',
  'serve_id',
  'serve_endpoint',
  'report_playback',
  'content_hash',
  'stock_key',
  'r2_key',
  'playback_fault',
]);

type PlayedFileRow = { readonly [Name in keyof RowOf<typeof playedFile>]: RowOf<typeof playedFile>[Name] | null };

/** What is shown of a slide's main file, all null without one. */
interface SlideFile extends PlayedFileRow {
  /** The name to print. */
  readonly fileTitle: string | null;
  readonly fileStatus: FileRow['status'];
  readonly fileProgress: number | null;
  /** The file's own, else the cached one of a picture that is linked and not fetched yet. */
  readonly previewImagePath: string | null;
  readonly thumbnailUrl: string | null;
  /** The thumbnail on this computer, once it is cached. */
  readonly thumbnailPath: string | null;
}

/** A slide with its main file. Its `customTitle` is null where the file's own title shows instead. */
export type SlideWithFile = SlideRecord & SlideFile;

type JoinedRow = SlideRow & SlideFile;

/** The small picture of a linked one, which shows until that is fetched. */
const LINKED_PREVIEW_URL = "json_extract(slide.layers, '$.visual.preview_url')";

const SLIDES_WITH_FILES = `
  SELECT ${rowColumns(playlistSlides, 'slide')}, ${rowColumns(playedFile, 'file')},
    file.status AS fileStatus, file.progress AS fileProgress, file.custom_title AS fileTitle,
    ifnull(file.preview_image_path, linked.local_path) AS previewImagePath,
    ${THUMBNAIL_URL} AS thumbnailUrl, ${THUMBNAIL_PATH} AS thumbnailPath
  FROM playlist_slides AS slide
  LEFT JOIN files AS file ON file.file_id = slide.primary_file_id
  ${THUMBNAIL_JOIN}
  LEFT JOIN image_cache AS linked
    ON linked.remote_url = ${LINKED_PREVIEW_URL} AND linked.status = 'cached'
  WHERE slide.playlist_id = ? ORDER BY slide.position`;

/** A playlist's slides by position, in one query. */
export function slidesWithFiles(db: Db, playlistId: string): SlideWithFile[] {
  return db.statement<[string], JoinedRow>(SLIDES_WITH_FILES).all(playlistId).map(withNames);
}

/** The linked previews of all playlists, which the picture cache keeps. */
export function linkedPreviewUrls(db: Db): string[] {
  return db
    .statement<[], { url: unknown }>(`SELECT DISTINCT ${LINKED_PREVIEW_URL} AS url FROM playlist_slides AS slide`)
    .all()
    .flatMap(({ url }) => (nonEmptyString(url) ? [url] : []));
}

function withNames(row: JoinedRow): SlideWithFile {
  const isOwnMedia = isUserMedia(row.accessType);
  const { customTitle, fileTitle: title, filename } = row;
  return Object.assign(slideRecord(row), {
    customTitle: slideOwnName(customTitle, { isOwnMedia, title, filename }),
    fileTitle: shownMediaName(title, filename),
  });
}
