import type { PreparedSlide, PreparedSongDownload } from '../../../shared/playback/prepared-slide';
import type { GroupBedTracks, PendingEdits, SongControls } from '../channels/ports';
import type { LiveEdit, PadAtEnd, PlayReports, SessionFeatures, SongOnAir } from '../session/ports/features';

/**
 * All that plays around the transport. The composition makes each one over the session; the session, its channels and
 * other areas are given only what they call of it.
 */
export interface PlaybackFeatures extends SessionFeatures {
  readonly song: SongOnAir & SongControls & SongChanges;
  readonly padAtEnd: PadAtEnd & PadNews;
  readonly liveEdit: LiveEdit & PendingEdits & ServiceSlides;
  readonly reports: PlayReports & ReportDesk;
  readonly bedTracks: GroupBedTracks;
}

/** What the library asks of the song on air, and brings to it. */
export interface SongChanges {
  isOnAir(slideId: string): boolean;
  /** A song played on its own is on air, but in no service. */
  inService(slideId: string): boolean;
  /** The slide on air, when it is this arrangement played on its own. */
  standaloneFollowing(arrangementId: string): string | null;
  /**
   * Takes a save into the queue: heard at once, or else from the slide's next play. `read` may throw. Answers the keys
   * whose pads are missing since.
   */
  takeSave(
    slideId: string,
    read: () => SavedSongSlide | null,
    options?: { readonly heard?: boolean },
  ): readonly string[];
  /** A song's own Full mixer switch was set: the next Play opens that mix, and what was changed for this one stays. */
  takeFullMixer(slideId: string, on: boolean): void;
  /** A package has other mixes now. */
  takeMixes(packageFileId: string, mixes: PreparedSongDownload['mixes']): void;
  /** A file was downloaded, maybe the pad that a queued song lacks. */
  padLanded(): void;
}

export interface PadNews {
  /** A file was downloaded, maybe the pad that the slide on air lacks at its end. */
  fileLanded(): void;
}

export interface ServiceSlides {
  /** A file was downloaded, maybe of slides ahead that the service had to leave out: they take their places. */
  takeLanded(): void;
  /** Files of the operator's own hold something else now, or have other posters: the service shows and plays those. */
  takeChangedFiles(fileIds: readonly string[]): void;
}

/** The slide prepared again from what is stored, and that itself. */
export interface SavedSongSlide {
  readonly slide: PreparedSlide;
  readonly slot: unknown;
}

/** The reports' other doors: the previews that play outside the session, and what ends the sending. */
export interface ReportDesk {
  preview(event: PreviewReport): { readonly started: boolean };
  stopPosting(): void;
}

export type PreviewReport =
  | { readonly kind: 'start'; readonly fileId: string; readonly context: string }
  | { readonly kind: 'playing' | 'paused' | 'milestone' | 'end'; readonly positionSec: number };
