import type { DisplayConflictInfo, DisplayInfo } from '../../../../../shared/ipc/shell';
import type { OutputWindowState } from '../../../../../shared/playback/output-state';
import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import type {
  PlaybackPlaylistInfo,
  PlaybackPublicState,
  PlaybackSessionSnapshot,
} from '../../../../../shared/playback/session-records';
import type { SongLive, SongMixHeard, SongOrder, SongPadState } from '../../../../../shared/playback/song-on-air';
import type { SongOnAir } from '../../../../../shared/songs/on-air/slide-on-air';

/** The running session, as the presenter draws and steers it. */
export interface SessionSnapshot
  extends Pick<
    PlaybackSessionSnapshot,
    | 'isPlaying'
    | 'currentIndex'
    | 'slideCount'
    | 'slideDurationSec'
    | 'mediaDurationSec'
    | 'mediaCurrentTimeSec'
    | 'transitionState'
  > {
  readonly sessionId: string;
  /** One load of a slide, never used twice. */
  readonly occupancyId: number;
  /** Anything without a playlist is a single. */
  readonly sessionTag: 'playlist' | 'single';
  /** The slide that a single was played from; null for an item of the library. Undefined until the main process has said. */
  readonly singleSlideId: string | null | undefined;
}

/** What the presenter knows. The main process decides all that is on air; this follows it. */
export interface PlaybackState {
  /** Null while no session runs. */
  readonly snapshot: SessionSnapshot | null;
  /** The running order. */
  readonly playlist: PlaybackPlaylistInfo | null;
  readonly currentSlide: PreparedSlide | null;
  readonly elapsedSec: number;
  /** Null outside a slideshow. */
  readonly slideshowElapsedSec: number | null;
  readonly pauseAtEnd: boolean;
  readonly padAtEnd: boolean;
  readonly transition: RunningTransition | null;

  /** The order that the song plays after taps on its strip; null while it plays its own. */
  readonly songOrder: { readonly slideId: string; readonly order: SongOrder } | null;
  readonly songPad: { readonly slideId: string; readonly pad: SongPadState } | null;
  readonly songOnAir: SongOnAir | null;
  /** What this play changes of the song. */
  readonly songLive: SongLive | null;
  /** Null is the arrangement's. */
  readonly songCapo: number | null;
  readonly songMix: SongMixHeard | null;
  readonly songCountIn: PlaybackPublicState['songCountIn'];
  readonly songControlsOpen: boolean;
  /** A row of the song's controls to be brought into view; each request has a number of its own. */
  readonly songControlsAsk: { readonly row: 'mixer' | 'chords'; readonly count: number };

  /** Whole per cent. */
  readonly volumePercent: number;
  /** What unmuting goes back to; null while nothing is muted. */
  readonly premuteVolume: number | null;
  /** The level shown large for a moment; each showing has a number of its own. */
  readonly hud: { readonly percent: number; readonly nonce: number } | null;
  /** Of the channel that holds the vocals, whole per cent. */
  readonly vocalPercent: number;
  /** The brand has it moved, and so does the operator. */
  readonly vocalControlsEnabled: boolean;
  /** Semitones, and whole per cent from the recording. */
  readonly keyOffset: number;
  readonly tempoPercent: number;
  /** The brand has the live key and tempo. */
  readonly keyTempoLiveEnabled: boolean;

  /** Whether the stage fills the operator's screen. */
  readonly mode: 'controller' | 'presentation';
  /** Another screen is on show, with the mini player under it. */
  readonly mini: boolean;
  readonly displays: readonly DisplayInfo[];
  readonly displayConflict: DisplayConflictInfo | null;
  readonly outputDisplayId: number | null;
  /** Null until the main process has answered: the stage counts as a muted copy. */
  readonly output: OutputWindowState | null;

  readonly endPlaylistAsked: boolean;
  /** What went wrong with the last press. */
  readonly error: string | null;
  /** Stands in the place of everything: an item that can't be played. */
  readonly lockedMessage: string | null;
  readonly buffering: boolean;
  /** The slide on air has failed. */
  readonly stageError: boolean;

  readonly spaceBarBehaviour: 'advance' | 'pause' | 'nothing';
  readonly upDownArrowBehaviour: 'volume' | 'navigate';
  readonly stripTapHintDismissed: boolean;
  readonly upNextCompact: boolean;
}

/** A crossfade, or the count-in of a song that comes. */
export interface RunningTransition {
  readonly label: 'Crossfade' | 'Count-in';
  readonly seconds: number;
  /** By `Date.now`. */
  readonly endsAt: number;
}

/** What goes with a session. */
export const NO_SESSION = {
  snapshot: null,
  playlist: null,
  currentSlide: null,
  elapsedSec: 0,
  slideshowElapsedSec: null,
  pauseAtEnd: false,
  padAtEnd: false,
  transition: null,
  songOrder: null,
  songPad: null,
  songOnAir: null,
  songLive: null,
  songCapo: null,
  songMix: null,
  songCountIn: null,
  songControlsOpen: false,
  premuteVolume: null,
  endPlaylistAsked: false,
  mode: 'controller',
  mini: false,
} as const satisfies Partial<PlaybackState>;

export const RESTING: PlaybackState = {
  ...NO_SESSION,
  songControlsAsk: { row: 'mixer', count: 0 },
  volumePercent: 100,
  hud: null,
  vocalPercent: 100,
  vocalControlsEnabled: false,
  keyOffset: 0,
  tempoPercent: 0,
  keyTempoLiveEnabled: false,
  displays: [],
  displayConflict: null,
  outputDisplayId: null,
  output: null,
  error: null,
  lockedMessage: null,
  buffering: false,
  stageError: false,
  spaceBarBehaviour: 'advance',
  upDownArrowBehaviour: 'volume',
  stripTapHintDismissed: true,
  upNextCompact: false,
};
