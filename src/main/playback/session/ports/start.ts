import type { ResumeAt } from '../../../../shared/ipc/playback';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';

/** A stored playlist, ready for the session to expand. */
export interface PreparedPlaylist {
  readonly id: string;
  readonly title: string | null;
  readonly description: string | null;
  /** As stored. */
  readonly finalAction: string | null;
  readonly slides: readonly PreparedSlide[];
}

/** One item of the library, played without a playlist. */
export interface LibraryMediaItem {
  readonly fileId: string;
  readonly productId: string | null;
  readonly variantId: string | null;
  readonly title: string | null;
  readonly mediaType: string | null;
  readonly mediaUrl: string | null;
  readonly accessType: string | null;
  readonly thumbnailUrl: string | null;
  readonly musicKey: string | null;
  /** The grant that a streamed play was issued under. */
  readonly serveId: string | null;
  readonly reportPlayback: boolean;
  readonly fileDurationSeconds: number | null;
}

interface StartOptions {
  /** Where the operator pressed Play, for the play reports. */
  readonly context?: string;
  /** The operator agreed to take another playlist off the air. */
  readonly confirmed?: boolean;
}

export interface PlaylistStartOptions extends StartOptions {
  readonly resumeAt?: ResumeAt;
}

export interface SingleStartOptions extends StartOptions {
  /** The media second to open at. */
  readonly startAtSec?: number;
}

export interface PreviewStartOptions extends StartOptions {
  /** Opens the slide as the operator's single. */
  readonly asSingle?: boolean;
}

/** Anything but `started` left the session on air as it was. */
export type PlaylistStartOutcome =
  | 'started'
  | { readonly needsConfirmation: 'playlist-to-playlist' }
  | { readonly refused: 'Playlist has no slides' | 'No available slides in playlist' };

export type OneSlideStartOutcome =
  'started' | { readonly needsConfirmation: 'playlist-to-single' } | { readonly refused: 'file-unavailable' };
