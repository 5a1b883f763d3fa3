import { createChangesAhead } from '../../media/changes-ahead';
import type { Planes } from '../planes';
import { AS_RECORDED, type KeyShiftShortfall, type KeyShiftState } from './key-shift-messages';
import { BLOCK, DONE, EARLY, openRings, QUANTUM, type SharedRings, SINCE, START, WRITTEN } from './shared-rings';

/**
 * The audio thread's side of the key stage: it hands the pitched bus to the workers, and plays what they made of it exactly
 * one hold later, together with the unpitched bus. What comes too late is left out, never played late, so the two buses
 * can't move apart.
 */
export interface KeyShiftKernel {
  take(state: KeyShiftState): void;
  /**
   * The quantum that begins on this frame of the output; a missing input is silence. Answers a shortfall that is to be told,
   * which is rare.
   */
  process(atFrame: number, pitched: Planes, unpitched: Planes, output: Planes): KeyShiftShortfall | null;
}

/** How many holds of sound must be missing before it is told. */
const STARVED_HOLDS = 3;
/** After so many holds without a gap the count begins again: a worker that stalls once a second is still to be told. */
const GAPLESS_HOLDS = 16;

export function createKeyShiftKernel(shared: SharedRings): KeyShiftKernel {
  const { hold, voices, size, mask, head, scales, input, shifted } = openRings(shared);
  const held = input.map(() => new Float32Array(size));
  const noSound = new Float32Array(QUANTUM);

  const states = createChangesAhead<KeyShiftState>();
  let state = AS_RECORDED;
  let engaged = false;
  let startsAfresh = false;
  // Not 0, which the workers would take for the first start before there is one.
  let frame = QUANTUM;
  let start = frame;
  let missing = 0;
  let missedAt = frame;
  let told = false;

  /** A sound of one channel fills both of a stereo stage. */
  function planeOf(planes: Planes, channel: number): Float32Array {
    return planes[channel] ?? (input.length === 2 ? planes[0] : undefined) ?? noSound;
  }

  function pass(pitched: Planes, unpitched: Planes, output: Planes) {
    for (let channel = 0; channel < output.length; channel += 1) {
      const plane = output[channel];
      const band = planeOf(pitched, channel);
      const drums = planeOf(unpitched, channel);
      if (!plane) continue;
      for (let at = 0; at < QUANTUM; at += 1) plane[at] = (band[at] ?? 0) + (drums[at] ?? 0);
    }
  }

  function write(pitched: Planes, unpitched: Planes) {
    const at = frame & mask;
    for (let channel = 0; channel < input.length; channel += 1) {
      input[channel]?.set(planeOf(pitched, channel), at);
      held[channel]?.set(planeOf(unpitched, channel), at);
    }
    const slot = (2 * at) / QUANTUM;
    scales[slot] = state.pitchScale;
    scales[slot + 1] = state.formantScale;
    frame = (frame + QUANTUM) | 0;
    Atomics.store(head, WRITTEN, frame);
    if (((frame - start) | 0) % BLOCK === 0) Atomics.notify(head, WRITTEN);
  }

  /** Plays the quantum from a frame on; answers how many frames of it the slowest voice has. */
  function read(due: number, output: Planes): number {
    const from = due & mask;
    let fewest = QUANTUM;
    for (let voice = 0; voice < voices.length; voice += 1) {
      const isLeftOut = ((Atomics.load(head, SINCE + voice) - due) | 0) > 0;
      const there = isLeftOut ? 0 : Math.max(0, Math.min(QUANTUM, (Atomics.load(head, DONE + voice) - due) | 0));
      fewest = Math.min(fewest, there);
      const channels = voices[voice];
      for (let index = 0; channels && index < channels.length; index += 1) {
        const channel = channels[index] ?? 0;
        const plane = output[channel];
        const band = shifted[channel];
        const drums = held[channel];
        if (!plane || !band || !drums) continue;
        for (let at = 0; at < there; at += 1) plane[at] = (band[from + at] ?? 0) + (drums[from + at] ?? 0);
        for (let at = there; at < QUANTUM; at += 1) plane[at] = drums[from + at] ?? 0;
      }
    }
    return fewest;
  }

  function watch(there: number, pitched: Planes): KeyShiftShortfall | null {
    if (there < QUANTUM && sounds(pitched)) {
      if (((frame - missedAt) | 0) > GAPLESS_HOLDS * hold) missing = 0;
      missing += QUANTUM - there;
      missedAt = frame;
    }
    if (told || missing < STARVED_HOLDS * hold) return null;
    told = true;
    let done = frame;
    let trimming = 0;
    for (let voice = 0; voice < voices.length; voice += 1) {
      const voiceDone = Atomics.load(head, DONE + voice);
      if (((voiceDone - done) | 0) < 0) done = voiceDone;
      trimming = Math.max(trimming, Atomics.load(head, EARLY + voice));
    }
    return {
      type: 'starved',
      pitchScale: state.pitchScale,
      fed: (frame - start) | 0,
      retrieved: Math.max(0, (done - start) | 0),
      trimming,
    };
  }

  function follow(next: KeyShiftState) {
    if (next.epoch !== state.epoch || (next.engaged && !engaged)) {
      engaged = next.engaged;
      startsAfresh = true;
    }
    if (startsAfresh || next.pitchScale !== state.pitchScale || next.formantScale !== state.formantScale) {
      missing = 0;
      told = false;
    }
    state = next;
  }

  return {
    take: states.tell,
    process(atFrame, pitched, unpitched, output) {
      const next = states.due(atFrame);
      if (next) follow(next);
      if (!engaged) {
        pass(pitched, unpitched, output);
        return null;
      }
      if (startsAfresh) {
        startsAfresh = false;
        start = frame;
        Atomics.store(head, START, start);
      }
      const due = (frame - hold) | 0;
      write(pitched, unpitched);
      if (((due - start) | 0) >= 0) return watch(read(due, output), pitched);
      for (let channel = 0; channel < output.length; channel += 1) output[channel]?.fill(0);
      return null;
    },
  };
}

function sounds(planes: Planes): boolean {
  for (let channel = 0; channel < planes.length; channel += 1) {
    const plane = planes[channel];
    for (let at = 0; plane && at < plane.length; at += 1) if (plane[at] !== 0) return true;
  }
  return false;
}
