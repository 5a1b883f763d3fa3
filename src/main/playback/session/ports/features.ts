import type { PadPurpose, PreparedSlide, PreparedTransition } from '../../../../shared/playback/prepared-slide';
import type { LiveApplyOutcome, LiveDiff } from '../../../../shared/playback/session-records';
import type { LiveSession } from '../state/live-session';
import type { RunningSession } from '../state/running-session';
import type { GroupExit } from './driver';
import type { PreparedPlaylist } from './start';

/** What plays around the transport. Each is made once, over the session, and holds no copy of the queue. */
export interface SessionFeatures {
  readonly song: SongOnAir;
  readonly padAtEnd: PadAtEnd;
  readonly pauseFade: PauseFade;
  readonly exitBridge: ExitBridge;
  readonly liveEdit: LiveEdit;
  readonly levels: LiveLevels;
  readonly bedTracks: GroupBedTracks;
  readonly reports: PlayReports;
}

export type FeaturesFactory = (session: SessionForFeatures) => SessionFeatures;

/** The session as its features see it: they read the running one, and change its queue only whole. */
export interface SessionForFeatures {
  live(): RunningSession | null;
  /** Tells the controller of a changed queue. */
  announceQueue(): void;
  broadcast(): void;
  /** Times the slide on air again after its length or rate changed. */
  retime(): void;
  /** Moves the slide on air to another tempo at the same place of its media. */
  changeRate(rate: number): void;
  /** Plans the end of the slide on air anew, when it plays. */
  replan(): void;
  seek(slideElapsedSec: number): void;
  /** Fade to pause has run: the slide holds on black. */
  landFadedHold(): void;
  /** Undoes that hold; answers true when it started the transport. */
  releaseFadedHold(): boolean;
}

/** The multitrack song playing now, as its engine reports it and the operator changes it for this play. */
export interface SongOnAir {
  /**
   * The slide's length on the session's clock, from its file's own: without an end while a pad is coming or holding.
   */
  lengthOf(slide: PreparedSlide, fileDurationSec: number | null): number;
  leaving(): void;
  ended(): void;
  countIn(slideId: string | null, bars: number): void;
  countFade(slideId: string, bars: number): void;
  fadeCalledOff(): void;
  /** Lets a holding pad go into the song; false when none holds. */
  releasePad(): boolean;
  padLanded(): void;
  missingPadKeys(): readonly string[];

  takeOrder(report: unknown): void;
  takePad(report: unknown): void;
  takeLock(report: unknown): void;
  takeMix(report: unknown): void;

  tapStrip(itemId: string): void;
  tapPad(): void;
  /** Seconds of the song's own order, as the strip draws it. */
  seekDrawn(drawnSec: number): void;
  setGroup(slideId: string, change: unknown): void;
  setStem(slideId: string, change: unknown): void;
  takeStartingMix(slideId: string, mix: unknown): void;
  setMaster(slideId: string, level: unknown): void;
  setFullMixer(slideId: string, on: unknown): void;
  setLyrics(slideId: string, choice: unknown): void;
  setCapo(slideId: string, fret: unknown): void;
  resetLive(slideId: string): void;
}

/** The pads that the operator puts after the slide on air. */
export interface PadAtEnd {
  isOffered(slide: PreparedSlide): boolean;
  isReady(slide: PreparedSlide, occupancyId: number): boolean;
  /** Asks again after a download; true when the answer changed. */
  recheckReady(slide: PreparedSlide, occupancyId: number): boolean;
  /** Takes out pads that a load leaves behind; answers where the slide asked for stands now. */
  land(targetIndex: number): number;
  /** The last pad holds while it sounds. */
  isLastPad(index: number): boolean;
  /** Takes the new volume to the planned pads that were set aside. */
  setAsideVolume(purpose: PadPurpose, volume: number): void;
  reset(): void;
}

/** The fade to black before a hold, and Fade to pause on a slide without an end. */
export interface PauseFade {
  showFromTriggers(occupancyId: number, startSec: number, durationSec: number): void;
  startIfArmed(): void;
  fadingToPause(): boolean;
  liftShown(): void;
  /** Lifts the fade when the position has left its window. */
  liftBeforeWindow(lapSec: number | null): void;
  liftForReplan(): void;
  keepOnReplan(lapSec: number | null): void;
  slideChanged(): void;
  reset(): void;
}

/** The pad out of a slideshow whose key is known only as the service steps out. */
export interface ExitBridge {
  /** The fade that the slideshow's last slide ends on while its bridge waits to be built. */
  entryFade(slide: PreparedSlide): PreparedTransition | null;
  /** Builds the bridge into the queue; null when there is none to build. */
  bind(exit: GroupExit): PreparedTransition | null;
  dropStaleBridge(targetIndex: number): void;
}

/** Edits of the running playlist. */
export interface LiveEdit {
  begin(playlist: PreparedPlaylist): void;
  reset(): void;
  /** A slide was loaded: an Apply that waited for a crossfade runs now. */
  landed(): void;
  dropDeferred(): void;
  apply(persisted: PreparedPlaylist): LiveApplyOutcome;
  pending(load: PreparesPlaylist): LiveDiff | 'no-session' | 'no-playlist';
  revert(restore: (copy: unknown) => void, load: PreparesPlaylist): 'reverted' | 'no-copy';
}

export type PreparesPlaylist = (playlistId: string) => PreparedPlaylist | null;

/** Levels that are heard as they are dragged and stored once the drag settles. */
export interface LiveLevels {
  /** The session's volume as the level of the bed on air, when there is one. */
  setBedVolume(level: number): void;
  dragVocal(rowId: string, level: number): void;
  /** Writes what hasn't settled. */
  flush(): void;
}

export interface GroupBedTracks {
  /** Null for the slideshow on screen. */
  refresh(groupId: string | null): { readonly refreshed: boolean; readonly count?: number };
}

/** What was played for how long, for the licence reports. */
export interface PlayReports {
  labelStart(kind: LiveSession['tag'], context: string | null): void;
  hasOpenPlay(): boolean;
  endPlay(positionSec: number): void;
  onPlaying(): void;
  onPaused(positionSec: number): void;
  slideEntered(slide: PreparedSlide, at: { readonly playing: boolean; readonly positionSec: number }): void;
  mediaTimeReported(
    slide: PreparedSlide,
    report: { readonly previousSec: number; readonly currentSec: number; readonly playing: boolean },
  ): void;
  checkMilestones(positionSec: number): void;
  bufferingChanged(buffering: boolean, at: { readonly playing: boolean; readonly positionSec: number }): void;
  failPlay(positionSec: number, reason: string): void;
  leaveGroupEntry(): void;
  /** Sends what is queued now. */
  flush(): Promise<void>;
  stopPosting(): void;
}
