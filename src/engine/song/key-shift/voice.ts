import { MAX_BLOCK, type Stretcher } from '../../pitch/rubber-band/stretcher';
import { silence } from '../planes';
import { BLOCK, DONE, EARLY, type OpenRings, QUANTUM, SINCE, START, WRITTEN } from './shared-rings';

/** Shifts one or two channels in a worker, frame for frame, into the same places of the ring that is played. */
export interface Voice {
  /** Shifts one block; false when there isn't one yet. */
  step(): boolean;
}

export function createVoice(rings: OpenRings, index: number, stretcher: Stretcher): Voice {
  const { hold, mask, head, scales } = rings;
  const channels = rings.voices[index] ?? [];
  const sources = channels.flatMap((channel) => rings.input[channel] ?? []);
  const targets = channels.flatMap((channel) => rings.shifted[channel] ?? []);
  const block = silence(channels.length, BLOCK);
  const made = silence(channels.length, MAX_BLOCK);
  const noSound = silence(channels.length, BLOCK);
  /** Nothing is left inside by then: the stretcher may rest until there is sound again. */
  const restsAfter = 2 * hold;
  /** So much more is left out than what comes too late, or the next block would be late again. */
  const headStart = hold / 8;

  let started: number | null = null;
  /** The next frame to read, and the next to write. */
  let at = 0;
  let done = 0;
  /** Frames still to come out before the first that is level with the input. */
  let early = 0;
  let silentFrames = 0;
  let pitchScale = Number.NaN;
  let formantScale = Number.NaN;

  function tune(frame: number) {
    const slot = 2 * Math.floor((frame & mask) / QUANTUM);
    const [pitch = 1, formant = 1] = [scales[slot], scales[slot + 1]];
    if (pitch !== pitchScale) stretcher.setPitchScale(pitch);
    if (formant !== formantScale) stretcher.setFormantScale(formant);
    pitchScale = pitch;
    formantScale = formant;
  }

  function start(frame: number) {
    at = frame;
    done = frame;
    Atomics.store(head, SINCE + index, done);
    // Primed, it waits for the first sound: every voice of the worker starts at once, and has to be ready by then.
    silentFrames = restsAfter;
    stretcher.reset();
    tune(frame);
    early = stretcher.startDelay();
    for (let left = stretcher.startPad(); left > 0; left -= BLOCK) stretcher.process(noSound, Math.min(left, BLOCK));
    drain();
  }

  function drain() {
    for (let count = stretcher.retrieve(made, MAX_BLOCK); count > 0; count = stretcher.retrieve(made, MAX_BLOCK)) {
      const dropped = Math.min(early, count);
      early -= dropped;
      for (const [channel, target] of targets.entries()) {
        const plane = made[channel];
        for (let frame = dropped; frame < count; frame += 1)
          target[(done + frame - dropped) & mask] = plane?.[frame] ?? 0;
      }
      done = (done + count - dropped) | 0;
    }
    Atomics.store(head, EARLY + index, early);
  }

  function takeBlock() {
    let isSilent = true;
    for (const [channel, source] of sources.entries()) {
      const plane = block[channel];
      for (let frame = 0; plane && frame < BLOCK; frame += 1) {
        const sample = source[(at + frame) & mask] ?? 0;
        plane[frame] = sample;
        if (sample !== 0) isSilent = false;
      }
    }
    at = (at + BLOCK) | 0;
    silentFrames = isSilent ? Math.min(silentFrames + BLOCK, restsAfter + BLOCK) : 0;
  }

  /** No time is spent on what would come too late: that goes to what can still be heard. */
  function leaveOut(frames: number) {
    at = (at + frames) | 0;
    done = (done + frames) | 0;
    Atomics.store(head, SINCE + index, done);
  }

  function rest() {
    for (const target of targets) for (let frame = 0; frame < BLOCK; frame += 1) target[(done + frame) & mask] = 0;
    done = (done + BLOCK) | 0;
  }

  return {
    step() {
      // First: whatever was told of the frames up to there can then be seen.
      const written = Atomics.load(head, WRITTEN);
      const startFrame = Atomics.load(head, START);
      if (startFrame !== started) {
        if (((written - startFrame) | 0) <= 0) return false;
        started = startFrame;
        start(startFrame);
      }
      const late = (written - hold - done) | 0;
      if (late > 0) leaveOut(Math.min(late + headStart, (written - at) | 0) & -BLOCK);
      if (((written - at) | 0) < BLOCK) {
        Atomics.store(head, DONE + index, done);
        return false;
      }
      // The stretcher gives a new pitch to what comes out next, and that entered a while ago.
      tune(done);
      takeBlock();
      if (silentFrames > restsAfter) rest();
      else {
        stretcher.process(block, BLOCK);
        drain();
      }
      Atomics.store(head, DONE + index, done);
      return true;
    },
  };
}
