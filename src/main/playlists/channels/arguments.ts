/*
 * Turns the untyped values that come with a slide into typed ones. Options are read leniently,
 * with null for what can't be read, while a media pick that is unknown or incomplete throws.
 */
import type { MediaPick, StoreLook } from '../../../shared/ipc/playlists';
import type { ServiceRole } from '../../../shared/slides/service-role';
import { choiceOf } from '../../../shared/values/choice';
import { nonEmptyString, recordOf } from '../../../shared/values/json';

// What a window hands over with a slide.

const roleOf = choiceOf(['pre', 'post'], null);

export function readOptions(raw: unknown): { serviceRole: ServiceRole | null; look: StoreLook | null } {
  const { serviceRole, look } = recordOf(raw);
  return { serviceRole: roleOf(serviceRole), look: readLook(look) };
}

/**
 * A look counts only as a whole: if one of the three is absent or not a string, the result is
 * null.
 */
function readLook(raw: unknown): StoreLook | null {
  const { productId, variantId, title } = recordOf(raw);
  const isWhole = typeof productId === 'string' && typeof variantId === 'string' && typeof title === 'string';
  return isWhole ? { productId, variantId, title } : null;
}

/**
 * The result is built from the checked fields alone, so anything else in the input is dropped. A
 * pick of null has no kind and ends as unrecognised.
 */
export function readMediaPick(raw: unknown): MediaPick {
  const { kind, fileId, colour } = recordOf(raw);
  if (kind === 'colour') {
    if (!nonEmptyString(colour)) throw new Error('A colour pick needs a colour');
    return { kind, colour };
  }
  if (kind !== 'file') throw new Error('Unrecognised media pick');
  if (!nonEmptyString(fileId)) throw new Error('A file pick needs a file');
  return { kind, fileId };
}
