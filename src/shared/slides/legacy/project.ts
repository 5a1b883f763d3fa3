import { isVocalGated } from '../../files/access-type';
import { cell, int01, isObject, type JsonRecord, nonEmptyString, recordOf, textOrNull } from '../../values/json';
import { audioOf, SET_APART, type SlideDocument, toDoc } from '../document';
import { normalise } from '../normalise';
import { isOverlay, projectGroupConfig } from '../slideshow/settings';
import { LEGACY_CONTENT_COLUMNS, type LegacyCells } from './columns';

/** A slide's cells in the older vocabulary, from its document, its text or a row that carries it as `layers`. */
export function project(input: unknown): LegacyCells {
  const doc = normalise(toDoc(input));
  const cells = projectSlots(doc);
  if (!isObject(doc.legacy)) return cells;
  for (const column of LEGACY_CONTENT_COLUMNS) {
    const carried = doc.legacy[column];
    if (carried !== undefined) cells[column] = carried;
  }
  return cells;
}

/** The cells of an imported slide as its row held them, those too that were set apart because nothing can read them. */
export function projectWhole(input: unknown): LegacyCells {
  const doc = toDoc(input);
  const apart = doc[SET_APART];
  return isObject(apart) ? { ...project(doc), ...apart } : project(doc);
}

/**
 * The cells as the slide's media plays. What took a Store film's place still stores that one's vocal level, key and tempo,
 * but has no control for any of them.
 */
export function projectAsPlayed(doc: SlideDocument, accessType: string | null, productId: string | null): LegacyCells {
  const cells = project(doc);
  return isVocalGated(accessType, productId) ? { ...cells, ...AS_RECORDED } : cells;
}

const AS_RECORDED = {
  playback_rate: 1,
  key_offset: 0,
  split_track_enabled: 0,
  split_track_left_volume: 1,
  split_track_right_volume: 1,
} as const satisfies Partial<LegacyCells>;

/**
 * The record that names the slide's main file, or waits for it, in the caller's own document; null when there is none. The
 * picture behind a track that hasn't come yet is no main file.
 */
export function primaryFileSlot(doc: unknown): JsonRecord | null {
  if (!isObject(doc)) return null;
  const { primary } = audioOf(doc);
  const playsFile = primary?.source === 'file' || primary?.source === 'stems';
  if (primary && playsFile && (nonEmptyString(primary.file_id) || primary.pending === true)) return primary;
  const picture = pictureOf(doc);
  return picture && nonEmptyString(picture.file_id) ? picture : null;
}

/** The id of the slide's main file. One that a colour or a slideshow merely carries is none: it plays no file. */
export function primaryFileId(input: unknown): string | null {
  return textOrNull(primaryFileSlot(toDoc(input))?.file_id);
}

/** Whether the slide's own sound is an audio file, which puts its picture or colour behind the track. */
export function playsAudioFile(doc: SlideDocument): boolean {
  return audioOf(doc).primary?.source === 'file';
}

/** What the slots of a normalised document give, before the cells it carries are laid over them. */
export function projectSlots(doc: SlideDocument): LegacyCells {
  const visual = isObject(doc.visual) ? doc.visual : null;
  const timing = recordOf(doc.timing);
  const { primary, background } = audioOf(doc);
  const isSlideshow = visual?.kind === 'children';
  const behindTrack = playsAudioFile(doc);
  const picture = pictureOf(doc);
  const colour = visual?.kind === 'color' ? visual : null;
  const colourBehindTrack = behindTrack && colour?.demoted === true;

  const split = isObject(primary?.split) && int01(primary.split.enabled) ? primary.split : null;
  const looping = behindTrack ? primary : visual?.kind === 'video' ? visual : null;
  const [backgroundType, backgroundId] = audioBackground(
    isSlideshow ? null : background,
    behindTrack ? picture : null,
    colourBehindTrack ? colour : null,
  );
  const trim = isObject(timing.trim) ? timing.trim : null;
  const text: JsonRecord = !isSlideshow && isOverlay(doc.text) ? doc.text : {};
  const hasLength = timing.policy === 'fixed' || timing.policy === 'hold' || timing.policy === 'loop';

  return {
    slide_type: slideType(doc, isSlideshow, primary !== null || picture !== null),
    file_id: cell(primaryFileSlot(doc)?.file_id),
    image_fit: picture && !behindTrack ? picture.fit : 'contain',
    background_color: colourBehindTrack ? null : cell(colour?.color),
    loop_crossfade_seconds: looping ? cell(looping.seam_crossfade_seconds) : 0,
    group_config: isSlideshow ? projectGroupConfig(visual, background, doc.text) : null,
    volume: primary ? primary.volume : 1,
    playback_rate: timing.rate ?? 1,
    key_offset: primary ? primary.key_offset : 0,
    music_key: cell(primary?.music_key),
    split_track_enabled: split ? 1 : 0,
    split_track_left_volume: split ? cell(split.left) : 1,
    split_track_right_volume: split ? cell(split.right) : 1,
    audio_background_type: backgroundType,
    audio_background_id: backgroundId,
    audio_background_image_fit: picture && behindTrack ? picture.fit : 'cover',
    text_content: cell(text.text_content),
    text_font_size: cell(text.text_font_size),
    text_font_color: cell(text.text_font_color),
    text_font_family: cell(text.text_font_family),
    text_alignment: cell(text.text_alignment),
    text_vertical_alignment: cell(text.text_vertical_alignment),
    start_time_seconds: trim ? cell(trim.start) : 0,
    end_time_seconds: cell(trim?.end),
    frame_duration_seconds: hasLength ? cell(timing.seconds) : null,
    hold_until_advanced: timing.policy === 'hold' ? 1 : 0,
    loop_media: timing.policy === 'loop' ? 1 : 0,
  };
}

function slideType(doc: SlideDocument, isSlideshow: boolean, hasMedia: boolean): string {
  if (isSlideshow) return 'group';
  if (hasMedia) return 'media';
  return isObject(doc.song) ? 'song' : 'background';
}

/** A bed is heard whatever is drawn, so its cells come before those of a picture or colour behind the track. */
function audioBackground(
  bed: JsonRecord | null,
  picture: JsonRecord | null,
  colour: JsonRecord | null,
): [type: unknown, id: unknown] {
  if (bed?.source === 'pool') return ['service_music', isObject(bed.pool) ? cell(bed.pool.theme) : null];
  if (bed?.source === 'file') {
    return [typeof bed.unknown_type === 'string' ? bed.unknown_type : 'file', cell(bed.file_id)];
  }
  if (picture) return [picture.kind, cell(picture.file_id)];
  return colour ? ['color', cell(colour.color)] : [null, null];
}

function pictureOf({ visual }: SlideDocument): JsonRecord | null {
  return isObject(visual) && (visual.kind === 'image' || visual.kind === 'video') ? visual : null;
}
