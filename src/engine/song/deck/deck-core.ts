import { createChangesAhead } from '../../media/changes-ahead';
import type { Planes } from '../planes';
import type { DeckCommand, DeckOptions, DeckRate, DeckReport } from './deck-messages';
import { createVarispeedKernel, KERNEL_HALF, KERNEL_TAPS } from './varispeed-kernel';

/**
 * Plays every stem of a song from one read position on one clock, so that none can drift from another. It runs on the
 * audio thread: rendering makes nothing but its reports.
 */
export interface DeckCore {
  /** Answers why the command can't be taken, or null. */
  take(command: DeckCommand): string | null;
  /** Plays the next frames, of which the first is this frame of the output. The answer is good until the next call. */
  render(outputs: readonly Planes[], frame: number): readonly DeckReport[];
}

/** More than is ever queued: what the page looks ahead, and its longest step. */
const QUEUE_SEC = 2.5;

/** Output frames from one report of the clock to the next. */
const CLOCK_EVERY = 1024;

type Reading = Pick<DeckRate, 'rate' | 'kernel'>;

const NEEDS_KERNEL = 'reading at another rate needs its kernel';

export function createDeckCore({ channels, sourceRate, outputRate, kernel }: DeckOptions): DeckCore {
  // A power of two, so that every position wraps by a mask.
  const size = 2 ** Math.ceil(Math.log2(QUEUE_SEC * sourceRate));
  const mask = size - 1;
  const rings = channels.map((count) => Array.from({ length: count }, () => new Float32Array(size)));
  const taps = createVarispeedKernel();
  const sourcePerOutput = sourceRate / outputRate;
  /** Recording frames read for each output frame. */
  let ratio = sourcePerOutput;
  const rates = createChangesAhead<DeckRate>();

  let run = 0;
  let running = false;
  let startFrame = 0;
  /** Where reading has got to since the run began, and up to where there is sound. */
  let position = 0;
  let queued = 0;
  let last = false;
  let starved = false;
  let tags: { readonly end: number; readonly tag: number }[] = [];
  let sinceClock = 0;
  const reports: DeckReport[] = [];

  function canRead({ rate, kernel: table }: Reading): boolean {
    return table !== null || sourcePerOutput * rate === 1;
  }

  function read({ rate, kernel: table }: Reading) {
    ratio = sourcePerOutput * rate;
    if (table) taps.use(table);
  }

  function queue(planes: readonly Planes[], tag: number | undefined): string | null {
    const count = planes[0]?.[0]?.length ?? 0;
    // Behind the read position, the kernel still reads what new sound would overwrite.
    if (queued + count - Math.floor(position) + KERNEL_HALF > size) return `the deck's queue holds ${size} frames`;
    const at = queued & mask;
    const untilEnd = Math.min(count, size - at);
    for (const [output, ringPlanes] of rings.entries()) {
      for (const [channel, ring] of ringPlanes.entries()) {
        const plane = planes[output]?.[channel] ?? planes[output]?.[0];
        if (plane) {
          ring.set(plane.subarray(0, untilEnd), at);
          ring.set(plane.subarray(untilEnd), 0);
        } else {
          ring.fill(0, at, at + untilEnd);
          ring.fill(0, 0, count - untilEnd);
        }
      }
    }
    queued += count;
    if (tag !== undefined) tags.push({ end: queued, tag });
    return null;
  }

  /** Copies a stretch that lies whole in the queue. */
  function copy(outputs: readonly Planes[], to: number, from: number, count: number) {
    for (let output = 0; output < rings.length; output += 1) {
      for (let channel = 0; channel < (rings[output]?.length ?? 0); channel += 1) {
        const ring = rings[output]?.[channel];
        const plane = outputs[output]?.[channel];
        if (!ring || !plane) continue;
        for (let frame = 0; frame < count; frame += 1) plane[to + frame] = ring[(from + frame) & mask] ?? 0;
      }
    }
  }

  /** Works out one output frame between the recording frame `whole` and the next. */
  function interpolate(outputs: readonly Planes[], to: number, whole: number) {
    const weights = taps.at(position - whole);
    const from = whole - (KERNEL_HALF - 1);
    // What was never queued counts as silence, whatever is left in the ring there.
    const firstTap = Math.max(0, -from);
    const endTap = Math.min(KERNEL_TAPS, queued - from);
    for (let output = 0; output < rings.length; output += 1) {
      for (let channel = 0; channel < (rings[output]?.length ?? 0); channel += 1) {
        const ring = rings[output]?.[channel];
        const plane = outputs[output]?.[channel];
        if (!ring || !plane) continue;
        let sum = 0;
        for (let tap = firstTap; tap < endTap; tap += 1) sum += (ring[(from + tap) & mask] ?? 0) * (weights[tap] ?? 0);
        plane[to] = sum;
      }
    }
  }

  function play(outputs: readonly Planes[], from: number, length: number) {
    let at = from;
    while (at < length) {
      const whole = Math.floor(position);
      if (whole >= queued) {
        runOut();
        return;
      }
      if (ratio === 1 && position === whole) {
        const count = Math.min(length - at, queued - whole);
        copy(outputs, at, whole, count);
        at += count;
        position += count;
      } else {
        interpolate(outputs, at, whole);
        at += 1;
        position += ratio;
      }
    }
  }

  /** The position waits at the end of the queue: whatever comes late is played late, and nothing is skipped. */
  function runOut() {
    position = queued;
    if (last) {
      tellPlayed(Number.POSITIVE_INFINITY);
      running = false;
    } else if (!starved && queued > 0) {
      starved = true;
      reports.push({ type: 'starved', run, at: queued });
    }
  }

  function tellPlayed(upTo: number) {
    for (let next = tags[0]; next && next.end <= upTo; next = tags[0]) {
      reports.push({ type: 'played', run, tag: next.tag });
      tags.shift();
    }
  }

  const recorded = { rate: 1, kernel };
  if (!canRead(recorded)) throw new TypeError(NEEDS_KERNEL);
  read(recorded);

  return {
    take(command) {
      switch (command.type) {
        case 'start':
          run = command.run;
          running = true;
          startFrame = command.atFrame;
          position = 0;
          queued = 0;
          last = false;
          starved = false;
          tags = [];
          // Due at once.
          sinceClock = CLOCK_EVERY;
          return null;
        case 'queue': {
          if (command.run !== run || !running) return null;
          const refused = queue(command.planes, command.tag);
          if (!refused) last = command.last === true;
          return refused;
        }
        case 'stop':
          if (command.run === run) running = false;
          return null;
        case 'rate':
          if (!canRead(command)) return NEEDS_KERNEL;
          rates.tell(command);
          return null;
        default:
          return null;
      }
    },
    render(outputs, frame) {
      reports.length = 0;
      for (const planes of outputs) for (const plane of planes) plane.fill(0);
      const next = rates.due(frame);
      if (next) read(next);
      if (!running) return reports;

      const length = outputs[0]?.[0]?.length ?? 0;
      const end = frame + length;
      play(outputs, Math.min(length, Math.max(0, startFrame - frame)), length);
      tellPlayed(position);
      sinceClock += length;
      if (sinceClock >= CLOCK_EVERY && end > startFrame) {
        sinceClock = 0;
        reports.push({ type: 'clock', run, frame: end, played: Math.min(position, queued) });
      }
      return reports;
    },
  };
}
