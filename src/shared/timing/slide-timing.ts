import { DEFAULT_HOLD_SECONDS } from '../slides/default-timing';
import type { TimingPolicy } from '../slides/document';
import { DEFAULT_EACH_SECONDS } from '../slides/slideshow/defaults';
import { num, positiveNum } from '../values/json';

/**
 * How long a slide lasts. The question has five contexts, whose answers differ on purpose: the clock trusts a trim
 * beyond the probed file where a total stops at the file's end, and a slideshow times its children itself.
 *
 * Lengths are seconds, never rounded; `Infinity` has no natural end. A number that can't be read counts as absent and
 * never as 0, since a slide of no length would be skipped.
 */
export interface SlideTimingInput {
  /** "video" and "audio" have a length of their own. */
  readonly mediaType?: string | null | undefined;
  readonly isBackground?: boolean;
  readonly holdUntilAdvanced?: boolean;
  readonly loopMedia?: boolean;
  /** The length the operator chose; 0 is none. */
  readonly frameDurationSeconds?: unknown;
  /** The media's own length, once probed. */
  readonly fileDurationSeconds?: unknown;
  readonly startTimeSeconds?: unknown;
  readonly endTimeSeconds?: unknown;
  /** A rate that isn't above 0 plays as 1. */
  readonly playbackRate?: unknown;
}

/** What a slide adds to a playlist's length; `indeterminate` when nobody can foresee it. */
export interface TotalStep {
  readonly indeterminate: boolean;
  readonly seconds: number;
}

/**
 * `playbackClock` times a slide on air, and `groupSlide` a slideshow's entry alike. `groupChild` times a slide of a
 * slideshow on air, `slideshowChild` one in the editor.
 */
export type LengthContext = 'groupChild' | 'groupSlide' | 'playbackClock' | 'slideshowChild';

/** A context by name, or with the seconds that its slideshow gives each slide. */
export type TimingContext<Name> = Name | { readonly name: Name; readonly eachSeconds?: unknown };

export function resolve(
  input: SlideTimingInput | null | undefined,
  context: TimingContext<'playlistTotalStep'>,
): TotalStep;
export function resolve(input: SlideTimingInput | null | undefined, context: TimingContext<LengthContext>): number;
export function resolve(
  input: SlideTimingInput | null | undefined,
  context: TimingContext<LengthContext | 'playlistTotalStep'>,
): number | TotalStep {
  const slide = input ?? {};
  const { name, eachSeconds = null } = typeof context === 'string' ? { name: context } : context;
  const each = num(eachSeconds) ?? DEFAULT_EACH_SECONDS;
  switch (name) {
    case 'groupChild':
      return isTimedMedia(slide) ? openSpan(slide) : each;
    case 'slideshowChild':
      // Sound is the bed under the pictures here, so only a video has a length of its own.
      return slide.mediaType === 'video' ? (clampedSpan(slide) ?? each) : each;
    case 'groupSlide':
    case 'playbackClock':
      return clockSeconds(slide);
    case 'playlistTotalStep':
      return totalStep(slide);
    default:
      throw new Error(`slide-timing: unknown context "${name}"`);
  }
}

/** A document's `timing`, with the length of the media it follows. */
export interface PolicyTiming {
  readonly policy: TimingPolicy;
  readonly seconds?: unknown;
  readonly length?: unknown;
  readonly trim?: { readonly start?: unknown; readonly end?: unknown } | null | undefined;
  readonly rate?: unknown;
}

/** The seconds that a stored policy gives; null when these facts can't tell. */
export function resolvePolicy(timing: PolicyTiming | null | undefined): number | null {
  const { policy, seconds, length, trim, rate }: Partial<PolicyTiming> = timing ?? {};
  switch (policy) {
    case 'fixed':
      return num(seconds);
    case 'hold':
      return Number.POSITIVE_INFINITY;
    case 'loop':
      return positiveNum(seconds) ?? Number.POSITIVE_INFINITY;
    case 'media':
      return clampedSpan({
        fileDurationSeconds: length,
        startTimeSeconds: trim?.start,
        endTimeSeconds: trim?.end,
        playbackRate: rate,
      });
    case 'rotation':
      return null;
    default:
      throw new Error(`slide-timing: unknown policy "${policy}"`);
  }
}

/** A song is timed as a sound file as long as its arrangement, at the song's tempo. */
export function songInput(arrangementSeconds: number, rate: number): SlideTimingInput {
  return { mediaType: 'audio', fileDurationSeconds: positiveNum(arrangementSeconds), playbackRate: rate };
}

function clockSeconds(slide: SlideTimingInput): number {
  const authored = positiveNum(slide.frameDurationSeconds);
  if (isHeld(slide)) return Number.POSITIVE_INFINITY;
  // On a background, what loops is the backdrop.
  if (slide.isBackground) return authored ?? DEFAULT_HOLD_SECONDS;
  if (slide.loopMedia) return authored ?? Number.POSITIVE_INFINITY;
  if (isTimedMedia(slide)) return openSpan(slide);
  return authored ?? DEFAULT_HOLD_SECONDS;
}

/** What the clock says, but that media end where their file does, and count for nothing until they have been measured. */
function totalStep(slide: SlideTimingInput): TotalStep {
  if (!isHeld(slide) && !slide.isBackground && !slide.loopMedia && slide.mediaType !== 'image') {
    const span = isTimedMedia(slide) ? clampedSpan(slide) : null;
    return { indeterminate: false, seconds: span ?? positiveNum(slide.frameDurationSeconds) ?? 0 };
  }
  const seconds = clockSeconds(slide);
  const indeterminate = seconds === Number.POSITIVE_INFINITY;
  return { indeterminate, seconds: indeterminate ? 0 : seconds };
}

/**
 * The trimmed length as the clock plays it. The trim holds even beyond the probed end, since cutting a video short is
 * worse than a few missing frames; an empty trim stays on screen instead of being skipped.
 */
function openSpan(slide: SlideTimingInput): number {
  const end = num(slide.endTimeSeconds) ?? num(slide.fileDurationSeconds);
  const span = end === null ? 0 : spanTo(end, slide);
  return span > 0 ? span : Number.POSITIVE_INFINITY;
}

/** The trimmed length within the file, 0 for an empty trim; null while the file's length is unknown. */
function clampedSpan(slide: SlideTimingInput): number | null {
  const length = num(slide.fileDurationSeconds);
  if (length === null) return null;
  return Math.max(0, spanTo(Math.min(num(slide.endTimeSeconds) ?? length, length), slide));
}

function spanTo(end: number, { startTimeSeconds, playbackRate }: SlideTimingInput): number {
  return (end - (num(startTimeSeconds) ?? 0)) / (positiveNum(playbackRate) ?? 1);
}

/** A video or sound that is held still ends: its transition does the waiting. */
function isHeld(slide: SlideTimingInput): boolean {
  return slide.holdUntilAdvanced === true && !isTimedMedia(slide);
}

function isTimedMedia({ mediaType }: SlideTimingInput): boolean {
  return mediaType === 'video' || mediaType === 'audio';
}
