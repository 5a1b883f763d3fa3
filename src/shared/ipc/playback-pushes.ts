import type { OutputWindowState } from '../playback/output-state';
import type { BedTrack, PadPurpose, PreparedSlide } from '../playback/prepared-slide';
import type { PlaybackPlaylistInfo, PlaybackPublicState } from '../playback/session-records';
import type { SongLive, SongMixes, SongOrder } from '../playback/song-on-air';
import type { StoredRigs } from '../settings/rigs';
import { type EmptyPayload, push, pushTable } from './define';
import type { KeyTempo, SpeakersInForce, SplitTrackVolumes } from './playback';
import type { OutputMediaErrorReport } from './playback-reports';

export interface SlideChange {
  readonly index: number;
  readonly slide: PreparedSlide | null;
  readonly anchorSlideId: string | null;
  readonly occupancyId: number;
}

/** A crossfade begins; seconds throughout. */
export interface TransitionStart {
  readonly type: 'crossfade';
  /** The overlap. */
  readonly duration: number;
  readonly fadeOutDuration: number;
  readonly fadeInDuration: number;
  /** The wait before the outgoing fade begins. */
  readonly fadeOutDelay: number;
  readonly nextSlide: PreparedSlide | null;
  /** The occupancy, in decimal, that the incoming slide will carry. */
  readonly nextOccupancyId?: string;
  /** The bars that the incoming song is counted in over. */
  readonly countInBars?: number;
}

/** While `lapIsSlideEnd`, a looping slide plays out its lap instead of looping again. */
export interface PauseAtEndChange {
  readonly pauseAtEnd: boolean;
  readonly lapIsSlideEnd: boolean;
}

export interface PadAtEndChange {
  readonly padAtEnd: boolean;
  readonly lapIsSlideEnd: boolean;
}

export interface PadLevelChange {
  readonly purpose: PadPurpose;
  /** The gain that pads of this purpose play at. */
  readonly level: number;
  /** The pad of that purpose on air, with the volume it moved to. */
  readonly onAir: { readonly slideId: string; readonly volume: number } | null;
}

export interface SongMixTaken {
  readonly slideId: string;
  readonly live: SongLive | null;
  readonly capo: number | null;
}

export const playbackPushes = pushTable({
  'playback:output-window': push<OutputWindowState>()('playback:output-window', 'controller'),
  'playback:output-media-error': push<OutputMediaErrorReport>()('playback:output-media-error', 'controller'),
  /** Null once no session is open. */
  'playback:state-update': push<PlaybackPublicState | null>()('playback:state-update', 'both'),
  'playback:slide-change': push<SlideChange>()('playback:slide-change', 'both'),
  'playback:transition-start': push<TransitionStart>()('playback:transition-start', 'both'),
  /** The outgoing slide stays. */
  'playback:transition-cancel': push<EmptyPayload>()('playback:transition-cancel', 'both'),
  /** The crossfade lands where it has got to. */
  'playback:transition-complete': push<EmptyPayload>()('playback:transition-complete', 'both'),
  'playback:pause-at-end-change': push<PauseAtEndChange>()('playback:pause-at-end-change', 'both'),
  'playback:pad-at-end-change': push<PadAtEndChange>()('playback:pad-at-end-change', 'both'),
  /** Picture and sound fade to black over `duration` seconds. */
  'playback:pause-fade-start': push<{ duration: number }>()('playback:pause-fade-start', 'both'),
  'playback:pause-fade-cancel': push<EmptyPayload>()('playback:pause-fade-cancel', 'both'),
  'playback:waiting-advance': push<EmptyPayload>()('playback:waiting-advance', 'controller'),
  'playback:playlist-info': push<PlaybackPlaylistInfo | null>()('playback:playlist-info', 'controller'),
  'playback:preload-slide': push<{ index: number; slide: PreparedSlide | null }>()('playback:preload-slide', 'both'),
  /** The whole bed that is on this computer now, in feed order. */
  'playback:group-bed-tracks': push<{ groupId: string; tracks: readonly BedTrack[] }>()(
    'playback:group-bed-tracks',
    'both',
  ),
  'playback:ended': push<{ action: 'exit' }>()('playback:ended', 'both'),
  'playback:volume-change': push<{ volume: number }>()('playback:volume-change', 'output'),
  'playback:split-track-change': push<SplitTrackVolumes>()('playback:split-track-change', 'both'),
  'playback:mono-output-change': push<SpeakersInForce>()('playback:mono-output-change', 'both'),
  'playback:audio-rigs-change': push<{ rigs: StoredRigs }>()('playback:audio-rigs-change', 'both'),
  'playback:pad-level-change': push<PadLevelChange>()('playback:pad-level-change', 'both'),
  'playback:key-tempo-change': push<KeyTempo>()('playback:key-tempo-change', 'both'),
  /** Media seconds, unlike the request of the same name. */
  'playback:seek': push<{ time: number }>()('playback:seek', 'both'),
  /** Only the window sounding the song acts on a tap, and it answers with the order it then plays. */
  'playback:song-strip-tap': push<{ itemId: string }>()('playback:song-strip-tap', 'both'),
  'playback:song-pad-tap': push<EmptyPayload>()('playback:song-pad-tap', 'both'),
  /** The pad that the song holds on lets go into the song. */
  'playback:song-pad-release': push<EmptyPayload>()('playback:song-pad-release', 'both'),
  /** The slide's own order, before a seek that lands in it. */
  'playback:song-own-order': push<{ slideId: string; order: SongOrder }>()('playback:song-own-order', 'both'),
  'playback:song-mix-taken': push<SongMixTaken>()('playback:song-mix-taken', 'both'),
  'playback:song-content': push<{ slide: PreparedSlide }>()('playback:song-content', 'both'),
  'playback:song-mixes': push<{ packageFileId: string; mixes: SongMixes }>()('playback:song-mixes', 'both'),
  'playback:song-pad-landed': push<{ slideId: string; padUrl: string }>()('playback:song-pad-landed', 'both'),
  'playback:backdrop-landed': push<{ fileId: string }>()('playback:backdrop-landed', 'both'),
});
