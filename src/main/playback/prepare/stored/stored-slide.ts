/*
 * Turns one stored slide into the record that playback works from. The layered document is first
 * projected into flat cells, and most settings are read from these, each with its own default.
 * Files are resolved through the lookups in the preparation, while a slideshow takes its timing,
 * text and background straight from the document. Everything is laid over a blank slide, and a
 * slideshow's own facts go on top at the end. Nothing is kept between calls.
 */
import { isStock, isVocalGated } from '../../../../shared/files/access-type';
import { toFileUrl } from '../../../../shared/files/file-url';
import { mediaKindOf } from '../../../../shared/files/media-kinds';
import { playLogProductName, productName } from '../../../../shared/files/names/product-name';
import { blankSlide } from '../../../../shared/playback/blank-slide';
import type { PlayableSlide, PreparedSlide, SlideType } from '../../../../shared/playback/prepared-slide';
import { audioOf } from '../../../../shared/slides/document';
import type { LegacyCells } from '../../../../shared/slides/legacy/columns';
import { primaryFileId, projectAsPlayed } from '../../../../shared/slides/legacy/project';
import { backgroundColourTitle } from '../../../../shared/slides/look/colour-presets';
import { withTextPrefix } from '../../../../shared/slides/look/text-title';
import { padOriginalKey } from '../../../../shared/slides/pad-key/stored-slide-key';
import { choiceOf } from '../../../../shared/values/choice';
import { bool, isObject, nonEmptyString, numberOrNull, textOrNull } from '../../../../shared/values/json';
import { namedMedia, playedFrom } from '../files';
import { slideQualifiesForCcli } from '../licence';
import { audioBackdropOf } from './backdrop';
import type { Preparation, PrepareSlideInput, StoredSlide } from './slide-input';
import { slideshowFacts, storedBackground } from './slideshow-entry';
import { textFacts } from './text-facts';
import { prepareTransition } from './transition';

/**
 * The two fields left out depend on the kind of slide, so each return at the end of
 * prepareStoredSlide sets them together.
 */
type SlideFacts = Omit<PlayableSlide, 'slideType' | 'groupBackground'>;

