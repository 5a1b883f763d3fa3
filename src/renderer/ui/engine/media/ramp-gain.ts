import { equalPower } from '../../../../shared/timing/equal-power';

/** How long a sudden change of level takes: too short to be heard as a fade, long enough not to be heard as a click. */
export const SOFT_EDGE_SEC = 0.01;

/**
 * Moves a gain in a straight line from wherever it stands now, after `delaySec`. The whole way is scheduled at once on
 * the audio clock, which a busy page can't hold up. Nobody hears a clock that stands still: there it arrives at once.
 * So it does without a length, and then the next way, begun in the same moment, counts from there.
 */
export function rampGain(context: BaseAudioContext, gain: AudioParam, to: number, seconds: number, delaySec = 0): void {
  if (context.state !== 'running' || seconds + delaySec === 0) {
    setGain(context, gain, to);
    return;
  }
  const startsAt = context.currentTime + delaySec;
  gain.cancelAndHoldAtTime(context.currentTime);
  // Holding leaves no mark while no ramp runs, and this one would count from a value set long ago, with a jump.
  gain.setValueAtTime(gain.value, startsAt);
  gain.linearRampToValueAtTime(to, startsAt + seconds);
}

const CURVE_POINTS = 64;

/** Moves a gain from wherever it stands now as one of two sounds that cross, so that their summed power keeps steady. */
export function crossGain(context: BaseAudioContext, gain: AudioParam, to: 0 | 1, seconds: number): void {
  if (context.state !== 'running' || seconds <= 0) {
    setGain(context, gain, to);
    return;
  }
  // A curve brings its own first value, and can't share a moment with another event.
  gain.cancelAndHoldAtTime(context.currentTime);
  const from = gain.value;
  const curve = Float32Array.from({ length: CURVE_POINTS }, (_, at) => equalPower(from, to, at / (CURVE_POINTS - 1)));
  gain.setValueCurveAtTime(curve, context.currentTime, seconds);
}

/** Sets a gain now, whatever was scheduled for it. */
export function setGain(context: BaseAudioContext, gain: AudioParam, value: number): void {
  gain.cancelScheduledValues(context.currentTime);
  gain.value = value;
}
