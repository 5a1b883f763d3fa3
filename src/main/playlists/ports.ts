import type { SlideKeyAnswer, StoreLook } from '../../shared/ipc/playlists';
import type { Log } from '../../shared/log';
import type { LegacySlideRow, SongSlideView } from '../../shared/playlists/playlist-rows';
import type { ServiceRole } from '../../shared/slides/service-role';
import type { Db } from '../db/db';
import type { FileRepository } from '../db/files/file-repository';
import type { PlaylistRepository } from '../db/playlists/playlist-repository';

/** What every part of the playlists service stands on. */
export interface PlaylistsGround {
  readonly playlists: PlaylistRepository;
  readonly files: Pick<FileRepository, 'getById' | 'getNamedFiles'>;
  /** Dates a file as used now, and tells the windows. */
  readonly markFileUsed: (fileId: string) => void;
  /** Runs all of it or nothing; what is run inside another is undone with it. */
  readonly transact: Db['transaction'];
  readonly afterCommit: Db['afterCommit'];
  /** Whole Unix seconds. */
  readonly clock: () => number;
  readonly log: Log;
}

/** The song slides, as the playlists know them. */
export interface SongsInPlaylists {
  withViews(rows: readonly LegacySlideRow[]): readonly LegacySlideRow[];
  /** Answers for one read the songs of slides, by slide; null for one that holds none. Each song is looked for once. */
  openViews(): (slideId: string) => SongSlideView | null;
  /** Whether the file is the package of a song that this computer can play, or will once it is here. */
  isSongDownload(fileId: string): boolean;
  addSongDownload(
    playlistId: string,
    fileId: string,
    position: number | null,
    placement: SongPlacement,
  ): LegacySlideRow;
}

export interface SongPlacement {
  readonly groupId: string | null;
  readonly serviceRole: ServiceRole | null;
  readonly look: StoreLook | null;
}

/** Finds the keys of slides, and stores what it finds. */
export interface SlideKeys {
  /** With `queuePads`, a key that is newly stored has its pads fetched. */
  ensureSlideKey(slideId: string, options?: { readonly queuePads?: boolean }): Promise<SlideKeyAnswer>;
  /** Finds every key of a playlist that isn't on air; never fails. */
  ensureKeysForPlaylist(playlistId: string): Promise<void>;
}
