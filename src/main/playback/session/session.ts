import type { SplitTrackVolumes } from '../../../shared/ipc/playback';
import type { MediaTimeReport } from '../../../shared/ipc/playback-reports';
import type { PadPurpose, PreparedSlide } from '../../../shared/playback/prepared-slide';
import type {
  PlaybackPlaylistInfo,
  PlaybackPublicState,
  PlaybackSessionSnapshot,
  SessionDescriptor,
} from '../../../shared/playback/session-records';
import type { StoredRigs } from '../../../shared/settings/rigs';
import type { ControlVerb } from './ports/diagnostics';
import type {
  LibraryMediaItem,
  OneSlideStartOutcome,
  PlaylistStartOptions,
  PlaylistStartOutcome,
  PreparedPlaylist,
  PreviewStartOptions,
  SingleStartOptions,
} from './ports/start';

/**
 * The one authority over what is on air. At most one session runs at a time; without one the transport and the reports
 * do nothing, and the reads answer their empty values.
 */
export interface PlaybackSession {
  /** A start never plays by itself, and one that isn't `started` has changed nothing. */
  start(playlist: PreparedPlaylist, options?: PlaylistStartOptions): PlaylistStartOutcome;
  startSingle(item: LibraryMediaItem, options?: SingleStartOptions): OneSlideStartOutcome;
  startPreview(slide: PreparedSlide, options?: PreviewStartOptions): OneSlideStartOutcome;
  stop(): void;
  /** Fades picture and sound to black; done after half a second, or when the session ends. It stops nothing. */
  fadeOut(): Promise<void>;
  /** Ends the session without telling the windows. */
  dispose(): void;

  play(): void;
  pause(): void;
  next(): void;
  previous(): void;
  goToSlideByOperator(index: number): void;
  /** Seconds of the slide on air. */
  seek(slideElapsedSec: number): void;
  /** Releases a hold. */
  advance(): void;
  quickCrossfade(): void;
  /** The slide on air fades to black at its end and holds; one without an end does so at once. */
  togglePauseAtEnd(): { readonly pauseAtEnd: boolean };
  /** The slide on air ends on a pad in its key, which holds. */
  togglePadAtEnd(): { readonly padAtEnd: boolean };
  /** The count-in in force has changed. */
  countInChanged(): void;
  logControl(verb: ControlVerb): void;

  setVolume(volume: number): void;
  /** Acts on a single alone. */
  setKeyTempo(keyOffset: number, playbackRate: number): void;
  setSplitTrackVolumes(volumes: { readonly [Channel in keyof SplitTrackVolumes]?: unknown }): void;
  setVocalLevel(level: number): void;
  setSpeakers(speakers: { readonly mono: boolean; readonly oldAppStereo: boolean }): void;
  setAudioRigs(rigs: StoredRigs): void;
  /** The level is a gain. */
  setPadLevel(purpose: PadPurpose, level: number): void;

  updateMediaTime(report: MediaTimeReport): void;
  handleOutputMediaEnded(report: MediaTimeReport): void;
  handleMediaStall(report: unknown): void;
  handleMediaError(report: unknown): void;
  setCurrentBedTrack(report: unknown): void;

  /** A file was downloaded, maybe a backdrop of the queue. */
  backdropLanded(fileId: string): void;
  /** Whether a playlist runs that plays the file, now or later. */
  needsFile(fileId: string): boolean;
  /** Null while no playlist runs. */
  playingPlaylistId(): string | null;

  getPublicState(): PlaybackPublicState | null;
  getState(): PlaybackSessionSnapshot;
  getPlaylistInfo(): PlaybackPlaylistInfo | null;
  getSessionDescriptor(): SessionDescriptor | null;
}
