import { type StemStep, splitStep } from '../pieces/stem-piece';
import type { StemSchedule } from '../schedule/stem-schedule';

/** The steps of a schedule that the deck hasn't been given yet. */
export interface StepQueue {
  readonly isEmpty: boolean;
  /** The next step, or the next `chunk` frames of a long one. */
  take(chunk: number): QueuedStep | null;
}

export interface QueuedStep {
  readonly step: StemStep;
  /** A note that rings on into a pad: the plan's clock stands still meanwhile. */
  readonly isRingOut: boolean;
  /** What is over with this step. After "music" a note rings on. */
  readonly ends: 'nothing' | 'music' | 'ringOut' | 'song';
}

export function createStepQueue({ steps, ringOut }: StemSchedule): StepQueue {
  let left = [...steps];
  let isRingOut = false;

  function ended(): QueuedStep['ends'] {
    if (left.length > 0) return 'nothing';
    if (isRingOut) return 'ringOut';
    if (ringOut.length === 0) return 'song';
    left = [...ringOut];
    isRingOut = true;
    return 'music';
  }

  return {
    get isEmpty() {
      return left.length === 0;
    },
    take(chunk) {
      const first = left.shift();
      if (!first) return null;
      const wasRingOut = isRingOut;
      // Half a chunk isn't worth a piece of its own.
      const parts = first.band.count > 1.5 * chunk ? splitStep(first, chunk) : null;
      if (parts) left.unshift(parts[1]);
      return { step: parts ? parts[0] : first, isRingOut: wasRingOut, ends: ended() };
    },
  };
}
