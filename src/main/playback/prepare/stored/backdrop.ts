import type { Backdrop } from '../../../../shared/playback/prepared-slide';
import { audioOf, type SlideDocument } from '../../../../shared/slides/document';
import { playsAudioFile } from '../../../../shared/slides/legacy/project';
import { type SongWithBackground, shownBackground } from '../../../../shared/slides/look/song-background';
import { read, type SongSlideContent } from '../../../../shared/songs/slide/song-slot';
import { isObject, nonEmptyString, textOrNull } from '../../../../shared/values/json';
import type { NamedMedia } from '../files';
import type { SongSource } from '../songs/song-source';

export type ResolveMedia = (fileId: string) => NamedMedia;

/** What is drawn behind a slide's audio file. It is judged by the document, so it stays when that file has gone. */
export function audioBackdropOf(doc: SlideDocument, loopCrossfadeSec: number, media: ResolveMedia): Backdrop | null {
  const { visual } = doc;
  if (!playsAudioFile(doc) || !isObject(visual)) return null;
  const { kind, color, file_id: fileId, fit } = visual;
  if (kind === 'color') return nonEmptyString(color) ? { kind, colour: color } : null;
  if (!nonEmptyString(fileId)) return null;
  if (kind === 'image') return { kind, fit: textOrNull(fit) ?? 'cover', ...media(fileId) };
  return kind === 'video' ? { kind, loopCrossfadeSec, ...media(fileId) } : null;
}

/** What is drawn behind a song's words: the slide's own choice, else the song's. */
export function songBackdropOf(
  content: SongSlideContent,
  song: SongWithBackground,
  media: ResolveMedia,
): Backdrop | null {
  const shown = shownBackground(content, song);
  if (shown?.type === 'color') return { kind: 'color', colour: shown.id };
  if (!shown?.fileId) return null;
  if (shown.type === 'image') return { kind: 'image', fit: 'cover', ...media(shown.fileId) };
  return { kind: 'video', loopCrossfadeSec: 0, ...media(shown.fileId) };
}

/** The files that a slide names beside its own, to be read at once for all slides. */
export function namedFileIds(doc: SlideDocument, songFor: SongSource): string[] {
  const content = read(doc.song);
  const behindSong = content && shownBackground(content, songFor(content)?.download.song ?? null);
  const behindSound = playsAudioFile(doc) && isObject(doc.visual) ? doc.visual.file_id : null;
  return [behindSong?.fileId, behindSound, audioOf(doc).background?.file_id].filter(nonEmptyString);
}
