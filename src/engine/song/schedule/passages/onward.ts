import { envelopeSec } from '../../pads/envelope';
import { silenceOf } from '../../pieces/opening-run';
import { EDGE_FRAMES, type StemPiece } from '../../pieces/stem-piece';
import { body } from '../body';
import { type RecordedSong, roundFrames } from '../recorded-song';
import { hushEnd, recordedPickup, type VocalLeave, vocalLeave } from '../vocal-leave';
import { shaped } from './envelopes';
import type { Item, LeadIn, Passage, PassageParts } from './passage';
import { tailsFrom } from './tails';

export interface Onward {
  /** Null at the plan's end. */
  readonly next: Item | null;
  /** The music comes back from a pad here. */
  readonly leadIn: LeadIn | null;
  /** What sounds already reaches into the item, so a join needs no room after it. */
  readonly carriesOn: boolean;
}

/** End's last fade. */
const RING_OUT_FADE_SEC = 0.5;

/** An item that leads on to the next, or to the song's end. */
export function onward(song: RecordedSong, passage: Passage, { next, leadIn, carriesOn }: Onward): PassageParts {
  const { item, cursor, fadeIn } = passage;
  const { end } = item;
  const half = next && canCross(song, passage, next, carriesOn) ? song.half : 0;
  const endingFade = next ? 0 : endingFadeOf(song, passage, carriesOn);
  const bodyEnd = end - half - endingFade;
  const fadeOut = !next && endingFade === 0;
  const played = leadIn ? risingIn(song, cursor, bodyEnd, leadIn, fadeOut) : body(cursor, bodyEnd, { fadeIn, fadeOut });
  const left = vocalLeave(song, item.section, end, bodyEnd, next?.section ?? null);
  const sung = vocalsOf(song, passage, { bodyEnd, next, left, isLedBack: leadIn !== null }) ?? played;

  const fade = { kind: 'fade', start: end - endingFade, count: endingFade, fadeIn: false } as const;
  const fades = endingFade > 0 ? [fade] : [];
  const join = next && half > 0 ? joinInto(song, item, next, left.ownRun) : null;
  return {
    band: [...played, ...(join ? [join.band] : []), ...fades],
    vocals: [...sung, ...(join ? [join.vocals] : []), ...fades],
    tails: next && left.ownRun && !leadIn ? tailsPast(passage, left) : [],
    bodyEnd,
    goesOnFrom: next && next.start + half,
    ringOut: [],
  };
}

/** A join needs its own length of the recording on either side of both bar lines. */
function canCross(song: RecordedSong, { item, cursor }: Passage, next: Item, carriesOn: boolean): boolean {
  const { half, fileLength } = song;
  return (
    half > 0 &&
    next.start !== item.end &&
    hasRoom(cursor, item.end - half, carriesOn) &&
    item.end + half <= fileLength &&
    next.start >= half &&
    next.start + half < next.end
  );
}

function endingFadeOf(song: RecordedSong, { item, cursor }: Passage, carriesOn: boolean): number {
  const fade = Math.trunc(RING_OUT_FADE_SEC * song.sampleRate);
  const fits = hasRoom(cursor, item.end - fade, carriesOn);
  return fits && song.section(item.section)?.type === 'end' ? fade : 0;
}

/** Whether a fade or a join may begin at a frame: a fresh start rises first. */
function hasRoom(cursor: number, from: number, carriesOn: boolean): boolean {
  return carriesOn ? from >= cursor : from > cursor + EDGE_FRAMES;
}

/** The recording from one frame to another, coming in as the lead does. */
function risingIn(
  song: RecordedSong,
  from: number,
  to: number,
  { rise, begunSec }: LeadIn,
  fadeOut: boolean,
): StemPiece[] {
  const riseStart = from - roundFrames(begunSec * song.sampleRate);
  const riseFrames = Math.max(Math.trunc(envelopeSec(rise) * song.sampleRate), EDGE_FRAMES);
  const riseEnd = Math.min(to, Math.max(from, riseStart + riseFrames));
  return [...shaped(song, from, riseEnd, rise, riseStart), ...body(riseEnd, to, { fadeOut })];
}

interface Singing {
  readonly bodyEnd: number;
  readonly next: Item | null;
  readonly left: VocalLeave;
  readonly isLedBack: boolean;
}

/** What the vocals sing up to the item's end; null where it is what the band plays. */
function vocalsOf(song: RecordedSong, passage: Passage, { bodyEnd, next, left, isLedBack }: Singing) {
  const { item, cursor, fadeIn } = passage;
  const { end, section } = item;
  // Coming back from a pad, nobody sings before the next pickup.
  const leaveAt = isLedBack || isInRise(passage, left.leave) ? cursor : left.leave;
  if (next && left.ownRun) {
    const fadeOut = isLedBack || left.tailEnd <= left.leave;
    const pickup = { at: isInRise(passage, left.pickupAt) ? cursor : left.pickupAt, recordedLater: next.start - end };
    return [...body(cursor, Math.min(bodyEnd, leaveAt), { fadeIn, fadeOut }), ...pickupFrom(leaveAt, pickup)];
  }
  if (!isLedBack) return null;
  const recorded = next?.start === end ? recordedPickup(song, section) : 0;
  const at = recorded > song.shortestPickup ? end - recorded : bodyEnd;
  return pickupFrom(leaveAt, { at, recordedLater: 0 });

  /** Silence from a frame on, and then the pickup up to the body's end. */
  function pickupFrom(from: number, pickup: { at: number; recordedLater: number }): StemPiece[] {
    const start = Math.max(cursor, pickup.at);
    return [
      ...silenceOf(Math.min(bodyEnd, pickup.at) - Math.max(cursor, from)),
      ...body(start + pickup.recordedLater, bodyEnd + pickup.recordedLater, {
        fadeIn: fadeIn || start === pickup.at,
      }),
    ];
  }
}

/** Whether a frame lies in the band's first rise, which can't be cut: what would change there does so at its start. */
function isInRise({ cursor, fadeIn }: Passage, frame: number): boolean {
  return fadeIn && frame > cursor && frame < cursor + EDGE_FRAMES;
}

/** The note held where the vocals leave, unless the music starts afresh past it: nobody has heard it begin then. */
function tailsPast(passage: Passage, left: VocalLeave) {
  const { cursor, at, fadeIn } = passage;
  if ((fadeIn && cursor > left.leave) || isInRise(passage, left.leave)) return [];
  const outAt = Math.max(cursor, left.leave);
  return tailsFrom(at + (outAt - cursor), outAt, left);
}

function joinInto({ half, ...song }: RecordedSong, { section, end }: Item, next: Item, hasOwnRun: boolean) {
  const count = 2 * half;
  const band: StemPiece = { kind: 'join', outStart: end - half, inStart: next.start - half, count };
  const isHushed = hushEnd({ half, ...song }, section, next.section) !== null;
  if (isHushed) {
    const vocals: StemPiece = hasOwnRun
      ? { kind: 'silence', count }
      : { kind: 'ramp', start: end - half, count, from: 0, to: 1 };
    return { band, vocals };
  }
  return { band, vocals: hasOwnRun ? ({ kind: 'segment', start: next.start - half, count } as const) : band };
}
