import { isDeepStrictEqual } from 'node:util';
import type { GroupBackground, PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { type KeptCopy, type NamedFile, namedMedia, playedFrom } from '../../prepare/files';

/** One of the operator's own files as it can be played from now on, in all that a queued slide tells of it. */
export interface FileNow {
  readonly fileId: string;
  /** Where slides play it from, and where those that show or sound it beside their own file do. */
  readonly playedUrl: string;
  readonly namedUrl: string;
  readonly thumbnailUrl: string | null;
  readonly durationSeconds: number | null;
}

/** Null for one that isn't here. */
export function fileNow(file: NamedFile | undefined, keptCopy: KeptCopy): FileNow | null {
  const playedUrl = file && playedFrom(file, keptCopy);
  if (!playedUrl) return null;
  const { fileId, durationSeconds } = file;
  const { mediaUrl: namedUrl, thumbnailUrl = null } = namedMedia(fileId, file);
  return { fileId, playedUrl, namedUrl, thumbnailUrl, durationSeconds };
}

/** The slide with the file as it is now, wherever it names it; the very same slide where that changes nothing. */
export function withFileNow(slide: PreparedSlide, file: FileNow): PreparedSlide {
  const { fileId, playedUrl, namedUrl, thumbnailUrl, durationSeconds } = file;
  const { audioBackdrop: backdrop, audioBackground: bed } = slide;
  const changes = {
    ...(slide.fileId === fileId && { mediaUrl: playedUrl, thumbnailUrl, fileDurationSeconds: durationSeconds }),
    ...(backdrop &&
      backdrop.kind !== 'color' &&
      backdrop.fileId === fileId && { audioBackdrop: { ...backdrop, mediaUrl: namedUrl, thumbnailUrl } }),
    ...(bed?.fileId === fileId && { audioBackground: { ...bed, mediaUrl: namedUrl } }),
  };
  const changed =
    slide.slideType === 'group'
      ? { ...slide, ...changes }
      : { ...slide, ...changes, groupBackground: sharedNow(slide.groupBackground, file) };
  return isDeepStrictEqual(changed, slide) ? slide : changed;
}

function sharedNow(shared: GroupBackground | null, { fileId, playedUrl: mediaUrl, thumbnailUrl }: FileNow) {
  if (!shared) return null;
  const { visual, audio } = shared;
  return {
    visual: visual.fileId === fileId ? { ...visual, mediaUrl, thumbnailUrl } : visual,
    audio: audio && 'fileId' in audio && audio.fileId === fileId ? { ...audio, mediaUrl } : audio,
  };
}
