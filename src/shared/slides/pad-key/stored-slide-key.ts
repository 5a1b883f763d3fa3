import { poolFromBedConfig } from '../../service-music/selection';
import { nonEmptyString, num, parseJson, recordOf, textOrNull } from '../../values/json';

/**
 * The music key that a stored slide offers the automatic pad. A slideshow has no key of its own but lends its bed's;
 * under a service-music package the pad takes its key from whichever track sounds when the operator moves on.
 */
export interface SlideKeyRow {
  readonly slide_type?: unknown;
  readonly media_type?: unknown;
  readonly music_key?: unknown;
  /** The catalogue's key of the row's file. */
  readonly stock_key?: unknown;
  /** On a slide inside a slideshow: that slideshow. */
  readonly group_id?: unknown;
  readonly group_config?: unknown;
  /** On a slideshow: the catalogue's key of its bed's file. Not a column; added as rows are handed out. */
  readonly bed_key?: unknown;
  /** On a song slide: `key` as recorded, and the slide's `keyOffset`. */
  readonly song?: unknown;
  readonly key_offset?: unknown;
}

type Row = SlideKeyRow | null | undefined;

/** Whether a slide is a picture or a colour; a slideshow is neither, whatever its own file. */
export function isStaticSlide(row: SlideKeyRow): boolean {
  return row.slide_type !== 'group' && (row.slide_type === 'background' || row.media_type === 'image');
}

/** Whether a slide of this kind has no key, even where its row stores one. */
export function isKeylessByType(row: Row): boolean {
  return !row || row.slide_type === 'group' || nonEmptyString(row.group_id) || isStaticSlide(row);
}

/** A slideshow's bed exactly as stored; null when it has none. */
export function storedSlideshowBed(row: Row): unknown {
  if (row?.slide_type !== 'group') return null;
  const { group_config: stored } = row;
  const config = typeof stored === 'string' ? parseJson(stored) : stored;
  return recordOf(recordOf(config).background).audio ?? null;
}

/** Whether the pad after this slideshow waits for the track then playing; also for a selection nobody knows. */
export function bindsPadKeyAtRuntime(row: Row): boolean {
  return poolFromBedConfig(storedSlideshowBed(row)) !== null;
}

/** The key a slideshow lends from its bed. */
export function slideshowBedKey(row: Row): string | null {
  return row?.slide_type === 'group' && !bindsPadKeyAtRuntime(row) ? textOrNull(row.bed_key) : null;
}

/** The key before any transposing. Ask `isKeylessByType` first: this reads the row, not its kind. */
export function padOriginalKey(row: Row): string | null {
  if (row?.slide_type === 'song') return textOrNull(recordOf(row.song).key);
  return textOrNull(row?.music_key) ?? textOrNull(row?.stock_key);
}

/** The whole semitones by which the slide is transposed. */
export function padKeyOffset(row: Row): number {
  const offset = num(row?.slide_type === 'song' ? recordOf(row.song).keyOffset : row?.key_offset) ?? 0;
  return Math.trunc(offset) || 0; // never -0
}
