import { SONG_PACKAGE_MEDIA_TYPE } from './song-packs';

export type MediaKind = 'video' | 'audio' | 'image';

const EXTENSIONS: Readonly<Record<MediaKind, readonly string[]>> = {
  video: ['mp4', 'mov', 'avi', 'mkv', 'webm', 'm4v'],
  audio: ['mp3', 'wav', 'aac', 'flac', 'ogg', 'm4a'],
  image: ['jpg', 'jpeg', 'png', 'gif', 'webp', 'bmp', 'svg'],
};

const KINDS = new Map(
  (['video', 'audio', 'image'] as const).flatMap((kind) => EXTENSIONS[kind].map((name) => [name, kind] as const)),
);

/** What a file is by its name's ending; null for what is none of the three. */
export const mediaKindOf = (extension: string | null | undefined): MediaKind | null =>
  KINDS.get(extension?.toLowerCase() ?? '') ?? null;

interface KindFacts {
  readonly mediaType: string | null;
  readonly extension: string | null;
}

export const isSongPackage = ({ mediaType }: Pick<KindFacts, 'mediaType'>): boolean =>
  mediaType === SONG_PACKAGE_MEDIA_TYPE;

/** Whether it plays over time, so that it can be heard before it is here. */
export const isStreamable = ({ mediaType, extension }: KindFacts): boolean =>
  [mediaType, mediaKindOf(extension)].some((kind) => kind === 'video' || kind === 'audio');

export const isImageFile = ({ extension }: Pick<KindFacts, 'extension'>): boolean => mediaKindOf(extension) === 'image';
