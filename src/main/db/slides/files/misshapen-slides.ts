import type { Db } from '../../db';
import { playlistSlides, type SlideRow } from '../../schema';
import { rowColumns } from '../../table';
import { type SlideRecord, slideRecord } from '../slide-reads';

/** A slide whose picture is no picture, or whose sound is one, as its files say; what is null has no known type. */
export interface MisshapenSlide {
  readonly slide: SlideRecord;
  readonly visualType: string | null;
  readonly primaryType: string | null;
}

const member = (path: string) => `json_extract(slide.layers, '$.${path}')`;

const misshapen = (condition: string) => `
  SELECT ${rowColumns(playlistSlides, 'slide')}, shown.media_type AS visualType, heard.media_type AS primaryType
  FROM playlist_slides AS slide
  LEFT JOIN files AS shown ON shown.file_id = ${member('visual.file_id')}
  LEFT JOIN files AS heard ON heard.file_id = ${member('audio.primary.file_id')}
  WHERE ${condition} AND ${member('visual.file_id')} <> '' AND (
    shown.media_type = 'audio' OR heard.media_type IN ('image', 'video')
    OR (shown.media_type = 'video' AND ${member('visual.kind')} = 'image'))
  ORDER BY slide.position`;

const IN_PLAYLIST = misshapen('slide.playlist_id = ?');
const PLAYING_FILE = misshapen('slide.primary_file_id = ?');

/** Those of a playlist, or those of any playlist that play a file. */
export function misshapenSlides(
  db: Db,
  within: { readonly playlistId: string } | { readonly fileId: string },
): MisshapenSlide[] {
  const [sql, id] = 'playlistId' in within ? [IN_PLAYLIST, within.playlistId] : [PLAYING_FILE, within.fileId];
  return db
    .statement<[string], SlideRow & Omit<MisshapenSlide, 'slide'>>(sql)
    .all(id)
    .map(({ visualType, primaryType, ...row }) => ({ slide: slideRecord(row), visualType, primaryType }));
}
