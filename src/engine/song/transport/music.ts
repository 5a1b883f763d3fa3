import type { SongDeckReport } from '../deck/song-deck';
import type { FedSong } from '../feed/fed-song';
import type { FeedNews, Queued, SongFeed } from '../feed/song-feed';
import type { SongNodes } from '../graph/song-nodes';
import type { StemSchedule } from '../schedule/stem-schedule';

/**
 * Where a song's music is in its plan, run after run. Two positions differ by as much as the key stage holds sound back:
 * what the deck has played, from which music goes on, and what is heard, which words and pads go by.
 */
export interface Music {
  /** Where the run began, or where the music rests. */
  readonly fromSec: number;
  readonly playedSec: number;
  readonly heardSec: number;
  /** A second within the item that counts as sounding: at an item's end the clock is a little past it. */
  readonly soundingSec: number;
  readonly queued: Queued;
  /** The music is being taken away. */
  readonly isFading: boolean;
  readonly isRingingOut: boolean;
  /** Moves the place at which the music rests. What sounds is to be taken away, or rings out by itself. */
  rest(planSec: number): void;
  /** Plays a schedule from there. */
  run(song: FedSong, schedule: StemSchedule): void;
  replace(schedule: StemSchedule): void;
  /** An order change has moved what sounds by some seconds of the plan. */
  shift(seconds: number): void;
  /** Takes the music away and stops the deck; then tells that it is quiet, once for all that was asked meanwhile. */
  fadeOut(seconds?: number): void;
  stop(): void;
  /** Settles once no music is being taken away. */
  faded(): Promise<void>;
  hear(report: SongDeckReport): FeedNews;
}

export interface MusicHost {
  /** The plan's length. */
  endSec(): number;
  /** A fade is over. */
  quiet(): void;
}

/** A seek's or a pause's: short, and no click. */
const BUS_FADE_SEC = 0.025;
/** The audio thread may be so far behind the page. */
const BUS_SETTLE_SEC = 0.01;
const SOUNDING_LAG_SEC = 0.5;

export function createMusic(nodes: SongNodes, feed: SongFeed, host: MusicHost): Music {
  let fromSec = 0;
  let isRunning = false;
  let fading: ReturnType<typeof setTimeout> | null = null;
  let waiting: (() => void)[] = [];

  function playedSec(): number {
    return isRunning ? Math.min(fromSec + feed.playedSec, feed.queued.planSec, host.endSec()) : fromSec;
  }

  function heardSec(): number {
    return Math.max(fromSec, playedSec() - feed.heldBackSec);
  }

  function end() {
    if (fading) clearTimeout(fading);
    fading = null;
    feed.stop();
    for (const settle of waiting) settle();
    waiting = [];
  }

  function rest(planSec: number) {
    isRunning = false;
    fromSec = planSec;
  }

  return {
    get fromSec() {
      return fromSec;
    },
    get playedSec() {
      return playedSec();
    },
    get heardSec() {
      return heardSec();
    },
    get soundingSec() {
      return Math.max(fromSec, heardSec() - SOUNDING_LAG_SEC);
    },
    get queued() {
      return feed.queued;
    },
    get isFading() {
      return fading !== null;
    },
    get isRingingOut() {
      return feed.isRingingOut;
    },
    rest,
    run(song, schedule) {
      isRunning = true;
      feed.begin(song, schedule, fromSec);
    },
    replace: feed.replace,
    shift(seconds) {
      fromSec += seconds;
      feed.shift(seconds);
    },
    fadeOut(seconds = BUS_FADE_SEC) {
      feed.drop();
      if (fading) return;
      nodes.fadeBuses(seconds);
      fading = setTimeout(
        () => {
          end();
          host.quiet();
        },
        // The fade begins a buffer from now, and the audio thread may only just have filled one.
        (2 * nodes.baseLatencySec + seconds + BUS_SETTLE_SEC) * 1000,
      );
    },
    stop: end,
    faded: () => (fading ? new Promise((resolve) => waiting.push(resolve)) : Promise.resolve()),
    hear: feed.hear,
  };
}
