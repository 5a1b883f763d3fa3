/*
 * Turns untyped values into typed changes for a song that is playing, or into null when a needed
 * part is missing or out of range. The answers are built from known fields, so extra ones at the
 * top level are dropped. The group and stem readers share one channel reader, and the mix reader
 * puts both of its channel maps through the same check. A level out of range is refused, not
 * clamped.
 */
import type { SongLiveChannel, SongLiveMix } from '../../playback/song-on-air';
import { isObject, type JsonRecord, nonEmptyString } from '../../values/json';
import { CHORD_MODES, type LyricDisplayChoice, MUSICIANS_VIEWS, PAGE_SIZES } from '../lyrics/lyric-choices';
import { readChannels, type SlotChannels } from '../slide/song-slot';

/** Readers of the changes that a window sends for the song on air; null for anything that isn't one. */
export function readSongLiveGroup(sent: unknown): { groupId: string; change: SongLiveChannel } | null {
  if (!isObject(sent) || !nonEmptyString(sent.groupId)) return null;
  const change = readChannelChange(sent);
  return change && { groupId: sent.groupId, change };
}

export function readSongLiveStem(sent: unknown): { file: string; change: SongLiveChannel } | null {
  if (!isObject(sent) || !nonEmptyString(sent.file)) return null;
  const change = readChannelChange(sent);
  return change && { file: sent.file, change };
}

export function readSongLiveMix(sent: unknown): SongLiveMix | null {
  if (!isObject(sent)) return null;
  const { master } = sent;
  const groups = readFaders(sent.groups);
  const stems = readFaders(sent.stems);
  // A starting mix keeps the slide's master, which may be stored above 1.
  const isMaster = typeof master === 'number' && master >= 0 && Number.isFinite(master);
  // An empty map is truthy, so a mix whose `stems` is {} still reads, whereas one map that reads
  // as null refuses the whole mix.
  return groups && stems && isMaster ? { groups, stems, master } : null;
}

export function readSongLiveMaster(sent: unknown): number | null {
  return isFader(sent) ? sent : null;
}

export function readSongLiveFullMixer(sent: unknown): boolean | null {
  return typeof sent === 'boolean' ? sent : null;
}

export function readLyricDisplayChoice(sent: unknown): LyricDisplayChoice | null {
  if (!isObject(sent)) return null;
  const linesPerPage = readChoice(PAGE_SIZES, sent.linesPerPage);
  const chords = readChoice(CHORD_MODES, sent.chords);
  const musiciansView = readChoice(MUSICIANS_VIEWS, sent.musiciansView);
  // Compared with `undefined` and not tested for truthiness, because null is a valid part that
  // leaves the choice to the display underneath.
  if (linesPerPage === undefined || chords === undefined || musiciansView === undefined) return null;
  return { linesPerPage, chords, musiciansView };
}

/** The parts of a channel that are sent, at least one; a part that can't be read refuses them all. */
function readChannelChange({ level, muted, soloed }: JsonRecord): SongLiveChannel | null {
  // Only `undefined` counts as not sent. A null level goes on to `isFader` and refuses the change.
  if (level !== undefined && !isFader(level)) return null;
  if (muted !== undefined && typeof muted !== 'boolean') return null;
  if (soloed !== undefined && typeof soloed !== 'boolean') return null;
  const change = {
    ...(level !== undefined && { level }),
    ...(muted !== undefined && { muted }),
    ...(soloed !== undefined && { soloed }),
  };
  // A change that names a channel but sends no part ends up as an empty object here, which would
  // otherwise pass as a change.
  return Object.keys(change).length > 0 ? change : null;
}

function readFaders(sent: unknown): SlotChannels | null {
  const channels = readChannels(sent);
  // One level outside 0 to 1 refuses the whole map; `every` holds for an empty one.
  return channels && Object.values(channels).every(({ level }) => isFader(level)) ? channels : null;
}

/** Null is a choice; `undefined` refuses. */
function readChoice<Choice>(choices: readonly Choice[], sent: unknown): Choice | null | undefined {
  // The match is strict and `find` gives `undefined` without one: of the page sizes 4 and 2, a
  // sent 2 reads as 2, while 3 and '2' refuse.
  return sent === null ? null : choices.find((choice) => choice === sent);
}

function isFader(value: unknown): value is number {
  // NaN fails both comparisons, so it needs no check of its own.
  return typeof value === 'number' && value >= 0 && value <= 1;
}
