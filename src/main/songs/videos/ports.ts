import type { StoreFile } from '../../../shared/ipc/catalogue';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import type { FileRepository } from '../../db/files/file-repository';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { ServicePorts } from '../after-service';
import type { ConvertVideo } from '../slides/convert-videos';

/** A version of a song as the store describes it now, as far as this needs it. */
export interface StoreSong {
  readonly item: { readonly productId: string; readonly variantId: string | null };
  readonly files: readonly StoreFile[];
}

/** A file that a playlist of the account names. */
export type PulledReference = Readonly<Record<string, unknown>>;

export interface VideoSongPorts<Song extends StoreSong, Reference extends PulledReference> extends ServicePorts {
  readonly files: Pick<FileRepository, 'getById' | 'getByVariant' | 'getLandedSongs' | 'isReferenced'>;
  readonly playlists: Pick<
    PlaylistRepository,
    'getSlide' | 'getSlidesPlaying' | 'getFileReferences' | 'setSongUpgradeRequested'
  >;
  readonly projectSlide: (slide: SlideRecord) => LegacySlideRow;
  readonly convertVideo: ConvertVideo;
  /** The slide that the file is the main file of; null for a file that is anything else to its slide. */
  readonly slideToPlay: (playlistId: string, reference: Reference) => SlideRecord | null;

  /** Null when the store can't be asked now. */
  readonly fetchVariant: (productId: string, variantId: string) => Promise<Song | null>;
  /** Answers the package's file id, also when it is here or on its way; null when it can't be had. */
  readonly queueVariantPackage: (song: Song) => Promise<string | null>;
  readonly requeueFiles: (fileIds: readonly string[]) => RequeuedFiles;
  /** The store no longer has the file. */
  readonly markRemoved: (fileId: string) => void;
  readonly deleteDownload: (fileId: string) => unknown;
  /** Tells the windows that slides have become songs. */
  readonly changed: () => void;
}

export interface RequeuedFiles {
  readonly queuedCount: number;
  readonly queuedFileIds: readonly string[];
}
