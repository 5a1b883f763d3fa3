import type { SongPackage } from '../package/manifest';

/** A song's own credits, first line first; none for a song without a CCLI number. */
export function creditDetailLines({ ccli, copyright }: Pick<SongPackage, 'ccli' | 'copyright'>): string[] {
  const number = ccli?.trim();
  return number ? [`CCLI Song # ${number}`, copyright?.trim() || 'All rights reserved'] : [];
}
