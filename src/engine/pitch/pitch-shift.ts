import { fallingLevel, risingLevel } from '../../shared/timing/equal-power';
import { createChangesAhead, type FromFrame } from '../media/changes-ahead';
import type { Stretcher } from './rubber-band/stretcher';

/** The samples of each channel. */
export type Planes = readonly Float32Array[];

/**
 * A slide's sound on the audio thread, one quantum after the other: as recorded until there is a stretcher, and then
 * shifted by it, always some 60 to 80 ms late.
 */
export interface PitchShift {
  begin(stretcher: Stretcher): void;
  /** For the sound that comes in from now on; what is on its way out keeps what it was told. */
  tune(scales: Scales): void;
  render(input: Planes, output: Planes): void;
}

export interface Scales {
  readonly pitch: number;
  readonly formant: number;
}

export const QUANTUM = 128;

/**
 * Frames kept ahead after a burst of the stretcher's output, up to 96 kHz: a burst of 256, a quantum, and what a live
 * change of the pitch moves. Each more is heard as a film's sound that comes later than its picture.
 */
const AHEAD = 4 * QUANTUM;

/** So long after a sound has begun, its shifted one is there, whatever the pitch. */
const SHIFTED_WITHIN_SEC = 0.1;

/** How long the recorded sound takes to give way to the shifted one. */
const HANDOVER_FRAMES = 8 * QUANTUM;

/**
 * After a second of silence, far longer than the whole delay, the stretcher holds nothing but silence: it rests until
 * there is sound again, so that slides which wait or pause cost nothing.
 *
 * A sound that it `joins` goes on as recorded until the first shifted one comes; a new one waits for it.
 */
export function createPitchShift(sampleRate: number, joins: boolean): PitchShift {
  const ahead = AHEAD * Math.max(1, sampleRate / 96_000);
  let stretcher: Stretcher | null = null;
  let warm = false;
  let silentFrames = 0;
  /** Since there is any sound. */
  let soundFrames = 0;
  /** How much of the handover is done: all of it for a new sound, and null until there is any. */
  let handedOver: number | null = null;
  /** Frames that the stretcher was fed, and that it gave back. */
  let fed = 0;
  let given = 0;
  const tunings = createChangesAhead<Scales & FromFrame>();

  /** The stretcher gives a new pitch to what comes out next, and that entered a while ago. */
  function tuneOnceDue({ available, startPad, startDelay, setPitchScale, setFormantScale }: Stretcher) {
    const isAtRest = !warm || silentFrames > sampleRate;
    const tuning = tunings.due(isAtRest ? fed : given + available() + startPad() - startDelay());
    if (!tuning) return;
    setPitchScale(tuning.pitch);
    setFormantScale(tuning.formant);
  }

  function retrieve(from: Stretcher, planes: Planes, count: number): number {
    const frames = from.retrieve(planes, count);
    given += frames;
    return frames;
  }

  /** The stretcher's first output crackles, and is dropped with all that would only add to the delay. */
  function isWarm(cold: Stretcher, scratch: Planes): boolean {
    if (cold.available() < cold.startDelay() + ahead) return false;
    for (let left = cold.available() - ahead; left > 0; left -= QUANTUM) {
      retrieve(cold, scratch, Math.min(left, QUANTUM));
    }
    return true;
  }

  function handOver(recorded: Planes, shifted: Planes, done: number) {
    for (let channel = 0; channel < shifted.length; channel += 1) {
      const from = recorded[channel];
      const to = shifted[channel];
      if (!from || !to) continue;
      for (let frame = 0; frame < QUANTUM; frame += 1) {
        const progress = (done + frame) / HANDOVER_FRAMES;
        to[frame] = fallingLevel(progress) * (from[frame] ?? 0) + risingLevel(progress) * (to[frame] ?? 0);
      }
    }
    handedOver = done + QUANTUM;
  }

  return {
    begin(made) {
      stretcher = made;
    },
    tune: (scales) => tunings.tell({ ...scales, fromFrame: fed }),
    render(input, output) {
      if (isSilent(input)) silentFrames += QUANTUM;
      else {
        handedOver ??= joins && silentFrames <= sampleRate ? 0 : HANDOVER_FRAMES;
        silentFrames = 0;
      }
      if (handedOver !== null) soundFrames += QUANTUM;
      if (!stretcher) {
        pass(input, output);
        return;
      }
      tuneOnceDue(stretcher);
      if (warm && silentFrames > sampleRate) {
        silence(output, 0);
        return;
      }
      stretcher.process(input, QUANTUM);
      fed += QUANTUM;
      warm ||= isWarm(stretcher, output);
      if (warm) {
        silence(output, retrieve(stretcher, output, QUANTUM));
        if (handedOver === null || handedOver === HANDOVER_FRAMES) return;
        if (soundFrames > SHIFTED_WITHIN_SEC * sampleRate) handOver(input, output, handedOver);
        else pass(input, output);
      } else if (handedOver === HANDOVER_FRAMES) silence(output, 0);
      else pass(input, output);
    },
  };
}

// Loops, since a callback that captures something would be a new object in every quantum.

function isSilent(planes: Planes): boolean {
  for (const plane of planes) if (!plane.every(isZero)) return false;
  return true;
}

function isZero(sample: number): boolean {
  return sample === 0;
}

function pass(input: Planes, output: Planes): void {
  for (let channel = 0; channel < output.length; channel += 1) {
    const from = input[channel];
    if (from) output[channel]?.set(from);
  }
}

function silence(planes: Planes, fromFrame: number): void {
  for (const plane of planes) plane.fill(0, fromFrame);
}
