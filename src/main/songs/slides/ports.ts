import type { SongEditorOpening } from '../../../shared/ipc/songs';
import type { Log } from '../../../shared/log';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import type { Db } from '../../db/db';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { ArrangementRepository } from '../../db/songs/arrangement-repository';
import type { SongLibrary } from '../library/song-library';
import type { SongLookups } from '../views/song-view';

/** What the song slides stand on. */
export interface SongSlidePorts {
  readonly playlists: PlaylistRepository;
  readonly library: SongLibrary;
  /** The songs that slides play, for one read: it opens each download at most once. */
  readonly openSongs: () => SongLookups['songFor'];
  readonly arrangements: ArrangementRepository;
  readonly onAir: SongOnAir;
  /** Also tells the windows. */
  readonly markFileUsed: (fileId: string) => void;
  readonly transact: Db['transaction'];
  readonly afterCommit: Db['afterCommit'];
  readonly log: Log;
  readonly settings: SongSettings;
  /** A new UUID. */
  readonly mintId: () => string;

  // What the playlists do for every slide.
  readonly projectSlide: (slide: SlideRecord) => LegacySlideRow;
  readonly reconcilePlaylistOrder: (playlistId: string) => void;
  readonly reportSlidesChanged: (change: SongSlidesChange) => void;
}

export type SongSlidesChange =
  | { readonly kind: 'slide-added' | 'media-replaced'; readonly playlistId: string }
  | { readonly kind: 'slide-rewritten'; readonly before: SlideRecord; readonly after: SlideRecord };

/** The song that plays now. */
export interface SongOnAir {
  isOnAir(slideId: string): boolean;
  /** A song played on its own is on air, but in no service. */
  inService(slideId: string): boolean;
  /** A slide's song was stored anew: it is heard at once, or else from the slide's next play. */
  saved(slideId: string, options: { readonly heard: boolean }): void;
}

/** How this computer shows and plays songs. */
export interface SongSettings {
  lyricDisplay(): SongEditorOpening['lyricDefaults'];
  songDownloads(): SongEditorOpening['songDownloads'];
  standardColour(): string | null;
}

/** Why a song slide stayed as it was. */
export class SongSlideError extends Error {
  override readonly name = 'SongSlideError';
  constructor(readonly code: SongSlideRefusal) {
    super(code);
  }
}

export type SongSlideRefusal =
  /** No such song can be played here. */
  | 'not-downloaded'
  /** A song stands among the service's slides alone. */
  | 'not-placeable'
  | 'on-air'
  | 'arrangement-not-found'
  | 'not-a-song-slide'
  | 'playlist-not-found';
