import { bool, isObject, type JsonRecord, nonEmptyString, num } from '../../values/json';
import { DOCUMENT_VERSION, SET_APART, type SlideDocument, TEXT_KEYS } from '../document';
import { normalise } from '../normalise';
import { type GroupConfigSlots, readGroupConfig } from '../slideshow/settings';
import { type AudioBackground, readAudioBackground } from './audio-background';
import { mayRide, playsOwnFile } from './carry/carry-rules';
import { groupConfigResiduePaths } from './carry/settings-carry';
import { canonicalLegacy, LEGACY_CONTENT_COLUMNS, type LegacyCells, type LegacyColumn, sameCell } from './columns';
import { liftTiming } from './lift-timing';
import { projectSlots } from './project';

/** A cell that neither a slot of the document nor its carry may hold. */
export class LiftResidueError extends Error {
  override readonly name = 'LiftResidueError';

  constructor(
    readonly column: LegacyColumn,
    /** The row's cell. */
    readonly expected: unknown,
    /** What the document's slots give back. */
    readonly actual: unknown,
    /** For `group_config`, where the two texts differ; "" is the whole text. */
    readonly paths: readonly string[] = [],
  ) {
    const places = paths.length > 0 ? ` at ${paths.map((path) => path || '(the whole blob)').join(', ')}` : '';
    super(
      `slide-layers: the lift did not reproduce '${column}'${places} (row ${JSON.stringify(expected)} → document ` +
        `${JSON.stringify(actual)}) and that column is not on the carry allow-list for this row shape`,
    );
  }
}

/**
 * The normalised document of a slide row in the older vocabulary. Projecting it gives the row's content cells back, each
 * of them: a cell that no slot expresses rides in the document's `legacy`, and one that may not ride throws a
 * `LiftResidueError`. `groupConfig` is the row's settings, parsed or as text; `mediaType` that of the row's file.
 */
export function lift(row: unknown, groupConfig: unknown, mediaType: unknown): SlideDocument {
  const { doc, refused } = liftCells(row, groupConfig, mediaType);
  const [first] = refused;
  if (!first) return doc;
  const { column, want, given } = first;
  throw new LiftResidueError(
    column,
    want,
    given,
    column === 'group_config' ? groupConfigResiduePaths(want, given) : [],
  );
}

/**
 * Like `lift`, for an import, which has to take every row: a cell that `lift` refuses is set apart in the document, where
 * no reader takes it for a setting. `projectWhole` gives it back.
 */
export function liftWhole(row: unknown, groupConfig: unknown, mediaType: unknown): SlideDocument {
  const { doc, refused } = liftCells(row, groupConfig, mediaType);
  if (refused.length === 0) return doc;
  return { ...doc, [SET_APART]: Object.fromEntries(refused.map(({ column, want }) => [column, want])) };
}

function liftCells(row: unknown, groupConfig: unknown, mediaType: unknown) {
  const cells = storableCells(row);
  const isChild = isObject(row) && nonEmptyString(row.group_id);
  const doc = normalise(liftSlots(cells, groupConfig, mediaType, isChild));
  const { carry, refused } = residue(cells, doc);
  return { doc: Object.keys(carry).length > 0 ? { ...doc, legacy: carry } : doc, refused };
}

/** JSON has no word for a number that isn't finite, and storage binds one as null. */
function storableCells(row: unknown): LegacyCells {
  const cells = canonicalLegacy(row);
  for (const column of LEGACY_CONTENT_COLUMNS) {
    const value = cells[column];
    if (typeof value === 'number' && !Number.isFinite(value)) cells[column] = null;
  }
  return cells;
}

function liftSlots(row: LegacyCells, groupConfig: unknown, mediaType: unknown, isChild: boolean): SlideDocument {
  const settings = row.slide_type === 'group' ? readGroupConfig(groupConfig) : null;
  const behind = readAudioBackground(row);
  const file = playsOwnFile(row) && nonEmptyString(row.file_id) ? { id: row.file_id, type: mediaType } : null;

  const visual = settings ? slideshowVisual(settings) : liftVisual(row, file, behind);
  const primary = file && liftPrimary(row, file);
  const background = settings ? settings.bed : behind.bed;
  const text = settings ? settings.text : liftText(row);
  const slots: SlideDocument = {
    v: DOCUMENT_VERSION,
    ...(visual && { visual }),
    ...((primary || background) && { audio: { ...(primary && { primary }), ...(background && { background }) } }),
    ...(text && { text }),
  };
  return { ...slots, timing: liftTiming(row, slots, isChild) };
}

interface OwnFile {
  id: string;
  /** "audio", "video" or "image"; anything else is not known. */
  type: unknown;
}

function slideshowVisual({ rotation, backdrop }: GroupConfigSlots): JsonRecord {
  return { kind: 'children', ...(rotation && { rotation }), ...(backdrop && { backdrop }) };
}

function liftVisual(row: LegacyCells, file: OwnFile | null, { picture }: AudioBackground): JsonRecord | null {
  const colour = nonEmptyString(row.background_color) ? { kind: 'color', color: row.background_color } : null;
  if (!file) return colour;
  if (file.type === 'audio') return picture ?? colour;
  if (file.type === 'video') {
    const seam = num(row.loop_crossfade_seconds) ?? 0;
    return { kind: 'video', file_id: file.id, fit: row.image_fit, seam_crossfade_seconds: seam };
  }
  // A file of unknown type is kept as a picture, so that its reference survives.
  return { kind: 'image', file_id: file.id, fit: row.image_fit };
}

function liftPrimary(row: LegacyCells, file: OwnFile): JsonRecord | null {
  if (file.type !== 'audio' && file.type !== 'video') return null;
  const sound = {
    volume: num(row.volume) ?? 1,
    muted: false,
    key_offset: num(row.key_offset) ?? 0,
    music_key: row.music_key,
    split: liftSplit(row),
  };
  if (file.type === 'video') return { source: 'visual', ...sound };
  const seam = num(row.loop_crossfade_seconds) ?? 0;
  return { source: 'file', file_id: file.id, ...sound, seam_crossfade_seconds: seam };
}

function liftSplit(row: LegacyCells): JsonRecord {
  if (!bool(row.split_track_enabled)) return { enabled: false, left: 1, right: 1 };
  const left = num(row.split_track_left_volume) ?? 1;
  const right = num(row.split_track_right_volume) ?? 1;
  return { enabled: true, left, right };
}

function liftText(row: LegacyCells): JsonRecord | null {
  if (!nonEmptyString(row.text_content)) return null;
  return Object.fromEntries(TEXT_KEYS.map((key) => [key, row[key]]));
}

interface Refused {
  column: LegacyColumn;
  /** The row's cell. */
  want: unknown;
  /** What the slots give in its place. */
  given: unknown;
}

/** The row's cells that the document's slots do not give back: those that may ride in its carry, and the others. */
function residue(row: LegacyCells, doc: SlideDocument): { carry: JsonRecord; refused: Refused[] } {
  const slots = projectSlots(doc);
  const carry: JsonRecord = {};
  const refused: Refused[] = [];
  for (const column of LEGACY_CONTENT_COLUMNS) {
    const [want, given] = [row[column], slots[column]];
    const matches = sameCell(given, want);
    // A blank text reads as zero, but an import is compared cell by cell: the text itself has to come back.
    const isBlankForZero = typeof given === 'number' && typeof want === 'string' && want.trim() === '';
    if (matches && !isBlankForZero) continue;
    if (matches || mayRide(column, { row, doc, slots })) carry[column] = want;
    else refused.push({ column, want, given });
  }
  return { carry, refused };
}
