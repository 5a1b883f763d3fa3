import { createMediaRoute, type MediaRow } from '../media-route/media-route';
import { createMediaRowReader } from '../media-route/media-row';
import type { Ground } from './ground';

/** What the windows may be served of this computer's downloads. */
export interface HeldMedia {
  fileRow(fileId: string): MediaRow | null;
  /** The path of a file's previous version, kept while the new one is fetched. */
  keptCopy(fileId: string): string | null;
  songMember(packageFolder: string, member: string): { readonly path: string } | null;
}

export function composeMediaRoute({ shell, product, heldMedia, log }: Ground): void {
  const getById = createMediaRowReader(heldMedia);
  shell.media.handle(
    product.mediaScheme,
    createMediaRoute({ getById, songMember: heldMedia.songMember, fetchFile: shell.media.file, log }),
  );
}
