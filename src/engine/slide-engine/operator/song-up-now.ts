import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type {
  SongLive,
  SongLiveLock,
  SongMixes,
  SongMixHeard,
  SongOrder,
  SongPadState,
} from '../../../shared/playback/song-on-air';
import type { LyricPage } from '../../../shared/songs/lyrics/pages/section-pages';
import { sameSongLiveLock, sameSongPadState } from '../../../shared/songs/on-air/song-reports';
import type { SlidePlayer } from '../../players/protocol';
import type { CountInBeat, CueAudition, LiveChange, SongControls } from '../../song/song-controls';

/**
 * The way to the song on screen, and to the one that a running crossfade brings in. What is meant for a slide that has
 * left, or for one without a song, is dropped.
 */
export interface SongUpNow {
  /** Taps answer the order that the song plays from now on; null when nothing changed. */
  tapStrip(itemId: string): DecidedOrder | null;
  tapPad(): DecidedOrder | null;
  setOrder(slideId: string, order: SongOrder): void;
  setPad(slideId: string, pad: SongPadState | null): void;
  setLive(slideId: string, live: SongLive | null, capo: number | null, how?: LiveChange): void;
  setCueAudition(audition: CueAudition): void;
  releasePad(): void;
  /** Only while nothing plays. */
  restOnPage(planSec: number, page: LyricPage): void;
  /** The count that the session holds, for one slide. */
  setCountIn(countIn: SongCountIn | null): void;
  heard(): { readonly slideId: string; readonly planSec: number } | null;
  countInBeat(): CountInBeat | null;
  /** A Save; answers the order on air when the song doesn't play the saved one. */
  applyContent(slide: PreparedSlide): DecidedOrder | null;
  takeMixes(packageFileId: string, mixes: SongMixes): void;
  takePad(slideId: string, padUrl: string): void;

  /** Before a crossfade starts the player it brings in; answers the bars that count it in. */
  fadeStarting(player: SlidePlayer, slideId: string): number;
  /** The player has started: the leaving song's click makes way for a count that sounds, and for no other. */
  fadeStarted(player: SlidePlayer, bars: number): void;
  /** A cancelled count brings nothing in later. */
  fadeCalledOff(incomingSlideId: string): void;
  /** The song on screen takes its click back. */
  cuesBack(): void;

  /** Reports the pad, the lock and the mix of the song on screen, each when it has changed. Cheap enough for a frame. */
  say(): void;
}

export interface DecidedOrder {
  readonly order: SongOrder;
  readonly occupancyId: string;
}

export interface SongCountIn {
  readonly slideId: string;
  readonly bars: number;
}

/** A slide on the stage, with the occupancy that its reports are stamped with. */
export interface StagedSlide {
  readonly player: SlidePlayer;
  readonly slideId: string;
  readonly occupancyId: string;
}

export type SongReport<State> = State & Pick<StagedSlide, 'slideId' | 'occupancyId'>;

/** What the slide engine tells, and takes. A disposed engine has no slides, and takes nothing. */
export interface SongStage {
  isPlaying(): boolean;
  upNow(): StagedSlide | null;
  /** Null unless a crossfade runs. */
  incoming(): StagedSlide | null;
  /** A saved slide takes the place of the engine's own records of it. */
  takeSaved(slide: PreparedSlide): void;
  sayPad(report: SongReport<SongPadState>): void;
  sayLock(report: SongReport<SongLiveLock>): void;
  sayMix(report: SongReport<SongMixHeard>): void;
}

