import type { PreparedSlide } from '../../shared/playback/prepared-slide';
import type {
  SongLive,
  SongLiveLock,
  SongMixes,
  SongMixHeard,
  SongOrder,
  SongPadState,
} from '../../shared/playback/song-on-air';
import type { LyricPage } from '../../shared/songs/lyrics/pages/section-pages';

/** What a player of a multitrack song takes from the operator and the session, and tells of the song. */
export interface SongControls {
  /** A tap on a block of the strip; answers the order that the song now plays, null when nothing changed. */
  tapStrip(itemId: string): SongOrder | null;
  tapPad(): SongOrder | null;
  /** The order and the pad that the session holds. */
  setOrder(order: SongOrder): void;
  setPad(pad: SongPadState | null): void;
  setLive(live: SongLive | null, capo: number | null, how?: LiveChange): void;
  setCueAudition(audition: CueAudition): void;
  /** Lets the pad that the song holds on go into the song. */
  releasePad(): void;
  /** Places the song, and keeps the page up until it plays or moves. */
  restOnPage(planSec: number, page: LyricPage): void;
  /** The bars that the next play from the top is counted in over; 0 plays at once. */
  setCountIn(bars: number): void;
  /** Stops the song's own click and calls, or takes them back. */
  leaveCues(left: boolean): void;
  /** Null while the song doesn't play. */
  countInBeat(): CountInBeat | null;
  /** Null until the song has been started or placed. */
  heardPlanSec(): number | null;
  /** Takes a Save; answers the order that the song now plays when that isn't the saved one. */
  applyContent(slide: PreparedSlide): SongOrder | null;
  takeMixes(packageFileId: string, mixes: SongMixes): void;
  /** A pad file that has landed for a song without one. */
  takePad(padUrl: string): void;
  /** Each is null while no song is open. */
  pad(): SongPadState | null;
  lock(): SongLiveLock | null;
  mix(): SongMixHeard | null;
}

/** A whole mix taken at once is eased in. */
export interface LiveChange {
  readonly eased: boolean;
}

/** What the Song Editor lets sound beside the music. */
export interface CueAudition {
  readonly click: boolean;
  readonly calls: boolean;
}

export interface CountInBeat {
  /** 0 once the band is in. */
  readonly beatsLeft: number;
  /** The number spoken on this beat. */
  readonly cue: number | null;
}
