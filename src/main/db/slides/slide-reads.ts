import type { SlideDocument } from '../../../shared/slides/document';
import { normalise } from '../../../shared/slides/normalise';
import { isObject, nonEmptyString, parseJson } from '../../../shared/values/json';
import type { Db } from '../db';
import { playlistSlides, type SlideRow } from '../schema';
import { rowColumns } from '../table';

/** A stored slide. Every read parses its document anew, so nobody shares one. */
export interface SlideRecord extends Omit<SlideRow, 'layers'> {
  readonly layers: SlideDocument;
}

export interface SlideReads {
  getSlide(slideId: string): SlideRecord | null;
  /** By position: a slideshow's slides follow it. */
  getSlides(playlistId: string): SlideRecord[];
  getGroupChildren(slideshowId: string): SlideRecord[];
  countGroupChildren(slideshowId: string): number;
  /** The slides of any playlist whose main file it is. */
  getSlidesPlaying(fileId: string): SlideRecord[];
  /** The slides of every playlist that hold the song. */
  getSongSlides(songId: string): SlideRecord[];
  /** The playlist's slides that name a song's download in its place, as long as they wait for it. */
  getSongsToCome(playlistId: string): SlideRecord[];
  /** The songs that any slide holds, each once. */
  getSongIds(): string[];
}

// Each finds them by an index: to read all documents for it takes too long.
const SONG_ID = "json_extract(layers, '$.song.songId')";

export function createSlideReads(db: Db): SlideReads {
  const select = (condition: string) => {
    const sql = `SELECT ${rowColumns(playlistSlides)} FROM playlist_slides WHERE ${condition}`;
    return (id: string) => db.statement<[string], SlideRow>(sql).all(id).map(slideRecord);
  };
  const byId = select('id = ?');

  return {
    getSlide: (slideId) => byId(slideId)[0] ?? null,
    getSlides: select('playlist_id = ? ORDER BY position'),
    getGroupChildren: select("group_id = nullif(?, '') ORDER BY position"),
    countGroupChildren: (slideshowId) =>
      db
        .statement<[string], { count: number }>(
          "SELECT count(*) AS count FROM playlist_slides WHERE group_id = nullif(?, '')",
        )
        .get(slideshowId)?.count ?? 0,
    getSlidesPlaying: select('primary_file_id = ?'),
    getSongSlides: select(`${SONG_ID} = ?`),
    getSongsToCome: select(`playlist_id = ? AND ${SONG_ID} = json_extract(layers, '$.song.fileId')`),
    getSongIds: () =>
      db
        .statement<[], { songId: unknown }>(
          `SELECT DISTINCT ${SONG_ID} AS songId FROM playlist_slides WHERE ${SONG_ID} IS NOT NULL`,
        )
        .all()
        .flatMap(({ songId }) => (nonEmptyString(songId) ? [songId] : [])),
  };
}

/** Gives a row, which is the caller's own, its document in place of the text. An imported row's empty group is none. */
export function slideRecord<Row extends Pick<SlideRow, 'layers' | 'groupId'>>(row: Row) {
  const doc = parseJson(row.layers);
  return Object.assign(row, { layers: isObject(doc) ? doc : normalise({}), groupId: row.groupId || null });
}
