import { audioOf, type SlideDocument } from '../../../shared/slides/document';
import { canonicalJson, isObject, textOrNull } from '../../../shared/values/json';

/** What sounds under a slide, as far as it gives a pad its key: the level and the crossfade don't. */
export interface BedSound {
  /** Equal for two documents whose beds play the same. */
  readonly identity: string;
  /** One file gives the slideshow a key by which it is entered; a package has one only as it plays. */
  readonly isFile: boolean;
}

/** Null for a slide without a bed. */
export function bedSoundOf(doc: SlideDocument): BedSound | null {
  const { source = null, file_id, pool } = audioOf(doc).background ?? {};
  const fileId = textOrNull(file_id);
  const selection = isObject(pool) ? pool : null;
  if (fileId === null && selection === null) return null;
  return { identity: canonicalJson([source, fileId, selection]), isFile: selection === null };
}
