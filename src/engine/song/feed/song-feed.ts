import type { DeckClock } from '../deck/deck-messages';
import type { SongDeckReport } from '../deck/song-deck';
import type { SongNodes } from '../graph/song-nodes';
import { endFrame, type StemPiece } from '../pieces/stem-piece';
import type { Planes } from '../planes';
import { NOTHING, type StemSchedule } from '../schedule/stem-schedule';
import type { FedSong } from './fed-song';
import { createStepQueue, type QueuedStep, type StepQueue } from './step-queue';

/**
 * Gives the deck a song run by run: every stem is read a short way ahead of the music, so that a change of what follows
 * still reaches nearly all of it. A run begins at a plan second, and each recording second of it is one of the plan's.
 */
export interface SongFeed {
  /** How far the deck has been given sound. */
  readonly queued: Queued;
  /** Recording seconds played since the run began; 0 until it sounds. */
  readonly playedSec: number;
  /** By so many recording seconds, what is heard is behind that. */
  readonly heldBackSec: number;
  /** The run has been given a note that rings on into a pad. */
  readonly isRingingOut: boolean;
  /** Has a song's files decode what a schedule begins with: played soon, it then begins at once. */
  getReady(song: FedSong, schedule: StemSchedule): Promise<void>;
  /** Plays a schedule from its first step on, as soon as enough of it has been read. */
  begin(song: FedSong, schedule: StemSchedule, fromPlanSec: number): void;
  /** Has other steps follow what the deck holds. */
  replace(schedule: StemSchedule): void;
  /** What the deck holds lies so many seconds later in the plan, since the order has changed. */
  shift(seconds: number): void;
  /** Gives the deck nothing more: it plays out what it holds until it is stopped. */
  drop(): void;
  stop(): void;
  /** Follows the deck, and answers what its report means for the music. */
  hear(report: SongDeckReport): FeedNews;
}

export interface Queued {
  readonly planSec: number;
  /** The recording frame that it ends on; null before there is any. */
  readonly frame: number | null;
  /** There is more to come. */
  readonly ahead: boolean;
}

export type FeedNews =
  | 'nothing'
  | 'playing'
  | 'musicOver'
  | 'ringOutOver'
  | 'starved'
  /** The deck refused a step, which may have held the song's end: the music is to play again from where it is. */
  | 'replay'
  /** It refused another before any of that sounded. */
  | 'refused';

export interface SongFeedOptions {
  readonly nodes: SongNodes;
  /** The click and the calls over a piece of the band; null is off the plan's clock. */
  cuePlanes(band: StemPiece, fromPlanSec: number | null): readonly Planes[];
}

/** Time to hand the deck its first steps, before all stems start together. */
const START_LEAD_SEC = 0.08;
const CHUNK_SEC = 0.5;
/** The most that the deck is given at once. */
export const LONGEST_PIECE_SEC = 1.5 * CHUNK_SEC;
const AHEAD_SEC = 1.5;
/** What is held at the start lasts for so many readings of another piece, as long as the last one took. */
const READINGS_HELD = 3;
/** Once the deck has rested for so much longer than the key stage holds sound back, that is silent too. */
const DRY_SEC = 0.05;

interface ReadStep extends QueuedStep {
  readonly from: StepQueue;
  readonly stems: readonly Planes[];
}

