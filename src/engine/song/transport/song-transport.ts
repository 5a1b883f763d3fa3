import type { Log } from '../../../shared/log';
import type { SongMix, StripItem } from '../../../shared/playback/song-on-air';
import { seekPlanSec } from '../../../shared/songs/plan/pickups';
import { type Plan, type Position, plan, position } from '../../../shared/songs/plan/song-plan';
import { round } from '../../../shared/values/rounding';
import { type CountIn, countInBeat, countInPlay, restingPoint } from '../cues/count-in';
import type { CuePlay } from '../cues/cue-plan';
import type { SongDeckReport } from '../deck/song-deck';
import { createSongFeed, type FeedNews } from '../feed/song-feed';
import type { SongNodes } from '../graph/song-nodes';
import { createPadHold, type MusicFollows } from '../pads/pad-hold';
import { PAD_STOP_SEC } from '../pads/pad-sound';
import type { SongPads } from '../pads/song-pads';
import type { StemPiece } from '../pieces/stem-piece';
import type { Planes } from '../planes';
import type { CountInBeat } from '../song-controls';
import { createMusic } from './music';
import {
  createFixedItems,
  followOrder,
  followPads,
  joins,
  type MusicMove,
  padPlaces,
  reordered,
} from './order-changes';
import { type Score, scheduleFrom } from './score';
import type { OpenSong } from './song-files';

/** Plays an open song in its order, holds it on its pads, and has the music follow every change of either. */
export interface SongTransport extends SongPads {
  readonly isPlaying: boolean;
  /** It plays, and its music isn't being taken away. */
  readonly isSounding: boolean;
  /** Nothing of the song can be heard. */
  readonly isQuiet: boolean;
  /** The files that play. */
  readonly mix: SongMix;
  /** The length of the recording. */
  readonly recordingEndSec: number;
  /** What is heard now. */
  readonly position: Position;
  /** The same, with the count and the opening lead below 0. */
  readonly heardPlanSec: number;
  /** Null while the song doesn't play. */
  readonly countInBeat: CountInBeat | null;
  readonly arrangement: readonly StripItem[];
  /** How many items a new order can't change any more; one past the order's end once nothing can follow its last. */
  readonly fixedItemCount: number;
  /** Whether the music would go on into an order without a break. */
  joinsOn(items: readonly StripItem[]): boolean;

  /** Takes a song whose graph is made. It rests where the one before did, which may be the same on other files. */
  take(song: OpenSong): void;
  /** Stops at once and can't play until another song is taken; order and place stay. */
  stop(): void;
  /** Forgets the song for another one, which will be played in this order from its top. */
  clear(items: readonly StripItem[]): void;
  /** Settles once no music is being taken away. */
  faded(): Promise<void>;
  /** Plays on from where the song rests; from its top, counted in over so many bars. */
  play(countInBars: number): void;
  pause(): void;
  /** A pad that sounds is left. */
  seek(planSec: number): void;
  /** The music goes on; only where the deck holds what the order changes does it dip and play again. */
  setArrangement(items: readonly StripItem[]): void;
  hear(report: SongDeckReport): void;
}

export interface TransportHost {
  cuePlanes(band: StemPiece, fromPlanSec: number | null, play: CuePlay): readonly Planes[];
  /** The song is about to be heard. */
  sounds(): void;
  ended(): void;
  /** The song can't play any more. */
  failed(reason: string): void;
}

const NO_PLAN: Plan = { entries: [], durationSec: 0, runOutSec: 0 };

