import { type JsonRecord, nonEmptyString } from '../../values/json';
import { DEFAULT_CROSSFADE_SECONDS, DEFAULT_POOL_VOLUME } from '../slideshow/defaults';
import type { LegacyCells } from './columns';

/** What a row's three `audio_background` cells mean: at most one of the two is there. */
export interface AudioBackground {
  /** The `visual` drawn behind an audio file. */
  picture: JsonRecord | null;
  /** The bed under whatever the slide shows. */
  bed: JsonRecord | null;
}

export function readAudioBackground(row: LegacyCells): AudioBackground {
  const { audio_background_type: type, audio_background_id: id, audio_background_image_fit: fit } = row;
  switch (type) {
    case null:
    case '':
    case 'none':
      return { picture: null, bed: null };
    case 'image':
    case 'video':
      return { picture: { kind: type, file_id: id, fit: fit ?? 'cover' }, bed: null };
    case 'color':
      // Audio added to a colour slide took the colour into the id's cell.
      return { picture: { kind: 'color', color: id, demoted: true }, bed: null };
    case 'service_music':
    case 'pool':
    case 'stock_pool':
      return { picture: null, bed: packageBed(nonEmptyString(id) ? id : 'all') };
    default:
      // Of a type that nobody knows; kept, so that its reference is not lost.
      return { picture: null, bed: { source: 'file', file_id: id, volume: 1, unknown_type: type } };
  }
}

function packageBed(theme: string): JsonRecord {
  return {
    source: 'pool',
    pool: { theme, piano: false, christmas: false },
    volume: DEFAULT_POOL_VOLUME,
    seam_crossfade_seconds: DEFAULT_CROSSFADE_SECONDS,
    persist_key: null,
  };
}
