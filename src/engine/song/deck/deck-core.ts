import { createChangesAhead } from '../../media/changes-ahead';
import type { Planes } from '../planes';
import type { DeckCommand, DeckOptions, DeckRate, DeckReport } from './deck-messages';
import { createDeckQueue, createReading } from './deck-queue';

/**
 * Plays every stem of a song from one read position on one clock, so that none can drift from another. It runs on the
 * audio thread: rendering makes nothing but its reports.
 */
export interface DeckCore {
  /** Answers why the command can't be taken, or null. */
  take(command: DeckCommand): string | null;
  /**
   * Plays the next frames, of which the first is this frame of the output. What is heard at once comes out of one output a
   * stem, and what is held back out of as many after those. The answer is good until the next call.
   */
  render(outputs: readonly Planes[], frame: number): readonly DeckReport[];
}

/** Output frames from one report of the clock to the next. */
const CLOCK_EVERY = 1024;

/** In which the music goes over from one set of outputs to the other. */
const CROSS_FRAMES = 512;

const NEEDS_KERNEL = 'reading at another rate needs its kernel';

export function createDeckCore({ channels, sourceRate, outputRate, kernel }: DeckOptions): DeckCore {
  const queue = createDeckQueue(channels, sourceRate);
  const sourcePerOutput = sourceRate / outputRate;
  const rates = createChangesAhead<DeckRate>();
  let playing = createReading();
  let heldBack = 0;
  /** Plays on where the music was heard before, for as long as nothing is heard of it where it is held back. */
  let leaving = createReading();
  let leavesIn = 0;
  let sinceCross = Number.POSITIVE_INFINITY;

  let run = 0;
  let running = false;
  let startFrame = 0;
  let last = false;
  let starved = false;
  let tags: { readonly end: number; readonly tag: number }[] = [];
  let sinceClock = 0;
  const reports: DeckReport[] = [];

  function canRead({ rate, kernel: table }: Pick<DeckRate, 'rate' | 'kernel'>): boolean {
    return table !== null || sourcePerOutput * rate === 1;
  }

  function read({ rate, kernel: table }: Pick<DeckRate, 'rate' | 'kernel'>) {
    playing.ratio = sourcePerOutput * rate;
    if (table) playing.taps.use(table);
  }

  function isCrossing(): boolean {
    return sinceCross < leavesIn + CROSS_FRAMES;
  }

  /** What is played from now on is heard so many frames later than what was: it goes on from where the room is by then. */
  function cross(frames: number) {
    const before = playing;
    playing = leaving;
    leaving = before;
    playing.position = Math.max(0, before.position + frames * before.ratio);
    leavesIn = Math.max(0, frames);
    sinceCross = 0;
  }

  function turn(next: DeckRate) {
    if (next.heldBack !== heldBack && running && playing.position > 0) {
      cross(next.heldBack - heldBack);
      // Without a kernel, frames are copied, which only whole ones can be.
      if (!next.kernel) playing.position = Math.round(playing.position);
    }
    heldBack = next.heldBack;
    read(next);
  }

  /** The position waits at the end of the queue: whatever comes late is played late, and nothing is skipped. */
  function runOut() {
    playing.position = queue.end;
    if (last) {
      tellPlayed(Number.POSITIVE_INFINITY);
      running = false;
    } else if (!starved && queue.end > 0) {
      starved = true;
      reports.push({ type: 'starved', run, at: queue.end });
    }
  }

  function tellPlayed(upTo: number) {
    for (let next = tags[0]; next && next.end <= upTo; next = tags[0]) {
      reports.push({ type: 'played', run, tag: next.tag });
      tags.shift();
    }
  }

  function play(outputs: readonly Planes[], first: number, frame: number, length: number) {
    const end = frame + length;
    const from = Math.min(length, Math.max(0, startFrame - frame));
    if (queue.read(playing, outputs, first, from, length) < length) runOut();
    tellPlayed(playing.position);
    sinceClock += length;
    if (sinceClock < CLOCK_EVERY || end <= startFrame) return;
    sinceClock = 0;
    reports.push({ type: 'clock', run, frame: end, played: Math.min(playing.position, queue.end), heldBack });
  }

  /** Has a set of outputs rise or fall, from so many frames on. */
  function ease(outputs: readonly Planes[], first: number, from: number, rises: boolean) {
    for (let output = first; output < first + channels.length; output += 1) {
      const planes = outputs[output];
      for (let channel = 0; planes && channel < planes.length; channel += 1) {
        const plane = planes[channel];
        for (let at = 0; plane && at < plane.length; at += 1) {
          const progress = Math.min(1, Math.max(0, (at - from) / CROSS_FRAMES));
          plane[at] = (plane[at] ?? 0) * (rises ? progress : 1 - progress);
        }
      }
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
          playing.position = 0;
          sinceCross = Number.POSITIVE_INFINITY;
          queue.clear();
          last = false;
          starved = false;
          tags = [];
          // Due at once.
          sinceClock = CLOCK_EVERY;
          return null;
        case 'queue': {
          if (command.run !== run || !running) return null;
          const keepFrom = isCrossing() ? Math.min(playing.position, leaving.position) : playing.position;
          const refused = queue.add(command.planes, keepFrom);
          if (refused) return refused;
          last = command.last === true;
          if (command.tag !== undefined) tags.push({ end: queue.end, tag: command.tag });
          return null;
        }
        case 'stop':
          if (command.run !== run) return null;
          running = false;
          sinceCross = Number.POSITIVE_INFINITY;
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
      if (next) turn(next);

      const length = outputs[0]?.[0]?.length ?? 0;
      const first = heldBack > 0 ? channels.length : 0;
      if (running) play(outputs, first, frame, length);
      if (isCrossing()) {
        const before = channels.length - first;
        queue.read(leaving, outputs, before, 0, length);
        ease(outputs, before, leavesIn - sinceCross, false);
        ease(outputs, first, -sinceCross, true);
        sinceCross += length;
      }
      return reports;
    },
  };
}
