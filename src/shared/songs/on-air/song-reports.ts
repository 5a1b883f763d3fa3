/*
 * Reads unknown reports into live locks and pad states, and compares two of either by value. Each
 * reader checks every field before it builds a fresh object, so one wrong field refuses the whole
 * report. The comparisons go field by field because separately read reports are never the same
 * object.
 */
import type { SongLiveLock, SongPadState } from '../../playback/song-on-air';
import { isObject, numberOrNull } from '../../values/json';
import { sameList } from '../../values/lists/same-list';

/**
 * What the window sounding a song reports of it: its live lock and its pad. A reader answers null for a report that
 * isn't one, and leaves out the fields it doesn't know.
 */
export function readSongLiveLock(report: unknown): SongLiveLock | null {
  if (!isObject(report)) return null;
  const { playingItemId, holdingPad, nextFixed } = report;
  const fixedItemIds = readTexts(report.fixedItemIds);
  // An empty list is truthy and passes; only the null of a failed read is refused here.
  if (!fixedItemIds || !isTextOrNull(playingItemId)) return null;
  if (typeof holdingPad !== 'boolean' || typeof nextFixed !== 'boolean') return null;
  return { fixedItemIds, playingItemId, holdingPad, nextFixed };
}

export function readSongPadState(report: unknown): SongPadState | null {
  if (!isObject(report)) return null;
  const { afterItemId, holding, asked, next } = report;
  const played = readTexts(report.played);
  const returning = readReturning(report.returning);
  // The span is tested against undefined and not for falsiness, since null is a valid state that a
  // plain negation would refuse.
  if (!played || returning === undefined || !isTextOrNull(afterItemId)) return null;
  if (typeof holding !== 'boolean' || typeof asked !== 'boolean' || typeof next !== 'boolean') return null;
  return { afterItemId, holding, asked, next, played, returning };
}

export function sameSongLiveLock(a: SongLiveLock, b: SongLiveLock): boolean {
  return (
    a.playingItemId === b.playingItemId &&
    a.holdingPad === b.holdingPad &&
    a.nextFixed === b.nextFixed &&
    sameList(a.fixedItemIds, b.fixedItemIds)
  );
}

/**
 * A null span reads as undefined at both ends, so two nulls are equal, and a null never equals a
 * span, whose ends are numbers.
 */
export function sameSongPadState(a: SongPadState, b: SongPadState): boolean {
  return (
    a.afterItemId === b.afterItemId &&
    a.holding === b.holding &&
    a.asked === b.asked &&
    a.next === b.next &&
    a.returning?.fromSec === b.returning?.fromSec &&
    a.returning?.toSec === b.returning?.toSec &&
    sameList(a.played, b.played)
  );
}

/** Null is a reading; `undefined` refuses the report. */
function readReturning(value: unknown): SongPadState['returning'] | undefined {
  if (value === null) return null;
  if (!isObject(value)) return undefined;
  const fromSec = numberOrNull(value.fromSec);
  const toSec = numberOrNull(value.toSec);
  // Compared with null explicitly, because a span may start at second 0.
  return fromSec !== null && toSec !== null ? { fromSec, toSec } : undefined;
}

function readTexts(value: unknown): string[] | null {
  // The copy keeps the result apart from the report's own array. One element that isn't a string
  // refuses the whole list.
  return Array.isArray(value) && value.every((text) => typeof text === 'string') ? [...value] : null;
}

function isTextOrNull(value: unknown): value is string | null {
  return value === null || typeof value === 'string';
}
