import type { OutputWindowState } from '../playback/output-state';
import type { PadPurpose, PreparedSlide } from '../playback/prepared-slide';
import type {
  LiveApplyOutcome,
  LiveDiff,
  PlaybackSessionSnapshot,
  SessionDescriptor,
} from '../playback/session-records';
import type { SongLiveChannel, SongLiveMix } from '../playback/song-on-air';
import type { StoredRigs } from '../settings/rigs';
import type { LyricDisplayChoice } from '../songs/lyrics/lyric-choices';
import type { ArrangementContent } from '../songs/slide/song-slot';
import type { Result } from '../values/result';
import { invoke, type Namespaces } from './define';

/** What the main process declined, with the sentence that the operator reads. */
export interface Refusal {
  readonly success: false;
  readonly error: string;
}

export type Done = { readonly success: true };

/** Refused with "No active session" when nothing is on air. */
export type SessionAnswer = Done | Refusal;

/** Where the operator pressed Play; the play is reported under it. */
export type PlayContext = 'store_view' | 'library_view' | 'slide_view' | 'presentation_mode' | 'downloads_view';

export interface PlaylistStart {
  readonly playlistId: string;
  readonly context?: PlayContext;
  /** The operator agreed to take another playlist off the air. */
  readonly confirmed?: boolean;
  readonly resumeAt?: ResumeAt;
}

/** A place in the running queue, and seconds into its media. */
export interface ResumeAt {
  readonly index: number;
  readonly seconds: number;
  /** The slide there: on other displays the queue may be another. */
  readonly slideId?: string;
}

export type PlaylistStartAnswer = SessionAnswer | { readonly needsConfirmation: 'playlist-to-playlist' };

export interface SingleStart {
  readonly item: SingleItem;
  readonly confirmed?: boolean;
  readonly context?: PlayContext;
  /** The media second to open at. */
  readonly startAtSec?: number;
}

/** An item of the Store or Downloads, played without a playlist. */
export interface SingleItem {
  readonly fileId: string;
  readonly productId?: string | null;
  readonly variantId?: string | null;
  readonly title?: string | null;
  readonly mediaType?: string | null;
  /** Without an address the item is refused. */
  readonly mediaUrl?: string | null;
  readonly accessType?: string | null;
  readonly thumbnailUrl?: string | null;
  readonly musicKey?: string | null;
  /** The grant that a streamed play was issued under. */
  readonly serveId?: string | null;
  readonly reportPlayback?: boolean;
  readonly fileDurationSeconds?: number | null;
}

/** A window branches on `success`, `needsConfirmation` and `reason`, never on the words of `error`. */
export interface OneSlideStartAnswer {
  readonly success?: boolean;
  readonly error?: string;
  readonly needsConfirmation?: 'playlist-to-single';
  readonly reason?: 'file_unavailable';
}

/** What the Song Editor was opened on: a song slide, a saved arrangement, or a new arrangement from a download. */
export type SongEditSource =
  | { readonly slideId: string }
  | { readonly arrangementId: string }
  | { readonly songId: string; readonly fileId: string };

/** At least one of the three changes is present. */
export type SongGroupChange = SongLiveChannel & { readonly groupId: string };
export type SongStemChange = SongLiveChannel & { readonly file: string };

export interface KeyTempo {
  /** Semitones. */
  readonly keyOffset: number;
  readonly playbackRate: number;
}

export interface SplitTrackVolumes {
  readonly leftVolume: number;
  readonly rightVolume: number;
}

/** The speakers setting in full. */
export interface SpeakersInForce {
  /** The main speakers are one channel. */
  readonly enabled: boolean;
  /** Stereo was chosen on the switch of an earlier release. */
  readonly oldAppStereo: boolean;
}

/** Where an item was left. */
export interface ResumePoint {
  readonly position: number;
  readonly duration: number;
  /** Unix seconds. */
  readonly updated_at: number;
}

type FileKey = [productId: string, variantId: string | null, fileId: string];

