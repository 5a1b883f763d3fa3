import type { PadPurpose, PreparedSlide, PreparedTransition } from '../../../../shared/playback/prepared-slide';
import type { Push } from '../../../utils/push-service';
import type { LiveSession, SongOnAirRecord } from '../state/live-session';
import type { RunningSession } from '../state/running-session';
import type { PlaybackDiagnostics } from './diagnostics';
import type { GroupExit } from './driver';
import type { PreparedPlaylist } from './start';

/** What plays around the transport, as far as the session itself calls it. Each is made once, over the session. */
export interface SessionFeatures {
  readonly song: SongOnAir;
  readonly padAtEnd: PadAtEnd;
  readonly exitBridge: ExitBridge;
  readonly liveEdit: LiveEdit;
  readonly levels: LiveLevels;
  readonly reports: PlayReports;
}

/** The session as its features see it: they read the running one, and change it only through what is offered here. */
export interface SessionForFeatures {
  /** Null while nothing is on air. */
  live(): SessionInView | null;
  /**
   * Puts another queue in place of the one that plays, each slide numbered by its place. The windows hear only of slides
   * that were replaced: a changed slide is a new one.
   */
  changeQueue(slides: readonly PreparedSlide[]): void;
  changeSong(record: SongOnAirRecord): void;
  /** Takes the title and the final action as they are stored now; what is null there stays. */
  changePlaylist(stored: Pick<PreparedPlaylist, 'title' | 'finalAction'>): void;
  /** Tells the controller of a changed queue, and the windows of the slide that comes next. */
  announceQueue(): void;
  broadcast(): void;
  /** Times the slide on air again after its length or rate changed. */
  retime(): void;
  /** Moves the slide on air to another tempo at the same place of its media. */
  changeRate(rate: number): void;
  /** Plans the end of the slide on air anew, when it plays. */
  replan(): void;
  seek(slideElapsedSec: number): void;
  /** Tells both windows. */
  readonly push: Push;
  readonly timeline: PlaybackDiagnostics['timeline'];
}

/** The running session itself: what was read of it a moment ago may have changed, though never a slide or a record. */
export type SessionInView = Readonly<
  LiveSession & Pick<RunningSession, 'endOverride' | 'fileDurationSec' | 'bedTrack'>
>;

/** The multitrack song playing now. */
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
}

/** The pads that the operator puts after the slide on air. */
export interface PadAtEnd {
  isOffered(slide: PreparedSlide): boolean;
  isReady(slide: PreparedSlide, occupancyId: number): boolean;
  /** Puts pads after the slide, in place of a bridge that was planned there; null when there are none to put. */
  insert(index: number): InsertedPads | null;
  /** Takes out pads that are still ahead of the slide, and puts back what they replaced; null when there are none. */
  takeBack(index: number): RemovedPads | null;
  /** Takes out pads that a load leaves behind; answers where the slide asked for stands now. */
  land(targetIndex: number): number;
  /** The last pad holds while it sounds. */
  isLastPad(index: number): boolean;
  /** Takes the new volume to the planned pads that were set aside. */
  setAsideVolume(purpose: PadPurpose, volume: number): void;
  /** The slide on air sounds in another key: pads that still wait are built anew. */
  renew(): void;
  reset(): void;
}

export interface InsertedPads {
  readonly pads: readonly PreparedSlide[];
  /** How many slides of a planned bridge they replace. */
  readonly salvaged: number;
}

export interface RemovedPads {
  readonly removed: number;
  /** How many slides of the planned bridge are back. */
  readonly restored: number;
}

/** The pad out of a slideshow whose key is known only as the service steps out. */
export interface ExitBridge {
  /** The fade that the slideshow's last slide ends on while its bridge waits to be built. */
  entryFade(slide: PreparedSlide): PreparedTransition | null;
  /** Builds the bridge into the queue unless it stands there already, and answers the way into it; null without one. */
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
}

/** Levels that are heard as they are dragged and stored once the drag settles. */
export interface LiveLevels {
  /** The session's volume as the level of the bed on air, when there is one. */
  setBedVolume(level: number): void;
  dragVocal(rowId: string, level: number): void;
  /** The slide on air leaves, and those that come have its levels. Silence ends with its slideshow. */
  leaving(coming: PreparedSlide): void;
  /** Writes what hasn't settled. */
  flush(): void;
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
}
