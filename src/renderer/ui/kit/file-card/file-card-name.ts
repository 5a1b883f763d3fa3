import { SONG_PACKAGE_COPY } from '../../../../shared/customer-copy/songs';
import { isSongPackage } from '../../../../shared/files/media-kinds';

/** What a file's card is headed with: the package of a song is a song to the operator, and no file. */
export const fileCardName = ({
  mediaType,
  extension,
  name,
}: {
  readonly mediaType: string | null;
  readonly extension: string | null;
  readonly name: string;
}): { readonly title: string; readonly extension: string | null } =>
  isSongPackage({ mediaType }) ? { title: SONG_PACKAGE_COPY.entry, extension: null } : { title: name, extension };
