import { equalPower } from '../../shared/timing/equal-power';

/** How long a sudden change of level takes: too short to be heard as a fade, long enough not to be heard as a click. */
export const SOFT_EDGE_SEC = 0.01;

/** What a level moves by: an audio graph. */
export interface AudioClock extends Pick<BaseAudioContext, 'state' | 'currentTime'> {
  /** The audio thread works ahead by so much; absent where nobody listens yet. */
  readonly baseLatency?: number;
}

/** It works in whole blocks, too: one more may be done than the device has asked for. */
const BLOCK_SEC = 0.003;

/**
 * So long after it was asked for, a way begins: what is to begin sooner may be over before the audio thread hears of it,
 * and would be a jump.
 */
export function fadeLeadSec({ baseLatency }: AudioClock): number {
  return baseLatency === undefined ? 0 : baseLatency + BLOCK_SEC;
}

/** How a level gets from one value to another; `progress` runs from 0 to 1. */
type Course = (from: number, to: number, progress: number) => number;

interface Way {
  readonly from: number;
  readonly to: number;
  readonly startsAt: number;
  readonly endsAt: number;
  readonly course: Course;
}

/** The last way of each gain: where a gain will stand in a moment can't be read from the gain itself. */
const ways = new WeakMap<AudioParam, Way>();

/**
 * The one way to move a level that somebody hears: in a straight line from wherever it stands, after `delaySec`.
 *
 * - The whole way is scheduled at once on the audio's clock. A page that is busy or stands still holds nothing up.
 * - A new way takes the place of the one under way, without a jump: the level stays until the new one begins.
 * - Without a length and a delay it arrives at once, for a gain that nothing sounds through; a way begun in the same
 *   moment counts from there. What sounds clicks, and takes `SOFT_EDGE_SEC`.
 * - Nobody hears a clock that stands still: there it arrives at once, too.
 */
export function fadeTo(clock: AudioClock, gain: AudioParam, level: number, seconds: number, delaySec = 0): void {
  const way = beginWay(clock, gain, level, seconds, delaySec, straight);
  if (way) gain.linearRampToValueAtTime(level, way.endsAt);
}

const CURVE_POINTS = 64;

/** The same as one of two sounds that cross, so that their summed power keeps steady. */
export function crossTo(clock: AudioClock, gain: AudioParam, level: number, seconds: number): void {
  const way = beginWay(clock, gain, level, seconds, 0, equalPower);
  if (!way) return;
  const curve = Float32Array.from({ length: CURVE_POINTS }, (_, at) =>
    equalPower(way.from, level, at / (CURVE_POINTS - 1)),
  );
  gain.setValueCurveAtTime(curve, way.startsAt, seconds);
}

/** The level is this near its end after one of these: 1 / e. */
const FALL_SEC = SOFT_EDGE_SEC / 5;

/**
 * Takes a sound away in the very next block, as softly as `SOFT_EDGE_SEC`, so that another may take its place: with a
 * large buffer, `fadeTo` would leave both to be heard together. This course alone begins wherever the level stands when
 * the audio thread hears of it, and can't jump.
 */
export function silence(clock: AudioClock, gain: AudioParam): void {
  swapTo(clock, gain, 0);
}

/** Brings in the sound that takes the place, by the same course: `fadeTo` would leave a hole between the two. */
export function takeOver(clock: AudioClock, gain: AudioParam, delaySec: number): void {
  swapTo(clock, gain, 1, delaySec);
}

function swapTo(clock: AudioClock, gain: AudioParam, to: 0 | 1, delaySec = 0) {
  if (clock.state !== 'running') {
    setAtOnce(clock, gain, to);
    return;
  }
  const startsAt = clock.currentTime + delaySec;
  const from = levelAt(gain, startsAt);
  ways.set(gain, { from, to, startsAt, endsAt: startsAt + 2 * SOFT_EDGE_SEC, course: falling });
  gain.cancelAndHoldAtTime(startsAt);
  gain.setTargetAtTime(to, startsAt, FALL_SEC);
}

/** Sets a level now, whatever was scheduled for it. */
function setAtOnce(clock: AudioClock, gain: AudioParam, level: number) {
  ways.delete(gain);
  gain.cancelScheduledValues(clock.currentTime);
  gain.value = level;
}

/** Holds the level until its way begins; null when it has arrived already. */
function beginWay(
  clock: AudioClock,
  gain: AudioParam,
  to: number,
  seconds: number,
  delaySec: number,
  course: Course,
): Way | null {
  if (clock.state !== 'running' || seconds + delaySec <= 0) {
    setAtOnce(clock, gain, to);
    return null;
  }
  const heldAt = clock.currentTime + fadeLeadSec(clock);
  const from = levelAt(gain, heldAt);
  const startsAt = heldAt + delaySec;
  const way = { from, to, startsAt, endsAt: startsAt + seconds, course };
  ways.set(gain, way);
  gain.cancelAndHoldAtTime(heldAt);
  // Holding leaves no mark while nothing moves, and a ramp would count from a value set long ago. A curve brings its own.
  if (course === straight) gain.setValueAtTime(from, startsAt);
  return way;
}

function levelAt(gain: AudioParam, at: number): number {
  const way = ways.get(gain);
  if (!way) return gain.value;
  const { from, to, startsAt, endsAt, course } = way;
  if (at >= endsAt) return to;
  return at <= startsAt ? from : course(from, to, (at - startsAt) / (endsAt - startsAt));
}

function straight(from: number, to: number, progress: number): number {
  return from + (to - from) * progress;
}

function falling(from: number, to: number, progress: number): number {
  return to + (from - to) * Math.exp((-progress * 2 * SOFT_EDGE_SEC) / FALL_SEC);
}
