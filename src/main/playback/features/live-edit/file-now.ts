import { isDeepStrictEqual } from 'node:util';
import type { GroupBackground, PlayableSlide, PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { type KeptCopy, type NamedFile, namedMedia, playedFrom } from '../../prepare/files';

/** One of the operator's own files as it can be played from now on, in all that a queued slide tells of it. */
export interface FileNow {
  /** Where slides play it from, and where those that show or sound it beside their own file do. */
  readonly playedUrl: string;
  readonly namedUrl: string;
  readonly thumbnailUrl: string | null;
  readonly durationSeconds: number | null;
}

export type FilesNow = ReadonlyMap<string, FileNow>;

/** One that isn't here is left out. */
export function filesNow(files: Iterable<NamedFile>, keptCopy: KeptCopy): FilesNow {
  const now = new Map<string, FileNow>();
  for (const file of files) {
    const { fileId, durationSeconds } = file;
    const playedUrl = playedFrom(file, keptCopy);
    const { mediaUrl: namedUrl, thumbnailUrl = null } = namedMedia(fileId, file);
    if (playedUrl) now.set(fileId, { playedUrl, namedUrl, thumbnailUrl, durationSeconds });
  }
  return now;
}

/** The slide with the files as they are now, wherever it names them; the very same slide where that changes nothing. */
export function withFilesNow(slide: PreparedSlide, files: FilesNow): PreparedSlide {
  const { audioBackdrop: backdrop, audioBackground: bed } = slide;
  const own = files.get(slide.fileId ?? '');
  const behind = backdrop && backdrop.kind !== 'color' ? files.get(backdrop.fileId) : undefined;
  const under = files.get(bed?.fileId ?? '');
  const changed = {
    ...slide,
    ...(own && { mediaUrl: own.playedUrl, thumbnailUrl: own.thumbnailUrl, fileDurationSeconds: own.durationSeconds }),
    ...(backdrop &&
      behind && { audioBackdrop: { ...backdrop, mediaUrl: behind.namedUrl, thumbnailUrl: behind.thumbnailUrl } }),
    ...(bed && under && { audioBackground: { ...bed, mediaUrl: under.namedUrl } }),
  };
  const shared = changed.slideType === 'group' ? changed : { ...changed, groupBackground: sharedNow(changed, files) };
  return isDeepStrictEqual(shared, slide) ? slide : shared;
}

function sharedNow({ groupBackground: shared }: PlayableSlide, files: FilesNow): GroupBackground | null {
  if (!shared) return null;
  const { visual, audio } = shared;
  const seen = files.get(visual.fileId ?? '');
  const heard = audio && 'fileId' in audio ? files.get(audio.fileId) : undefined;
  return {
    visual: seen ? { ...visual, mediaUrl: seen.playedUrl, thumbnailUrl: seen.thumbnailUrl } : visual,
    audio: audio && 'fileId' in audio && heard ? { ...audio, mediaUrl: heard.playedUrl } : audio,
  };
}
