import { isObject, type JsonRecord, parseJson, recordOf } from '../../../shared/values/json';
import type { PlaylistPayload } from '../payload/write-playlist';

/** What the operator has made of a playlist, as text: it stays the same while the files come that the playlist names. */
export function whatIsMade({ name, data: { slides, transitions, final_action } }: PlaylistPayload): string {
  return JSON.stringify([name, final_action, slides.map(madeOfSlide), transitions], withoutFiles);
}

/** The columns tell all that is made of a slide, but for a song. */
function madeOfSlide({ layers, layer_refs, ...columns }: JsonRecord): JsonRecord {
  const { song } = recordOf(read(layers));
  return song ? { ...columns, song, layer_refs } : columns;
}

/** Each file goes by what names it on any computer; an arrangement's name isn't the playlist's. */
function withoutFiles(key: string, value: unknown): unknown {
  if (key === 'file_id' || key === 'backgroundId' || key === 'sourceName') return undefined;
  if (key === 'group_config' || key === 'auto_pad_config') return read(value);
  return isObject(value) && REFERENCES.includes(value.type) ? (value.hash ?? value.file_id) : value;
}

const read = (text: unknown) => (typeof text === 'string' ? parseJson(text) : text);

const REFERENCES: readonly unknown[] = ['store', 'stock', 'user_file'];