/** A stored slide as its document says; whatever can't be read takes its default. */
export function prepareStoredSlide(
  input: PrepareSlideInput,
  { fileOf, keptCopy, licenceLine }: Preparation,
): PreparedSlide {
  const { slide, index, transition } = input;
  const { layers: doc } = slide;
  // The access type and product matter here: a film that isn't from the store loses the key, split
  // and rate stored for it. A key offset of -2 and a rate of 0.9 come out as 0 and 1 for the
  // operator's own file.
  const cells = projectAsPlayed(doc, slide.accessType, slide.productId);
  const slideType = readSlideType(cells.slide_type);
  const isSlideshow = slideType === 'group';
  const visual = isObject(doc.visual) ? doc.visual : {};
  // Slides of other kinds get an empty object, so every read from it ends in null or a default
  // without further checks.
  const rotation = isSlideshow && isObject(visual.rotation) ? visual.rotation : {};
  // One field with two origins: between the slides of a slideshow it is the rotation's crossfade,
  // elsewhere the cell's. Missing or unreadable, it is 0.
  const loopCrossfade = numberOrNull(isSlideshow ? rotation.crossfade_seconds : cells.loop_crossfade_seconds) ?? 0;
  // For files other than the slide's own, such as the bed and the backdrop, which are known by id
  // alone.
  const media = (fileId: string) => namedMedia(fileId, fileOf(fileId));
  const bedFileId = audioOf(doc).background?.file_id;
  // A bed that names no file, such as one with just a pool, gives no audioBackground. In a
  // slideshow storedBackground still passes its settings on.
  const bed = nonEmptyString(bedFileId) ? media(bedFileId) : null;

  // The id comes from the document, but status, path and hash come from the slide's row, so the
  // row has to describe this same file.
  const fileId = primaryFileId(doc);
  const { fileStatus: status, localPath, contentHash } = slide;

  // The blank slide must be spread first, since whatever is written after it replaces its values.
  const facts: SlideFacts = {
    ...blankSlide,
    id: slide.id,
    index,
    title: titleOf(slide, slideType, cells),
    presenterNotes: slide.presenterNotes,
    availabilityStatus: slide.availabilityStatus,

    fileId,
    accessType: slide.accessType,
    productId: slide.productId,
    stock: isStock(slide.accessType, slide.productId),
    mediaUrl: slideType === 'background' ? null : playedFrom({ fileId, status, localPath, contentHash }, keptCopy),
    thumbnailUrl: fileUrl(slide.previewImagePath || slide.thumbnailPath),
    mediaType: mediaTypeOf(slide, slideType, fileId),
    extension: slide.extension,
    resolution: slide.resolution,

    startTime: numberOrNull(cells.start_time_seconds) ?? 0,
    endTime: numberOrNull(cells.end_time_seconds),
    playbackRate: numberOrNull(cells.playback_rate) ?? 1,
    loop: bool(cells.loop_media),
    loopCrossfade,
    frameDuration: numberOrNull(cells.frame_duration_seconds),
    holdUntilAdvanced: bool(cells.hold_until_advanced),

    volume: numberOrNull(cells.volume) ?? 1,
    keyOffset: numberOrNull(cells.key_offset) ?? 0,
    musicKey: padOriginalKey({ music_key: cells.music_key, stock_key: slide.stockKey }),
    splitTrack: bool(cells.split_track_enabled),
    leftVolume: numberOrNull(cells.split_track_left_volume) ?? 1,
    rightVolume: numberOrNull(cells.split_track_right_volume) ?? 1,
    vocalGated: isVocalGated(slide.accessType, slide.productId),
    audioBackground: bed && { mediaUrl: bed.mediaUrl, title: bed.title ?? null, fileId: bed.fileId },

    imageFit: textOrNull(cells.image_fit) ?? 'contain',
    backgroundColor: textOrNull(cells.background_color),
    audioBackdrop: audioBackdropOf(doc, loopCrossfade, media),
    // No cell holds a slideshow's overlay.
    ...textFacts(isSlideshow ? doc.text : cells),
    ccliOverlayText: licenceLine !== null && slideQualifiesForCcli(doc, slide, fileOf) ? licenceLine : null,

    servicePhase: slide.serviceRole,
    isGroupChild: !isSlideshow && Boolean(slide.groupId),
    groupId: slide.groupId || null,

    serveId: slide.serveId,
    reportPlayback: bool(slide.reportPlayback),
    fileDurationSeconds: slide.durationSeconds,
    reportTitle: playLogProductName(slide) ?? slide.fileTitle,

    transition: transition && prepareTransition(transition),
  };
  if (!isSlideshow) return { ...facts, slideType, groupBackground: null };
  // The order counts: slideshowFacts has to follow facts so that the slideshow's own id replaces
  // the stored groupId, and its slides can be matched to it.
  return { ...facts, ...slideshowFacts(input, rotation), slideType, groupBackground: storedBackground(doc) };
}

/**
 * Any other type, or none, is read as 'background', which gets no media address.
 */
const readSlideType = choiceOf(['media', 'group', 'song'], 'background');

/**
 * The first title found wins: the operator's, the product's, the file's, then for a plain
 * background the colour's, as '#1a1a2e' gives 'Background: Midnight'. Words over the slide add a
 * prefix to whichever was chosen, unless it has one already.
 */
function titleOf(slide: StoredSlide, slideType: SlideType, cells: LegacyCells): string {
  const untitled = 'Untitled';
  const title =
    slide.customTitle ??
    productName(slide) ??
    slide.fileTitle ??
    (slideType === 'background' ? backgroundColourTitle(cells.background_color, untitled) : untitled);
  return nonEmptyString(cells.text_content) ? withTextPrefix(title) : title;
}

/** A file that tells nothing of its type counts as a video, which keeps every control that it might need. */
function mediaTypeOf(
  { mediaType, extension }: StoredSlide,
  slideType: SlideType,
  fileId: string | null,
): string | null {
  const unknown = slideType !== 'background' && fileId !== null ? 'video' : null;
  // An empty string counts as missing at each step, which is why this is `||`. An extension 'xyz'
  // thus ends as 'video' on a slide with a file, and a colour without type or extension as null.
  return mediaType || mediaKindOf(extension) || unknown;
}

/**
 * An empty path gives null as well, not the address of nothing.
 */
function fileUrl(path: string | null): string | null {
  return path ? toFileUrl(path) : null;
}