export function createSongUpNow(stage: SongStage): SongUpNow {
  const reportPad = createReporter(sameSongPadState, stage.sayPad);
  const reportLock = createReporter(sameSongLiveLock, stage.sayLock);
  const reportMix = createReporter(sameSongMix, stage.sayMix);
  let countIn: SongCountIn | null = null;

  const song = () => stage.upNow()?.player.song;
  const songOf = (slideId: string) => songIn(stage.upNow(), slideId);
  const barsFor = (slideId: string) => (countIn?.slideId === slideId ? countIn.bars : 0);

  function sayPad() {
    const up = stage.upNow();
    if (up) reportPad(up, up.player.song?.pad());
  }

  function say() {
    const up = stage.upNow();
    if (!up?.player.song) return;
    reportPad(up, up.player.song.pad());
    reportLock(up, up.player.song.lock());
    reportMix(up, up.player.song.mix());
  }

  function tap(decide: (song: SongControls) => SongOrder | null): DecidedOrder | null {
    const up = stage.upNow();
    if (!up?.player.song) return null;
    const order = decide(up.player.song);
    sayPad();
    return order && { order, occupancyId: up.occupancyId };
  }

  return {
    tapStrip: (itemId) => tap((song) => song.tapStrip(itemId)),
    tapPad: () => tap((song) => song.tapPad()),
    setOrder: (slideId, order) => songOf(slideId)?.setOrder(order),
    setPad: (slideId, pad) => songOf(slideId)?.setPad(pad),
    setLive: (slideId, live, capo, how) => songOf(slideId)?.setLive(live, capo, how),
    setCueAudition: (audition) => song()?.setCueAudition(audition),
    releasePad() {
      song()?.releasePad();
      sayPad();
    },
    restOnPage(planSec, page) {
      if (stage.isPlaying()) return;
      song()?.restOnPage(planSec, page);
      sayPad();
    },
    setCountIn(held) {
      countIn = held;
      const up = stage.upNow();
      up?.player.song?.setCountIn(barsFor(up.slideId));
    },
    heard() {
      const up = stage.upNow();
      const planSec = up?.player.song?.heardPlanSec() ?? null;
      return up && planSec !== null ? { slideId: up.slideId, planSec } : null;
    },
    countInBeat() {
      if (!countIn) return null;
      const counted = songIn(stage.incoming(), countIn.slideId) ?? songOf(countIn.slideId);
      return counted?.countInBeat() ?? null;
    },
    applyContent(slide) {
      stage.takeSaved(slide);
      songIn(stage.incoming(), slide.id)?.applyContent(slide);
      const up = stage.upNow();
      if (up?.slideId !== slide.id) return null;
      const order = up.player.song?.applyContent(slide);
      say();
      return order ? { order, occupancyId: up.occupancyId } : null;
    },
    takeMixes(packageFileId, mixes) {
      stage.incoming()?.player.song?.takeMixes(packageFileId, mixes);
      song()?.takeMixes(packageFileId, mixes);
    },
    takePad(slideId, padUrl) {
      songIn(stage.incoming(), slideId)?.takePad(padUrl);
      songOf(slideId)?.takePad(padUrl);
    },
    fadeStarting(player, slideId) {
      const bars = barsFor(slideId);
      player.song?.setCountIn(bars);
      return bars;
    },
    fadeStarted(player, bars) {
      const beatsLeft = player.song?.countInBeat()?.beatsLeft ?? 0;
      if (bars > 0 && beatsLeft > 0) song()?.leaveCues(true);
    },
    fadeCalledOff(incomingSlideId) {
      if (countIn?.slideId === incomingSlideId) countIn = null;
    },
    cuesBack: () => song()?.leaveCues(false),
    say,
  };
}

function songIn(staged: StagedSlide | null, slideId: string): SongControls | undefined {
  return staged?.slideId === slideId ? staged.player.song : undefined;
}

/** Passes a state on when it isn't the last one said, or was said for an earlier slide load. */
function createReporter<State>(same: (a: State, b: State) => boolean, say: (report: SongReport<State>) => void) {
  let said: { readonly occupancyId: string; readonly state: State } | null = null;
  return ({ slideId, occupancyId }: StagedSlide, state: State | null | undefined) => {
    if (!state || (said?.occupancyId === occupancyId && same(said.state, state))) return;
    said = { occupancyId, state };
    say({ ...state, slideId, occupancyId });
  };
}

function sameSongMix(a: SongMixHeard, b: SongMixHeard): boolean {
  return a.heard === b.heard && a.onPlay === b.onPlay;
}
