/*
 * Turns one slide entry of an account's playlist into a document of layers and the values stored
 * beside it. Text cells that came as numbers are mended first, then the file references are looked
 * up: a file found here puts its own id into the row, and one that isn't here goes into `pending`.
 * The row is then lifted into layers, which take the pending references under their slots. The
 * lookups fill `pending` as a side effect, so they must all be over before the layers are built.
 */
import type { SlideAvailability } from '../../../shared/playlists/playlist-rows';
import { wireText } from '../../../shared/playlists/wire-text';
import {
  type AwaitedSlot,
  type IncomingReference,
  markWaiting,
  SLIDESHOW_SLOTS,
  STAND_IN,
  withAwaited,
} from '../../../shared/slides/awaited-files';
import type { SlideDocument } from '../../../shared/slides/document';
import type { LegacyCells } from '../../../shared/slides/legacy/columns';
import { LiftResidueError, liftWhole } from '../../../shared/slides/legacy/lift';
import type { ServiceRole } from '../../../shared/slides/service-role';
import { choiceOf } from '../../../shared/values/choice';
import { int01, isObject, type JsonRecord, recordOf, textOrNull } from '../../../shared/values/json';
import type { PendingReference } from '../references/download-reference';
import { type FileLookup, type ReferableFile, resolveFileReference } from '../references/file-references';
import { BEHIND_CELLS, cellsBy, isFileBehind, PLAYED_CELLS, TEXT_CELLS } from './slide-cells';
import { rewriteGroupConfigFileId } from './slideshow-backgrounds';

export interface DeserializedSlide {
  readonly isGroupParent: boolean;
  /** Pairs a slideshow with its slides. */
  readonly groupIdToken: string | null;
  readonly customTitle: string | null;
  readonly presenterNotes: string | null;
  readonly serviceRole: ServiceRole | null;
  /**
   * Speaks of the main file alone; a missing background leaves the slide available.
   */
  readonly availabilityStatus: SlideAvailability;
  readonly layers: SlideDocument;
  /**
   * The references that the layers wait for, so that the caller can ask for the files.
   */
  readonly pending: readonly PendingReference[];
}

/** Reads a slide from its columns, and sets cells apart that it can't read. Fails for a kind of slide that it doesn't know. */
export function deserializeSlideEntry(raw: IncomingReference, lookup: FileLookup): DeserializedSlide {
  const entry = withSlideText(raw);
  if (!isKnownKind(entry.slide_type)) throw new LiftResidueError('slide_type', entry.slide_type, null);
  const isSlideshow = entry.slide_type === 'group';
  const groupIdToken = textOrNull(entry.group_id);
  // A slideshow carries a token too, its own, so a token alone doesn't make a slide a child.
  const isChild = !isSlideshow && groupIdToken !== null;
  const pending: PendingReference[] = [];

  // Null means either that there was no reference or that its file isn't here; only the second
  // adds to `pending`. The reference goes in as the same object, not a copy, because the pull
  // later tells by identity which ones are pending.
  function find(ref: unknown, slot: AwaitedSlot): ReferableFile | null {
    if (!isObject(ref)) return null;
    const file = resolveFileReference(ref, lookup);
    if (!file) pending.push({ ref, slot });
    return file;
  }

  const settings = isSlideshow ? slideshowSettings(entry, find) : null;
  const mainRef = entry.slide_type === 'media' && isObject(entry.file_reference) ? entry.file_reference : null;
  const main = find(mainRef, 'primary');
  const declaredType = main || !mainRef ? null : mediaTypeIn(mainRef.media_type);
  const behind = find(
    isFileBehind(entry.audio_background_type) ? entry.audio_background_ref : null,
    'audio_background',
  );

  const row = {
    ...rowCells(entry),
    file_id: main?.fileId ?? (declaredType && STAND_IN),
    group_id: isChild ? groupIdToken : null,
    group_config: settings,
    audio_background_id: behind?.fileId ?? ownBackground(entry),
  };
  const lifted = liftWhole(row, settings, main?.mediaType ?? declaredType);
  const layers = withAwaited(lifted, Object.fromEntries(pending.map(({ slot, ref }) => [slot, ref])));
  // Called for its effect alone, on a document that already holds its awaited references.
  markWaiting(layers);

  // Also decides the status: a missing main file gives "missing_local" if it is the operator's own
  // and "missing" otherwise. A slide without a main reference counts as available.
  const isOwnFile = mainRef?.type === 'user_file';
  return {
    isGroupParent: isSlideshow,
    groupIdToken,
    // While the operator's own file is away, its name stands for the slide.
    customTitle: textOrNull(entry.custom_title) ?? (isOwnFile && !main ? nameOfOwnFile(mainRef) : null),
    presenterNotes: textOrNull(entry.presenter_notes),
    serviceRole: isChild ? null : serviceRoleIn(entry.service_role),
    availabilityStatus: main || !mainRef ? 'available' : isOwnFile ? 'missing_local' : 'missing',
    layers,
    pending,
  };
}

