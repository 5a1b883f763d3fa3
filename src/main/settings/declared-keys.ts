/*
 * Declares which settings keys exist and how the value of each is read and written. Every key gets
 * a pair of functions, mostly made by a few small helpers that differ in where they correct a
 * value: on reading alone, or on writing as well. Reading has to cope with anything, including
 * nothing at all, and then gives the key's default. The table is checked against the general rule
 * type with `satisfies`, which keeps the exact value type of each key for those who ask for it.
 */
import { readPadLevelPercent } from '../../shared/pads/pad-level';
import { readCountIn } from '../../shared/settings/count-in';
import { readVocalLevelPercent } from '../../shared/settings/default-vocal-level';
import { readExtraBuffering } from '../../shared/settings/extra-buffering';
import { readSpaceBar, readUpDownArrows } from '../../shared/settings/keyboard';
import { readStoredRigs } from '../../shared/settings/rigs';
import { readSongDownloads } from '../../shared/settings/song-downloads';
import { readSpeakers } from '../../shared/settings/speakers';
import { readStandardColour } from '../../shared/songs/look/standard-look';
import { readChordMode, readLinesPerPage, readMusiciansView } from '../../shared/songs/lyrics/lyric-display';
import { choiceOf } from '../../shared/values/choice';

/** How a declared key's value is made to fit, whoever wrote it: another version, a window, or a hand in the file. */
export interface KeyRules<Value> {
  /** From what is stored; `undefined` when nothing is. */
  readonly read: (stored: unknown) => Value;
  /**
   * Gives what is to be stored, which may differ from what was passed in.
   */
  readonly write: (value: unknown) => unknown;
}

/** The keys that modules of the main process may ask for. Their names are on customers' disks and never change. */
export const SPECS = {
  'audio.monoOutput': asStored((stored) => stored),
  'audio.speakers': bothWays(readSpeakers),
  'audio.masterVolume': numberOr(100),
  'audio.vocalControlsEnabled': switchOr(true),
  'audio.defaultVocalLevel': asStored((stored) => readVocalLevelPercent(stored) ?? 100),
  'audio.defaultServiceMusicLevel': numberOr(null),
  'audio.rigs': bothWays(readStoredRigs),
  'audio.countIn': bothWays(readCountIn),
  'audio.extraBuffering': bothWays(readExtraBuffering),
  'audio.linkPadLevel': bothWays(readPadLevelPercent),
  'audio.talkPadLevel': bothWays(readPadLevelPercent),
  'keyboard.spaceBarBehavior': bothWays(readSpaceBar),
  'keyboard.upDownArrowBehavior': bothWays(readUpDownArrows),
  'performance.staticControllerPreview': switchOr(false),
  'playback.forceDualOutput': switchOr(false),
  'playback.outputWindowMode': bothWays(choiceOf(['fullscreen', 'windowed'], 'fullscreen')),
  'display.outputDisplayId': numberOr(null),
  'display.outputDisplayFacts': asStored(orNull),
  'ccli.licenseNumber': { read: (stored) => textOr('', stored), write: (value) => textOr('', value).trim() },
  'lyrics.linesPerPage': bothWays(readLinesPerPage),
  'lyrics.chordMode': bothWays(readChordMode),
  'lyrics.musiciansView': bothWays(readMusiciansView),
  'songs.downloads': bothWays(readSongDownloads),
  'songs.fullPacksOwed': bothWays(readIds),
  'songs.fullMixesRemoved': bothWays(readIds),
  'songs.standardBackgroundColor': bothWays(readStandardColour),
  'downloads.replacementCheckedAt': numberOr(null),
  'update.cachedManifest': asStored(orNull),
  'update.pendingInstall': asStored(orNull),
  'update.lastSeenVersion': asStored((stored) => textOr(null, stored)),
  'myMedia.keepCopy': switchOr(false),
  'myMedia.copyOwed': switchOr(false),
} satisfies Record<string, KeyRules<unknown>>;

/**
 * Corrects on reading only: whatever is written goes to the store unchanged, so an unfit value
 * stays there and is made to fit at each read.
 */
function asStored<Value>(read: (stored: unknown) => Value): KeyRules<Value> {
  return { read, write: (value) => value };
}

/**
 * Uses the reader for writing too, so the store receives a value that is already corrected. The
 * reader must therefore accept its own results and leave them as they are.
 */
function bothWays<Value>(read: (stored: unknown) => Value): KeyRules<Value> {
  return { read, write: read };
}

/**
 * The default stands in only for null and undefined, and only on reading: a stored false stays
 * false where the default is true. Other values go by truthiness, so 0 reads as false and any text
 * but the empty one as true. Writing null stores false, not the default.
 */
function switchOr(otherwise: boolean): KeyRules<boolean> {
  return { read: (stored) => Boolean(stored ?? otherwise), write: Boolean };
}

/** Reads text and flags as numbers too, the empty text as 0, as earlier versions did. */
function numberOr<Otherwise extends number | null>(otherwise: Otherwise): KeyRules<number | Otherwise> {
  return asStored((stored) => {
    // Null is an object to `typeof` and so becomes NaN here; without that, `Number(null)` would
    // give 0 and hide the default. Arrays, which `Number` might also turn into a number, are ruled
    // out the same way.
    const number = typeof stored === 'object' ? Number.NaN : Number(stored);
    // With a default of 100, "80" gives 80, true gives 1, and undefined, "loud" or Infinity give
    // 100. The result isn't held to a range, so -5 stays -5.
    return Number.isFinite(number) ? number : otherwise;
  });
}

/**
 * Turns undefined into null and leaves everything else, false and 0 included, as it is.
 */
function orNull(stored: unknown): unknown {
  return stored ?? null;
}

/**
 * Doesn't convert: a stored number gives the default, while the empty text counts as text and is
 * kept.
 */
function textOr<Otherwise>(otherwise: Otherwise, stored: unknown): string | Otherwise {
  return typeof stored === 'string' ? stored : otherwise;
}

function readIds(stored: unknown): readonly string[] {
  if (!Array.isArray(stored)) return [];
  // Drops what isn't text and repeated ids, keeping the order of first appearance: ["a", 7, "b",
  // "a"] gives ["a", "b"].
  return [...new Set(stored.filter((id): id is string => typeof id === 'string'))];
}