export const playbackNamespaces = {
  playback: {
    start: invoke<[start: PlaylistStart], PlaylistStartAnswer>()('playback:start'),
    startSingle: invoke<[start: SingleStart], OneSlideStartAnswer>()('playback:start-single'),
    stop: invoke<[], Done>()('playback:stop'),
    fadeOut: invoke()('playback:fade-out'),
    getState: invoke<[], PlaybackSessionSnapshot | null>()('playback:get-state'),
    startPreview: invoke<[start: { slideId: string; confirmed?: boolean }], OneSlideStartAnswer>()(
      'playback:start-preview',
    ),
    startArrangement: invoke<[start: { arrangementId: string; confirmed?: boolean }], OneSlideStartAnswer>()(
      'playback:start-arrangement',
    ),
    startSongEdit: invoke<
      [start: { from: SongEditSource; content: ArrangementContent; confirmed?: boolean }],
      OneSlideStartAnswer
    >()('playback:start-song-edit'),
    prepareSlide: invoke<[slideId: string], PreparedSlide | null>()('playback:prepare-slide'),
    getSongPreview: invoke<[slideId: string, content: ArrangementContent], PreparedSlide | null>()(
      'playback:song-preview',
    ),
    /** Without an edit, the arrangement as stored. */
    getArrangementPreview: invoke<[arrangementId: string, content: ArrangementContent | null], PreparedSlide | null>()(
      'playback:arrangement-preview',
    ),
    getNewArrangementPreview: invoke<
      [songId: string, fileId: string, content: ArrangementContent],
      PreparedSlide | null
    >()('playback:new-arrangement-preview'),
    getOutputWindowState: invoke<[], OutputWindowState>()('playback:output-window-state'),
    play: invoke<[], SessionAnswer>()('playback:play'),
    pause: invoke<[], SessionAnswer>()('playback:pause'),
    next: invoke<[], SessionAnswer>()('playback:next'),
    refreshGroupBedTracks: invoke<[groupId?: string | null], { refreshed: boolean; count?: number }>()(
      'playback:refresh-group-bed-tracks',
    ),
    previous: invoke<[], SessionAnswer>()('playback:previous'),
    goToSlide: invoke<[index: number], SessionAnswer>()('playback:go-to-slide'),
    advance: invoke<[], SessionAnswer>()('playback:advance'),
    quickCrossfade: invoke<[], SessionAnswer>()('playback:quick-crossfade'),
    togglePauseAtEnd: invoke<[], { pauseAtEnd: boolean }>()('playback:toggle-pause-at-end'),
    togglePadAtEnd: invoke<[], { padAtEnd: boolean }>()('playback:toggle-pad-at-end'),
    /** Seconds of the slide's trimmed length. */
    seek: invoke<[time: number], SessionAnswer>()('playback:seek'),
    tapSongStrip: invoke<[itemId: string], SessionAnswer>()('playback:tap-song-strip'),
    tapSongPad: invoke<[], SessionAnswer>()('playback:tap-song-pad'),
    /** Seconds of the song's own order, as the strip draws it. */
    seekSong: invoke<[drawnSec: number], SessionAnswer>()('playback:seek-song'),
    setSongGroup: invoke<[slideId: string, change: SongGroupChange], SessionAnswer>()('playback:set-song-group'),
    setSongStem: invoke<[slideId: string, change: SongStemChange], SessionAnswer>()('playback:set-song-stem'),
    takeSongMix: invoke<[slideId: string, mix: SongLiveMix], SessionAnswer>()('playback:take-song-mix'),
    setSongMaster: invoke<[slideId: string, level: number], SessionAnswer>()('playback:set-song-master'),
    setSongFullMixer: invoke<[slideId: string, on: boolean], SessionAnswer>()('playback:set-song-full-mixer'),
    setSongLyrics: invoke<[slideId: string, choice: LyricDisplayChoice], SessionAnswer>()('playback:set-song-lyrics'),
    resetSongLive: invoke<[slideId: string], SessionAnswer>()('playback:reset-song-live'),
    setSongCapo: invoke<[slideId: string, fret: number], SessionAnswer>()('playback:set-song-capo'),
    setVolume: invoke<[volume: number], SessionAnswer>()('playback:set-volume'),
    setKeyTempo: invoke<[keyTempo: KeyTempo], SessionAnswer>()('playback:set-key-tempo'),
    setSplitTrackVolumes: invoke<[volumes: SplitTrackVolumes], Result>()('playback:set-split-track-volumes'),
    setVocalLevel: invoke<[vocals: { level: number }], Result>()('playback:set-vocal-level'),
    setMonoOutput: invoke<[speakers: SpeakersInForce], Done>()('playback:set-mono-output'),
    setAudioRigs: invoke<[stored: { rigs: StoredRigs }], Done>()('playback:set-audio-rigs'),
    countInChanged: invoke<[], Done>()('playback:count-in-changed'),
    /** Per cent; null is the purpose's default. */
    setPadLevel: invoke<[pad: { purpose: PadPurpose; level: number | null }], Done | Refusal>()(
      'playback:set-pad-level',
    ),
    getSession: invoke<[], SessionDescriptor | null>()('playback:get-session'),
    diffAgainstSnapshot: invoke<[], (Done & LiveDiff) | Refusal>()('playback:diff-against-snapshot'),
    /** Only the saved playlist's id is read. */
    applyLiveChanges: invoke<[saved: { playlist: unknown }], (Done & LiveApplyOutcome) | Refusal>()(
      'playback:apply-live-changes',
    ),
    revertToSnapshot: invoke<[], SessionAnswer>()('playback:revert-to-snapshot'),
  },
  playbackPosition: {
    get: invoke<FileKey, ResumePoint | null>()('playback-position:get'),
    save: invoke<[...FileKey, position: number, duration: number], Result>()('playback-position:save'),
    remove: invoke<FileKey, Result>()('playback-position:remove'),
  },
} as const satisfies Namespaces;
