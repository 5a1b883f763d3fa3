import type { Planes } from '../planes';
import { createVarispeedKernel, KERNEL_HALF, KERNEL_TAPS, type VarispeedKernel } from './varispeed-kernel';

/** What a run has been given of every stem, to be read from any place that isn't far behind, at any speed. */
export interface DeckQueue {
  /** Up to which recording frame of the run there is sound. */
  readonly end: number;
  clear(): void;
  /** Keeps what lies from a frame on; answers why the step can't be taken, or null. */
  add(planes: readonly Planes[], keepFrom: number): string | null;
  /**
   * Reads on for the frames `from` to `length` of the outputs that begin with `first`. Answers the frame at which there was
   * nothing left to read, or `length`.
   */
  read(reading: Reading, outputs: readonly Planes[], first: number, from: number, length: number): number;
}

/** Where a reading has got to, in recording frames of the run, and how many of them it reads for each output frame. */
export interface Reading {
  position: number;
  ratio: number;
  readonly taps: VarispeedKernel;
}

export function createReading(): Reading {
  return { position: 0, ratio: 1, taps: createVarispeedKernel() };
}

/** More than is ever queued: what the page looks ahead, and its longest step. */
const QUEUE_SEC = 2.5;

export function createDeckQueue(channels: readonly number[], sourceRate: number): DeckQueue {
  // A power of two, so that every position wraps by a mask.
  const size = 2 ** Math.ceil(Math.log2(QUEUE_SEC * sourceRate));
  const mask = size - 1;
  const rings = channels.map((count) => Array.from({ length: count }, () => new Float32Array(size)));
  let end = 0;

  /** Copies a stretch that lies whole in the queue. */
  function copy(outputs: readonly Planes[], first: number, to: number, from: number, count: number) {
    for (let stem = 0; stem < rings.length; stem += 1) {
      for (let channel = 0; channel < (rings[stem]?.length ?? 0); channel += 1) {
        const ring = rings[stem]?.[channel];
        const plane = outputs[first + stem]?.[channel];
        if (!ring || !plane) continue;
        for (let frame = 0; frame < count; frame += 1) plane[to + frame] = ring[(from + frame) & mask] ?? 0;
      }
    }
  }

  /** Works out one output frame between the recording frame `whole` and the next. */
  function interpolate(reading: Reading, outputs: readonly Planes[], first: number, to: number, whole: number) {
    const weights = reading.taps.at(reading.position - whole);
    const from = whole - (KERNEL_HALF - 1);
    // What was never queued counts as silence, whatever is left in the ring there.
    const firstTap = Math.max(0, -from);
    const endTap = Math.min(KERNEL_TAPS, end - from);
    for (let stem = 0; stem < rings.length; stem += 1) {
      for (let channel = 0; channel < (rings[stem]?.length ?? 0); channel += 1) {
        const ring = rings[stem]?.[channel];
        const plane = outputs[first + stem]?.[channel];
        if (!ring || !plane) continue;
        let sum = 0;
        for (let tap = firstTap; tap < endTap; tap += 1) sum += (ring[(from + tap) & mask] ?? 0) * (weights[tap] ?? 0);
        plane[to] = sum;
      }
    }
  }

  return {
    get end() {
      return end;
    },
    clear() {
      end = 0;
    },
    add(planes, keepFrom) {
      const count = planes[0]?.[0]?.length ?? 0;
      // Behind a read position, the kernel still reads what new sound would overwrite.
      if (end + count - Math.floor(keepFrom) + KERNEL_HALF > size) return `the deck's queue holds ${size} frames`;
      const at = end & mask;
      const untilEnd = Math.min(count, size - at);
      for (const [stem, ringPlanes] of rings.entries()) {
        for (const [channel, ring] of ringPlanes.entries()) {
          const plane = planes[stem]?.[channel] ?? planes[stem]?.[0];
          if (plane) {
            ring.set(plane.subarray(0, untilEnd), at);
            ring.set(plane.subarray(untilEnd), 0);
          } else {
            ring.fill(0, at, at + untilEnd);
            ring.fill(0, 0, count - untilEnd);
          }
        }
      }
      end += count;
      return null;
    },
    read(reading, outputs, first, from, length) {
      let at = from;
      while (at < length) {
        const whole = Math.floor(reading.position);
        if (whole >= end) return at;
        if (reading.ratio === 1 && reading.position === whole) {
          const count = Math.min(length - at, end - whole);
          copy(outputs, first, at, whole, count);
          at += count;
          reading.position += count;
        } else {
          interpolate(reading, outputs, first, at, whole);
          at += 1;
          reading.position += reading.ratio;
        }
      }
      return length;
    },
  };
}
