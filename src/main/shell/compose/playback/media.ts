import type { FilesInService } from '../../../db/files/reads/files-in-service';
import { createMediaRoute } from '../../media-route/media-route';
import { createMediaRowReader } from '../../media-route/media-row';
import type { Ground } from '../application/ground';

/** What the windows may be served of this computer's downloads beside the files themselves. */
export interface HeldMedia {
  /** The path of a file's previous version, kept while the new one is fetched. */
  keptCopy(fileId: string): string | null;
  songMember(packageFolder: string, member: string): { readonly path: string } | null;
}

export function composeMediaRoute(
  { shell, product, log }: Ground,
  { getByIds }: FilesInService,
  { keptCopy, songMember }: HeldMedia,
): void {
  const getById = createMediaRowReader({ fileRow: (fileId) => getByIds([fileId])[0] ?? null, keptCopy });
  const { file: fetchFile, isOpen } = shell.media;
  shell.media.handle(product.mediaScheme, createMediaRoute({ getById, songMember, fetchFile, isOpen, log }));
}