export function createSongTransport(nodes: SongNodes, log: Log, host: TransportHost): SongTransport {
  let open: OpenSong | null = null;
  let score: Score | null = null;
  let items: readonly StripItem[] = [];
  let mix: SongMix = 'full';
  let isPlaying = false;
  let count: CountIn | null = null;

  const feed = createSongFeed({ nodes, cuePlanes });
  const music = createMusic(nodes, feed, { endSec, quiet });
  const fixedItems = createFixedItems();
  const pads = createPadHold(nodes.pad, log, {
    score: () => score,
    isPlaying: () => isPlaying,
    heardSec: () => music.heardSec,
    soundingSec: () => music.soundingSec,
    feedingUpToSec: () => (isPlaying && !music.isFading ? music.queued.planSec : null),
    tempoRate: () => nodes.rate,
    nowSec: () => nodes.currentFrame / nodes.outputRate,
  });

  const songId = () => open?.song.id ?? null;

  function endSec(): number {
    return score?.plan.durationSec ?? 0;
  }

  /** Only then does a change of order or pads move the music on from where it is. */
  function carriesOn(): boolean {
    return isPlaying && !music.isFading && !pads.isHolding;
  }

  /** The deck holds no more than the count and the opening lead: any order can still follow. */
  function isBehindCount(): boolean {
    return music.queued.planSec <= 0 && music.fromSec < 0;
  }

  function cuePlanes(band: StemPiece, fromPlanSec: number | null): readonly Planes[] {
    if (!score) return [];
    const padAfter = pads.plan.afterIds(score.items);
    const play = { song: score.song, plan: score.plan, padAfter, countIn: count, tempoRate: nodes.rate };
    return host.cuePlanes(band, fromPlanSec, play);
  }

  function schedule(of: Score, fromSec: number) {
    return scheduleFrom(of, fromSec, padPlaces(of, music.soundingSec, pads));
  }

  /** Plays from where the music rests. */
  function start() {
    if (!open || !score) return;
    if (nodes.deckFailure !== null) {
      host.failed(nodes.deckFailure);
      return;
    }
    const steps = schedule(score, music.fromSec);
    if (steps.steps.length === 0) {
      end();
      return;
    }
    isPlaying = true;
    host.sounds();
    log.event('engine.song.playing', { songId: score.song.id, fromSec: round(music.fromSec, 1) });
    music.run(open.fed, steps);
  }

  function end() {
    isPlaying = false;
    music.rest(endSec());
    host.ended();
  }

  function quiet() {
    if (!isPlaying) return;
    host.sounds();
    if (!pads.isHolding) start();
  }

  /** A short dip, and the music plays again from there. */
  function resync(planSec: number) {
    music.rest(Math.min(planSec, endSec()));
    if (isPlaying) music.fadeOut();
  }

  /** Has what the deck doesn't hold yet follow a change of pads. */
  function requeue() {
    if (!score || music.isRingingOut || !carriesOn()) return;
    if (isBehindCount()) music.replace(schedule(score, music.queued.planSec));
    else move(followPads(score, music, pads));
  }

  function move(to: MusicMove) {
    if (to.move === 'on') {
      music.shift(to.shiftSec);
      if (to.schedule) music.replace(to.schedule);
    } else if (to.move === 'again') resync(to.planSec);
    else {
      pause();
      music.rest(endSec());
    }
  }

  function follow(change: MusicFollows) {
    if (change === 'requeue') requeue();
    if (change === 'resync' && carriesOn()) resync(music.playedSec);
    if (change === 'rest') {
      isPlaying = false;
      cutRingOut();
    }
  }

  /** A note that rings on over a pad goes with it. */
  function cutRingOut() {
    if (music.isRingingOut) music.fadeOut(PAD_STOP_SEC);
  }

  function musicOver() {
    if (!isPlaying) return;
    const stop = score && pads.stopIn(score, music.soundingSec);
    const ringsOn = stop !== null && music.isRingingOut;
    if (!ringsOn) music.stop();
    if (stop === null) end();
    else music.rest(pads.hold(stop));
  }

  function followDeck(news: FeedNews) {
    if (news === 'playing') pads.follow();
    if (news === 'musicOver') musicOver();
    if (news === 'ringOutOver') music.stop();
    if (news === 'starved') log.warn('engine.song.starved', { songId: songId(), atSec: round(music.playedSec, 1) });
  }

  function deckRefused(reason: string, news: FeedNews) {
    const asks = news === 'replay' ? 'replay' : news === 'refused' ? 'fail' : 'ignore';
    log.error('engine.song.deck-error', { songId: songId(), reason, asks });
    if (asks === 'fail') host.failed(reason);
    if (asks === 'replay') resync(music.playedSec);
  }

  function deckFailed(reason: string) {
    log.error('engine.song.deck-failed', { songId: songId(), reason });
    // The pad plays on by itself.
    if (pads.isHolding) music.stop();
    else if (open) host.failed(reason);
  }

  function pause() {
    if (!isPlaying) return;
    const { playedSec } = music;
    pads.silence();
    isPlaying = false;
    if (pads.isHolding) {
      cutRingOut();
      return;
    }
    music.rest(playedSec);
    music.fadeOut();
  }

  function stop() {
    isPlaying = false;
    pads.leave();
    music.stop();
    open = null;
  }

  return {
    get isPlaying() {
      return isPlaying;
    },
    get isSounding() {
      return isPlaying && !music.isFading;
    },
    get mix() {
      return mix;
    },
    get recordingEndSec() {
      return score ? score.fileLength / score.sampleRate : 0;
    },
    get isQuiet() {
      return !isPlaying && !pads.isHolding && !music.isFading && !nodes.pad.isSounding;
    },
    get position() {
      return position(score?.plan ?? NO_PLAN, music.heardSec);
    },
    get heardPlanSec() {
      return music.heardSec;
    },
    get countInBeat() {
      return score && isPlaying ? countInBeat(count, score.song, music.heardSec) : null;
    },
    get arrangement() {
      return score?.items ?? items;
    },
    get fixedItemCount() {
      if (!score || score.plan.entries.length === 0) return 0;
      const isFree = !carriesOn() || isBehindCount();
      return isFree ? position(score.plan, music.heardSec).itemIndex + 1 : fixedItems(score, music, pads);
    },
    joinsOn(next) {
      if (!score || !carriesOn() || isBehindCount()) return true;
      return joins(score, reordered(score, next), music, pads);
    },

    take(song) {
      open = song;
      mix = song.on;
      const { length: fileLength, song: recorded } = song;
      const { rate: sampleRate } = song.fed;
      score = { song: recorded, items, plan: plan(recorded, items, fileLength / sampleRate), sampleRate, fileLength };
      music.rest(Math.min(music.fromSec, endSec()));
      const { anchorPlanSec } = countInPlay(music.fromSec, recorded, score.plan, 0, null);
      void feed.getReady(song.fed, schedule(score, anchorPlanSec));
    },
    stop,
    faded: music.faded,
    clear(next) {
      items = next;
      score = null;
      count = null;
      music.rest(0);
    },
    play(countInBars) {
      if (isPlaying || !open || !score || endSec() <= 0) return;
      if (pads.isHolding) {
        isPlaying = true;
        host.sounds();
        pads.play();
        return;
      }
      // Played again, the song has all its pads again.
      if (music.fromSec >= endSec()) pads.leave();
      const begun = countInPlay(music.fromSec, score.song, score.plan, countInBars, count);
      count = begun.count;
      music.rest(begun.anchorPlanSec);
      pads.play();
      if (music.isFading) isPlaying = true;
      else start();
    },
    pause,
    seek(planSec) {
      const wasHolding = pads.isHolding;
      pads.leave();
      cutRingOut();
      music.rest(score ? seekPlanSec(score.song, score.plan, planSec) : Math.max(0, planSec));
      count = null;
      if (!isPlaying) return;
      if (wasHolding && !music.isFading) start();
      else music.fadeOut();
    },
    setArrangement(next) {
      items = next;
      if (!score) return;
      const from = score;
      const to = reordered(from, next);
      if (!carriesOn()) {
        score = to;
        music.rest(restingPoint(music.fromSec, from.plan, to.plan));
        return;
      }
      const following = isBehindCount() ? null : followOrder(from, to, music, pads);
      score = to;
      if (following) move(following);
      else music.replace(schedule(to, music.queued.planSec));
    },

    hear(report) {
      if (report.type === 'failed') {
        deckFailed(report.reason);
        return;
      }
      const news = music.hear(report);
      if (report.type === 'refused') deckRefused(report.reason, news);
      else followDeck(news);
    },

    setPadFile: (file) => follow(pads.setFile(file)),
    setEndHold: (allowed) => follow(pads.setEndHold(allowed)),
    setTalkPadLevel: pads.setTalkLevel,
    transposePads: nodes.pad.transpose,
    setPad: (itemId, file) => follow(pads.set(itemId, file)),
    releasePad() {
      const release = pads.release();
      if (!release) return;
      cutRingOut();
      if (release.to === 'end') {
        end();
        return;
      }
      music.rest(release.planSec);
      if (isPlaying && !music.isFading) start();
    },
    get isHoldingPad() {
      return pads.isHolding;
    },
    get isPadAsked() {
      return pads.plan.isAsked;
    },
    get padAfterItemId() {
      return pads.afterItemId;
    },
    padTarget: pads.target,
    get padHeldSec() {
      return pads.heldSec;
    },
    get playedPadAfterIds() {
      return pads.plan.playedAfterIds;
    },
    get padReturn() {
      const returned = score && pads.returnIn(score);
      return returned && { fromSec: returned.back.fromSec, toSec: returned.back.sectionSec };
    },
  };
}
