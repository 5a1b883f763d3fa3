import { type AwaitedSlot, awaitedFiles, type IncomingReference } from '../slides/awaited-files';
import { isSlideshow, type SlideDocument } from '../slides/document';
import { fileRefs } from '../slides/file-refs';
import { playsAudioFile } from '../slides/legacy/project';
import { isSongSlide } from '../songs/slide/holds-song';
import { read, type SongSlideContent } from '../songs/slide/song-slot';
import { padBackdropFileId } from './pad-backdrop';
import type { SlideAvailability } from './playlist-rows';

/** A place of a playlist that takes a file. */
export interface FilePlace {
  readonly slideId: string;
  /** What the file is to the slide. */
  readonly slot: AwaitedSlot;
  /** As the place names it, which is another computer's id until the file has come; null where none is named. */
  readonly fileId: string | null;
  /** What the place waits for; null for one that names its file, or that an earlier version has left without a word. */
  readonly awaited: IncomingReference | null;
}

export interface PlacedSlide {
  readonly id: string;
  readonly layers: SlideDocument;
  readonly primaryFileId: string | null;
  readonly availabilityStatus: SlideAvailability | null;
}

export interface PlacedConnector {
  readonly fromSlideId: string;
  readonly type: string | null;
  readonly autoPadConfig: string | null;
}

/** All that a playlist plays and shows, slide by slide, then what lies behind its pads. A song that is here needs none. */
export function filePlaces(
  slides: readonly PlacedSlide[],
  connectors: readonly PlacedConnector[],
  isSongHere: (song: SongSlideContent) => boolean,
): FilePlace[] {
  const waiting = new Map(slides.map(({ id, layers }) => [id, awaitedFiles(layers)]));
  return [
    ...slides.flatMap((slide) => placesOf(slide, waiting.get(slide.id) ?? {}, isSongHere)),
    ...connectors.flatMap(({ fromSlideId: slideId, type, autoPadConfig }) => {
      const fileId = type === 'auto_pad' ? padBackdropFileId(autoPadConfig) : null;
      const slot = 'auto_pad_background';
      return fileId === null ? [] : [{ slideId, slot, fileId, awaited: waiting.get(slideId)?.[slot] ?? null } as const];
    }),
  ];
}

function placesOf(
  slide: PlacedSlide,
  waiting: Readonly<Record<string, IncomingReference>>,
  isSongHere: (song: SongSlideContent) => boolean,
): FilePlace[] {
  const { id: slideId, layers } = slide;
  const place = (slot: AwaitedSlot, fileId: string | null, awaited: IncomingReference | null = null) => ({
    slideId,
    slot,
    fileId,
    awaited,
  });
  const told = UNNAMED.flatMap((slot) => (waiting[slot] ? [place(slot, null, waiting[slot])] : []));
  const slotAt = slotsOf(layers);
  const named = fileRefs(layers).flatMap(({ slot: path, file_id }) => {
    const slot = slotAt(path);
    return slot ? [place(slot, file_id, UNNAMED.includes(slot) ? null : waiting[slot])] : [];
  });
  const song = read(layers.song);
  if (song && !isSongHere(song)) named.push(place('song_package', song.fileId, waiting.song_package));
  const isUntold = !song && !waiting.primary && slide.primaryFileId === null && isMissing(slide.availabilityStatus);
  const isNamed = named.some(({ slot }) => slot === 'primary');
  return [...(isUntold && !isNamed ? [place('primary', null)] : []), ...named, ...told];
}

/** The slots that name no file before theirs has come. */
const UNNAMED: readonly AwaitedSlot[] = ['primary', 'audio_background'];

const isMissing = (status: SlideAvailability | null) => status === 'missing' || status === 'missing_local';

/** Tells what a file is to its slide, by where the document names it. */
function slotsOf(doc: SlideDocument): (path: string) => AwaitedSlot | null {
  if (isSongSlide(doc)) return (path) => `document:${path}`;
  if (isSlideshow(doc)) return (path) => SLIDESHOW_SLOTS[path] ?? null;
  const behind = playsAudioFile(doc) ? ['audio.background.file_id', 'visual.file_id'] : ['audio.background.file_id'];
  return (path) => (behind.includes(path) ? 'audio_background' : 'primary');
}

const SLIDESHOW_SLOTS: Readonly<Record<string, AwaitedSlot>> = {
  'visual.backdrop.file_id': 'group_background:visual',
  'audio.background.file_id': 'group_background:audio',
};