export function createSongFeed({ nodes, cuePlanes }: SongFeedOptions): SongFeed {
  let song: FedSong | null = null;
  /** The run that is fed, and the one that the deck plays. */
  let run = 0;
  let deckRun = 0;
  /** What the deck last told. Null until it starts. */
  let clock: Pick<DeckClock, 'frame' | 'played' | 'heldBack'> | null = null;
  let steps = createStepQueue(NOTHING);
  let queuedSec = 0;
  let queuedFrame: number | null = null;
  let givenSec = 0;
  /** The run of which a step is being read: one at a time, which keeps them in order. */
  let reading = 0;
  let tags = 0;
  let musicTag = 0;
  let ringTag = 0;
  let ringRun = 0;
  let replayed: FedSong | null = null;
  let stoppedFrame = Number.NEGATIVE_INFINITY;

  function playedSec(): number {
    if (!clock || !song) return 0;
    const sinceSec = Math.max(0, nodes.currentFrame - clock.frame) / nodes.outputRate;
    return clock.played / song.rate + sinceSec * nodes.rate;
  }

  /** The next step with its sound; null when there is none left, or when another run is fed by then. */
  async function readNext(of: number, played: FedSong): Promise<ReadStep | null> {
    reading = of;
    let next: ReadStep | null = null;
    while (of === run && !next) {
      const from = steps;
      const taken = from.take(CHUNK_SEC * played.rate);
      if (!taken) break;
      const stems = await played.read(taken.step);
      // What was read of another order is thrown away.
      if (of === run && from === steps) next = { ...taken, from, stems };
    }
    if (reading === of) reading = 0;
    return next;
  }

  function give({ step: { band }, isRingOut, ends, stems }: ReadStep, rate: number) {
    const planes = [...stems, ...cuePlanes(band, isRingOut ? null : queuedSec)];
    const sec = band.count / rate;
    givenSec += sec;
    if (!isRingOut) {
      queuedSec += sec;
      queuedFrame = endFrame(band);
    }
    if (ends === 'nothing') {
      nodes.send({ type: 'queue', run, planes });
      return;
    }
    tags += 1;
    if (ends === 'ringOut') ringTag = tags;
    else musicTag = tags;
    if (ends === 'music') ringRun = run;
    nodes.send({ type: 'queue', run, planes, tag: tags, last: ends !== 'music' });
  }

  async function start(of: number, played: FedSong) {
    let opening: ReadStep[] = [];
    let enoughSec = CHUNK_SEC;
    const openingSec = () => opening.reduce((sec, { step }) => sec + step.band.count, 0) / played.rate;
    while (openingSec() < enoughSec) {
      const askedFrame = nodes.currentFrame;
      const next = await readNext(of, played);
      if (of !== run) return;
      opening = opening.filter(({ from }) => from === steps);
      if (!next) break;
      opening.push(next);
      const readSec = (nodes.currentFrame - askedFrame) / nodes.outputRate;
      enoughSec = Math.min(AHEAD_SEC, Math.max(CHUNK_SEC, READINGS_HELD * readSec));
    }
    if (opening.length === 0) return;

    const atFrame = nodes.currentFrame + Math.round(START_LEAD_SEC * nodes.outputRate);
    clock = { frame: atFrame, played: 0, heldBack: nodes.keyShiftLatency };
    deckRun = run;
    nodes.openBuses();
    nodes.send({ type: 'start', run, atFrame });
    for (const step of opening) give(step, played.rate);
    await fill(of, played);
  }

  async function fill(of: number, played: FedSong) {
    if (reading === of) return;
    while (of === run && givenSec < playedSec() + AHEAD_SEC) {
      const next = await readNext(of, played);
      if (!next) return;
      give(next, played.rate);
    }
  }

  return {
    get queued() {
      return { planSec: queuedSec, frame: queuedFrame, ahead: !steps.isEmpty || reading === run };
    },
    get playedSec() {
      return playedSec();
    },
    get heldBackSec() {
      return clock ? (clock.heldBack / nodes.outputRate) * nodes.rate : 0;
    },
    get isRingingOut() {
      return ringRun === run;
    },
    async getReady(played, schedule) {
      const opening = createStepQueue(schedule);
      const of = run;
      for (let sec = 0; sec < AHEAD_SEC && of === run; ) {
        const next = opening.take(CHUNK_SEC * played.rate);
        if (!next) return;
        await played.read(next.step);
        sec += next.step.band.count / played.rate;
      }
    },
    begin(played, schedule, fromPlanSec) {
      song = played;
      run += 1;
      clock = null;
      steps = createStepQueue(schedule);
      queuedSec = fromPlanSec;
      queuedFrame = null;
      givenSec = 0;
      // Before anything is read: the key stage's threads take a moment for it.
      const restedFrames = nodes.currentFrame - stoppedFrame;
      if (restedFrames > nodes.keyShiftLatency + DRY_SEC * nodes.outputRate) nodes.realignKeyShift();
      void start(run, played);
    },
    replace(schedule) {
      steps = createStepQueue(schedule);
    },
    shift(seconds) {
      queuedSec += seconds;
    },
    drop() {
      run += 1;
    },
    stop() {
      nodes.send({ type: 'stop', run: deckRun });
      stoppedFrame = nodes.currentFrame;
      run += 1;
      clock = null;
      steps = createStepQueue(NOTHING);
    },
    hear(report) {
      if (!song || !('run' in report) || report.run !== run) return 'nothing';
      switch (report.type) {
        case 'clock':
          clock = report;
          if (report.played > 0) replayed = null;
          void fill(run, song);
          return 'playing';
        case 'played':
          if (report.tag === musicTag) return 'musicOver';
          return report.tag === ringTag ? 'ringOutOver' : 'nothing';
        case 'starved':
          return 'starved';
        case 'refused': {
          const isAgain = replayed === song;
          replayed = song;
          return isAgain ? 'refused' : 'replay';
        }
      }
    },
  };
}
