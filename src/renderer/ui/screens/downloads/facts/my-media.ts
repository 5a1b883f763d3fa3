/*
 * Words and keys for the operator's own media: row keys, names, sizes in the app, warnings and a
 * glyph. The helpers are pure, and the lines about size share one sum, so the folder and the
 * storage line agree for the same list.
 */
import { playbackFaultLine } from '../../../../../shared/customer-copy/files';
import type { MyMediaHeldItem } from '../../../../../shared/ipc/user-media';
import { counted } from '../../../../../shared/words/counted';
import { formatFileSize } from '../../../../../shared/words/file-size';
import { MY_MEDIA_COPY } from '../copy';

type Media = readonly MyMediaHeldItem[];

/**
 * The colon and id keep a row's key distinct from 'my-media', the key of the folder itself.
 */
export const mediaKeyOf = ({ fileId }: Pick<MyMediaHeldItem, 'fileId'>): string => `my-media:${fileId}`;
/**
 * With `||` an empty name also falls back to the file id; `??` would leave the row without a
 * title.
 */
export const mediaNameOf = ({ name, fileId }: Pick<MyMediaHeldItem, 'name' | 'fileId'>): string => name || fileId;

/**
 * The sum starts at 0, so an empty list is formatted as zero bytes instead of throwing.
 */
const bytesInApp = (media: Media): string => formatFileSize(media.reduce((total, item) => total + item.inAppBytes, 0));

export const mediaFolderLine = (media: Media): string =>
  `${counted(media.length, 'item')} · ${bytesInApp(media)} in the app`;
export const mediaStorageLine = (media: Media): string => `${bytesInApp(media)} used in the app`;
export const savedInAppLine = ({ inAppBytes }: MyMediaHeldItem): string =>
  `Saved in the app, ${formatFileSize(inAppBytes)}`;

/** What the operator has to know before they rely on it. */
export const mediaWarnings = ({ playbackFault }: MyMediaHeldItem, isOriginalGone: boolean): readonly string[] =>
  [playbackFaultLine(playbackFault), isOriginalGone ? MY_MEDIA_COPY.originalGone : null].filter(
    (line) => line !== null,
  );

/** In the place of a picture that isn't there. */
export const mediaGlyph = (mediaType: string | null): string =>
  mediaType === 'audio' ? 'music' : mediaType === 'image' ? 'image' : 'film';
