import { FILE_MISSING_COPY, playbackFaultLine } from '../../../../../../shared/customer-copy/files';
import type { MediaKind } from '../../../../../../shared/files/media-kinds';
import { hasMediaTitle, shownMediaName } from '../../../../../../shared/files/names/media-title';
import type { LegacyFileRow } from '../../../../../../shared/ipc/user-media';
import { ownPictureUrl } from '../../../../../../shared/playlists/editor/slide-media';
import { choiceOf } from '../../../../../../shared/values/choice';
import { durationWords } from '../../../../../../shared/words/duration-words';
import { formatFileSize } from '../../../../../../shared/words/file-size';
import { UNTITLED } from '../held-products';

export const MEDIA_GLYPHS = { image: 'image', video: 'film', audio: 'music' } as const satisfies Record<
  MediaKind,
  string
>;

/** What an own file is; one that says nothing is taken for a film. */
export const mediaKind = ({ media_type }: Pick<LegacyFileRow, 'media_type'>): MediaKind => readKind(media_type);
const readKind = choiceOf(['image', 'video', 'audio'], 'video');

type Named = Pick<LegacyFileRow, 'custom_title' | 'filename'>;

export const mediaName = ({ custom_title, filename }: Named): string =>
  shownMediaName(custom_title, filename) ?? UNTITLED;

/** What stands under its name: the file's own, where the operator has given it another, and what it is like. */
export function mediaLines(media: LegacyFileRow): readonly string[] {
  const { custom_title, filename, file_size, resolution, duration_formatted, duration_seconds } = media;
  const length = duration_formatted ?? (duration_seconds ? durationWords(duration_seconds) : null);
  const facts = [file_size === null ? null : formatFileSize(file_size), resolution, length].filter(Boolean).join(' · ');
  return [hasMediaTitle(custom_title) && filename ? filename : '', facts].filter(Boolean);
}

/** Why it won't be seen or heard as it should. */
export const mediaIssue = ({ file_missing, playback_fault }: LegacyFileRow): string | null =>
  file_missing ? FILE_MISSING_COPY.short : playbackFaultLine(playback_fault);

/** The small one that the application has made or taken of it; until then, a picture is its own. */
export const mediaPicture = (media: LegacyFileRow): string | null => media.preview_image_path ?? ownPictureUrl(media);

/** By its names and its ending. */
export const findMedia = (media: readonly LegacyFileRow[], query: string): readonly LegacyFileRow[] =>
  media.filter(({ custom_title, filename, extension }) =>
    [custom_title, filename, extension].filter(Boolean).join(' ').toLowerCase().includes(query.toLowerCase()),
  );

export type MediaView = 'list' | 'previews';
export const readMediaView = choiceOf(['previews'], 'list');
