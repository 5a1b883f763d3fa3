import { readBackground, type SongBackground } from '../../slides/look/song-background';
import { isObject, numberOrNull, textOrNull } from '../../values/json';
import {
  CAPO_FRET_MAX,
  CHORD_MODES,
  type LyricDisplayChoice,
  MUSICIANS_VIEWS,
  PAGE_SIZES,
} from '../lyrics/lyric-choices';

/** One section of the slide's running order; `padAfter` holds a pad once it has played. */
export interface SlotItem {
  readonly id: string;
  readonly sectionId: string;
  readonly padAfter: boolean;
}

/** The level of a stem or of a group of stems, 1 being as recorded. */
export interface SlotChannel {
  readonly level: number;
  readonly muted: boolean;
  readonly soloed: boolean;
}

export type SlotChannels = Readonly<Record<string, SlotChannel>>;

/** The slide's own copy of an arrangement. */
export interface SlotArrangement {
  readonly items: readonly SlotItem[];
  readonly groups: SlotChannels;
  readonly stems: SlotChannels;
  readonly master: number;
  /** Absent until the switch is first used. */
  readonly fullMixer?: boolean;
}

/** What a saved arrangement holds and the Song Editor edits. */
export interface ArrangementContent {
  readonly arrangement: SlotArrangement;
  /** Null is the song's own motion background. */
  readonly background: SongBackground | null;
  readonly keyOffset: number;
  readonly tempoPercent: number;
  readonly capoFret: number;
  readonly lyrics: LyricDisplayChoice;
}

/** The saved arrangement a slide's copy follows (`sourceId`) or once came from (`basedOn`). */
export interface SlotSource {
  readonly sourceId: string | null;
  readonly sourceRevision: number | null;
  /** Kept for computers that pull the playlist without the arrangement. */
  readonly sourceName: string | null;
  readonly basedOn: string | null;
}

/** Everything a song slide plays. */
export interface SongSlideContent extends ArrangementContent, SlotSource {
  readonly songId: string;
  /** The download that holds the song's package. */
  readonly fileId: string | null;
}

/** What `write` takes: a saved arrangement's content has a song, but no download and no source of its own. */
export type SongContentToWrite = ArrangementContent & { readonly songId: string } & Partial<SongSlideContent>;

/** The song a stored slot plays; null when it can't be played. Only the song's id and its arrangement can fail it. */
export function read(slot: unknown): SongSlideContent | null {
  if (!isObject(slot)) return null;
  const songId = textOrNull(slot.songId);
  const arrangement = readArrangement(slot.arrangement);
  if (songId === null || arrangement === null) return null;

  const sourceId = textOrNull(slot.sourceId);
  return {
    songId,
    fileId: textOrNull(slot.fileId),
    arrangement,
    background: readBackground(slot),
    keyOffset: wholeNumber(slot.keyOffset) ?? 0,
    tempoPercent: wholeNumber(slot.tempoPercent) ?? 0,
    capoFret: readCapoFret(slot.capoFret),
    lyrics: {
      linesPerPage: oneOf(PAGE_SIZES, wholeNumber(slot.linesPerPage)),
      chords: oneOf(CHORD_MODES, slot.chordMode),
      musiciansView: oneOf(MUSICIANS_VIEWS, slot.musiciansView),
    },
    sourceId,
    sourceRevision: sourceId === null ? null : wholeNumber(slot.sourceRevision),
    sourceName: sourceId === null ? null : textOrNull(slot.sourceName),
    basedOn: textOrNull(slot.basedOn),
  };
}

/** The stored form of a song's content. Equal content gives equal text, since the keys always stand in this order. */
export function write(content: SongContentToWrite) {
  const { background, lyrics } = content;
  const sourceId = content.sourceId ?? null;
  return {
    songId: content.songId,
    fileId: content.fileId ?? null,
    arrangement: writeArrangement(content.arrangement),
    backgroundType: background?.type ?? null,
    backgroundId: background?.id ?? null,
    keyOffset: content.keyOffset,
    tempoPercent: content.tempoPercent,
    capoFret: content.capoFret,
    linesPerPage: lyrics.linesPerPage,
    chordMode: lyrics.chords,
    musiciansView: lyrics.musiciansView,
    sourceId,
    sourceRevision: content.sourceRevision ?? null,
    sourceName: sourceId === null ? null : (content.sourceName ?? null),
    basedOn: content.basedOn ?? null,
  };
}

function writeArrangement({ items, groups, stems, master, fullMixer }: SlotArrangement): SlotArrangement {
  return {
    items: items.map(({ id, sectionId, padAfter }) => ({ id, sectionId, padAfter })),
    groups: writeChannels(groups),
    stems: writeChannels(stems),
    master,
    ...(fullMixer !== undefined && { fullMixer }),
  };
}

function writeChannels(channels: SlotChannels): SlotChannels {
  return Object.fromEntries(
    Object.entries(channels).map(([key, { level, muted, soloed }]) => [key, { level, muted, soloed }]),
  );
}

function readArrangement(value: unknown): SlotArrangement | null {
  if (!isObject(value) || !Array.isArray(value.items)) return null;
  const items = value.items.map(readItem);
  const groups = readChannels(value.groups);
  const stems = readChannels(value.stems);
  const { master, fullMixer = null } = value;
  if (!items.every((item) => item !== null) || !groups || !stems || !isLevel(master)) return null;
  if (fullMixer === null) return { items, groups, stems, master };
  return typeof fullMixer === 'boolean' ? { items, groups, stems, master, fullMixer } : null;
}

const UUID = /^[0-9A-F]{8}-[0-9A-F]{4}-[0-9A-F]{4}-[0-9A-F]{4}-[0-9A-F]{12}$/i;

function readItem(value: unknown): SlotItem | null {
  if (!isObject(value)) return null;
  const { id, sectionId } = value;
  const padAfter = value.padAfter ?? false;
  if (typeof id !== 'string' || !UUID.test(id)) return null;
  if (typeof sectionId !== 'string' || typeof padAfter !== 'boolean') return null;
  return { id: id.toUpperCase(), sectionId, padAfter };
}

/** Channels by id, each with its three parts; null when any can't be read. */
export function readChannels(value: unknown): SlotChannels | null {
  if (!isObject(value)) return null;
  const channels: [string, SlotChannel][] = [];
  for (const [key, stored] of Object.entries(value)) {
    const channel = readChannel(stored);
    if (!channel) return null;
    channels.push([key, channel]);
  }
  return Object.fromEntries(channels);
}

function readChannel(value: unknown): SlotChannel | null {
  if (!isObject(value)) return null;
  const { level, muted, soloed } = value;
  return isLevel(level) && typeof muted === 'boolean' && typeof soloed === 'boolean' ? { level, muted, soloed } : null;
}

// The largest number of single precision.
const FLOAT_MAX = 3.4028234663852886e38;

function isLevel(value: unknown): value is number {
  return typeof value === 'number' && Math.abs(value) <= FLOAT_MAX;
}

/** A capo beyond the last fret is no capo: a nearer fret would show chords nobody chose. */
function readCapoFret(value: unknown): number {
  const fret = wholeNumber(value) ?? 0;
  return fret >= 0 && fret <= CAPO_FRET_MAX ? fret : 0;
}

function wholeNumber(value: unknown): number | null {
  const number = numberOrNull(value);
  return number === null ? null : Math.trunc(number) || 0; // never -0
}

function oneOf<Choice>(choices: readonly Choice[], value: unknown): Choice | null {
  return choices.find((choice) => choice === value) ?? null;
}
