import { SONG_PACKAGE_MEDIA_TYPE, songFilesToDownload, songPackKindOf } from '../../../../../shared/files/song-packs';
import type { StoreFile } from '../../../../../shared/ipc/catalogue';
import { type ItemFileFacts, itemFileFacts } from '../../../../../shared/store/item-file';
import { recordOf, textOrNull } from '../../../../../shared/values/json';

/** A file that an item offers. */
export interface OfferedFile extends Omit<ItemFileFacts, 'id' | 'mayDownload'> {
  readonly id: string;
  readonly title: string | null;
  /** Where its clip's address is asked for. */
  readonly previewEndpoint: string | null;
  readonly previewPoster: string | null;
  /** As the service sent it, for the download queue. */
  readonly source: StoreFile;
}

/** What a download of the item takes. A song's package stands for the whole song, whatever the catalogue calls it. */
export const offeredFiles = (files: readonly StoreFile[]): readonly OfferedFile[] =>
  songFilesToDownload(files.flatMap(readFile));

function readFile(source: StoreFile): readonly OfferedFile[] {
  const { id, mayDownload, mediaType, ...facts } = itemFileFacts(source);
  if (id === null) return [];
  const { endpoint, images } = recordOf(source.preview);
  const [image] = Array.isArray(images) ? images : [];
  const offered = {
    ...facts,
    id,
    title: textOrNull(source.title),
    mediaType: songPackKindOf(facts.filename) === 'standard' ? SONG_PACKAGE_MEDIA_TYPE : mediaType,
    previewEndpoint: textOrNull(endpoint),
    previewPoster: textOrNull(image) ?? textOrNull(recordOf(image).url),
    source,
  };
  return [offered];
}

export const fileName = ({ title, filename, id }: Pick<OfferedFile, 'title' | 'filename' | 'id'>): string =>
  title || filename || id;
