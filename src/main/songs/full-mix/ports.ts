import type { StoreFile } from '../../../shared/ipc/catalogue';
import type { FullMixState } from '../../../shared/ipc/songs';
import type { Log } from '../../../shared/log';
import type { SongDownloads } from '../../../shared/settings/song-downloads';
import type { Result } from '../../../shared/values/result';
import type { FileRepository } from '../../db/files/file-repository';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { ServicePorts } from '../after-service';
import type { SongLibrary } from '../library/song-library';
import type { SongSlidePorts } from '../slides/ports';

/** A version of a song as the store describes it now, as far as this needs it. */
export interface SongInStore {
  readonly files: readonly StoreFile[];
}

/** Ids that outlast the run, in the order in which they came. */
export interface KeptIds {
  all(): readonly string[];
  set(ids: readonly string[]): void;
}

export interface FullMixPorts<Song extends SongInStore> {
  readonly files: Pick<FileRepository, 'getById' | 'getByVariant' | 'getCompleted'>;
  readonly library: Pick<SongLibrary, 'landedSong'>;
  /** Null when the store can't be asked now. */
  readonly fetchVariant: (productId: string, variantId: string) => Promise<Song | null>;
  /** Queues the stems of a song that is here. */
  readonly queueStems: (song: Song, stems: StoreFile) => Promise<Result & { readonly code?: string }>;
  readonly deleteDownload: (fileId: string) => { readonly success: boolean };
  /** Songs whose Full mix the operator took off this computer: no playlist brings it back. */
  readonly removedByOperator: KeptIds;
  readonly changed: (packageFileId: string, state: FullMixState) => void;
  readonly log: Log;
}

/** What decides whether a song's Full mix is wanted. */
export interface WantedMixPorts extends ServicePorts {
  readonly arrangements: Pick<SongSlidePorts['arrangements'], 'forSong'>;
  readonly playlists: Pick<PlaylistRepository, 'getAll' | 'getSlides' | 'getSongSlides' | 'getSongIds'>;
  readonly openSongs: SongSlidePorts['openSongs'];
  /** This computer's setting; null plays the Simple mix. */
  readonly songDownloads: () => SongDownloads | null;
  readonly log: Log;
}

export const withId = (ids: readonly string[], id: string): readonly string[] =>
  ids.includes(id) ? ids : [...ids, id];
export const withoutId = (ids: readonly string[], id: string): readonly string[] => ids.filter((other) => other !== id);