/**
 * Cells that hold text but may come as numbers. Those left out, such as `text_font_size` and
 * `volume`, stay numbers.
 */
const SLIDE_TEXT_KEYS = [
  'image_fit',
  'audio_background_type',
  'audio_background_id',
  'audio_background_image_fit',
  'background_color',
  'custom_title',
  'presenter_notes',
  'text_content',
  'text_font_color',
  'text_font_family',
  'text_alignment',
  'text_vertical_alignment',
  'music_key',
  'group_id',
  'group_config',
] as const;

/** Before anything is read, so that the text "0" isn't taken for nothing. */
function withSlideText(entry: IncomingReference): JsonRecord {
  const numbers = SLIDE_TEXT_KEYS.filter((key) => typeof entry[key] === 'number');
  // The copy is shallow, so nested references remain the objects of the raw entry.
  return { ...entry, ...Object.fromEntries(numbers.map((key) => [key, wireText(entry[key])])) };
}

/** The slideshow's settings with the files of this computer; a file that isn't here stays the writer's. */
function slideshowSettings(
  entry: JsonRecord,
  find: (ref: unknown, slot: AwaitedSlot) => ReferableFile | null,
): string | null {
  const references = recordOf(entry.group_background_refs);
  // The text passes from slot to slot, so a second replacement builds on the first.
  return SLIDESHOW_SLOTS.reduce((settings, slot) => {
    const file = find(references[slot], `group_background:${slot}`);
    return file ? rewriteGroupConfigFileId(settings, slot, file.fileId) : settings;
  }, textOrNull(entry.group_config));
}

function rowCells(entry: JsonRecord): Partial<LegacyCells> {
  // Both kinds are stored as "background" and last 30 seconds if no duration is given. A duration
  // of 0 counts as none, so it becomes 30 too; other kinds get null.
  const isCard = entry.slide_type === 'background' || entry.slide_type === 'song';
  const cells = cellsBy({ ...PLAYED_CELLS, ...BEHIND_CELLS, ...TEXT_CELLS }, entry);
  return {
    ...cells,
    slide_type: entry.slide_type === 'song' ? 'background' : entry.slide_type,
    frame_duration_seconds: cells.frame_duration_seconds ?? (isCard ? CARD_SECONDS : null),
    hold_until_advanced: int01(cells.hold_until_advanced),
    loop_media: int01(cells.loop_media),
    split_track_enabled: int01(cells.split_track_enabled),
    // A level counts only while the track is split.
    ...(!cells.split_track_enabled && { split_track_left_volume: 1, split_track_right_volume: 1 }),
  };
}

const CARD_SECONDS = 30;

/** A colour, or the theme of a package of service music. */
function ownBackground({ audio_background_type: type, audio_background_id: id }: JsonRecord): unknown {
  // Under any other type the id is dropped, since a file comes by its reference.
  return type === 'color' || type === 'service_music' ? (id ?? null) : null;
}

const nameOfOwnFile = ({ title, filename }: JsonRecord) => textOrNull(title) ?? textOrNull(filename);

const isKnownKind = (type: unknown) => type === 'media' || type === 'song' || type === 'background' || type === 'group';
const mediaTypeIn = choiceOf(['audio', 'image', 'video'], null);
const serviceRoleIn = choiceOf(['pre', 'post'], null);
