import { EDGE_FRAMES } from '../pieces/stem-piece';
import type { RecordedSection, RecordedSong } from './recorded-song';

/**
 * How the vocals leave a section for one that isn't recorded after it, on the time line of the section left: they stop
 * before what is sung there for the recording's own next section, and sing the pickup of the section to come.
 */
export interface VocalLeave {
  readonly leave: number;
  /** Where the pickup to come is sung from. */
  readonly pickupAt: number;
  /** The note still held at the leave sounds on to here, or there is none. */
  readonly tailEnd: number;
  /** Where that note begins to fade; null when it does so all the way. */
  readonly cutAt: number | null;
  /** The vocals differ from the band here at all. */
  readonly ownRun: boolean;
}

/** A held note on its way out. */
export type Release = Pick<VocalLeave, 'leave' | 'cutAt' | 'tailEnd'>;

/** The longest that a held note sounds on. */
export const TAIL_MAX_SEC = 4;
/** For words: soon over, and yet no click. */
const TAIL_CUT_FADE_SEC = 0.03;
/** For a note that is only held any more. */
const TAIL_HELD_HOLD_SEC = 0.4;
const TAIL_HELD_FADE_SEC = 0.55;

/**
 * The frames before a section's bar line in which the vocals don't sing what the band plays, and how many of them the
 * section to come is sung in. None where it is the recording's own next one.
 */
export function pickupWindow(song: RecordedSong, section: string, end: number, next: string | null) {
  const following = song.section(next);
  if (!following || following.start === end) return { window: 0, incoming: 0 };
  const incoming = Math.min(following.pickup, following.start);
  const window = Math.max(incoming, recordedPickup(song, section));
  return { window: window > song.shortestPickup ? window : 0, incoming };
}

/** How long the section recorded after this one is already sung in its last beats. */
export function recordedPickup(song: RecordedSong, section: string): number {
  return song.section(song.section(section)?.after ?? null)?.pickup ?? 0;
}

/**
 * Where the note dies that the recording holds over from the section before this one; null when it belongs there, as after
 * that section, or can't be heard.
 */
export function hushEnd(song: RecordedSong, previous: string | null, section: string): number | null {
  const entered = song.section(section);
  const neighbour = song.section(entered?.before ?? null);
  if (!entered || !neighbour || neighbour.id === previous || entered.pickup > 0) return null;
  return neighbour.tailEnd > entered.start ? neighbour.tailEnd : null;
}

/** `end` is the bar line of the section left, and `bodyEnd` where its join begins. */
export function vocalLeave(
  song: RecordedSong,
  section: string,
  end: number,
  bodyEnd: number,
  next: string | null,
): VocalLeave {
  const { window, incoming } = pickupWindow(song, section, end, next);
  const leave = window > 0 ? end - window : bodyEnd;
  const pickupAt = window > 0 ? end - incoming : bodyEnd;
  const following = song.section(next);
  const noteEnd = Math.min(song.section(section)?.tailEnd ?? 0, leave + Math.trunc(TAIL_MAX_SEC * song.sampleRate));
  const jumps = following !== null && following.start !== end;
  if (!jumps || noteEnd <= leave + EDGE_FRAMES) {
    return { leave, pickupAt, tailEnd: leave, cutAt: null, ownRun: window > 0 };
  }

  const entry = entryOf(song, section, end, following, incoming);
  const release =
    entry !== null && noteEnd - entry > song.beat
      ? giveWay(song, section, Math.max(entry, leave), noteEnd)
      : { cutAt: null, tailEnd: noteEnd };
  // The band's join can't be cut, so nothing changes within it.
  const joinHalf = end - bodyEnd;
  const isInJoin = (frame: number) => end - joinHalf < frame && frame < end + joinHalf;
  const { cutAt, tailEnd } = release;
  return {
    leave,
    pickupAt,
    cutAt: cutAt !== null && isInJoin(cutAt) ? Math.max(end - joinHalf, leave) : cutAt,
    tailEnd: isInJoin(tailEnd) ? end + joinHalf : tailEnd,
    ownRun: true,
  };
}

/** Where the section to come is sung from, on the time line of the one left; null without lines. */
function entryOf(
  song: RecordedSong,
  section: string,
  end: number,
  { id, start, firstLine }: RecordedSection,
  incoming: number,
): number | null {
  if (firstLine === null) return null;
  return end + Math.max(firstLine, start - incoming, hushEnd(song, section, id) ?? 0) - start;
}

/** How a held note makes room for the singing that begins at `at`: quickly while words are sung, else after a while. */
function giveWay({ sampleRate, section: sectionOf }: RecordedSong, section: string, at: number, noteEnd: number) {
  const lastWordEnd = sectionOf(section)?.lastWordEnd ?? null;
  if (lastWordEnd === null || lastWordEnd > at) {
    return { cutAt: at, tailEnd: at + Math.trunc(TAIL_CUT_FADE_SEC * sampleRate) };
  }
  const heldTo = at + Math.trunc(TAIL_HELD_HOLD_SEC * sampleRate);
  const heldFade = Math.trunc(TAIL_HELD_FADE_SEC * sampleRate);
  if (heldTo + heldFade < noteEnd) return { cutAt: heldTo, tailEnd: heldTo + heldFade };
  return { cutAt: Math.max(at, noteEnd - heldFade), tailEnd: noteEnd };
}

/** How far the held note of a section sounds into the one that it jumps to. */
export function tailReach(song: RecordedSong, previous: string | null, section: string): number {
  const left = song.section(previous);
  if (!left) return 0;
  const { ownRun, tailEnd } = vocalLeave(song, left.id, left.end, left.end - song.half, section);
  return ownRun ? Math.max(0, tailEnd - left.end) : 0;
}
