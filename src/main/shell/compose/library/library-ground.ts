import type { Connection } from '../../../db/connection';
import type { PictureCache } from '../../../pictures/picture-cache';
import type { ServiceMusicFeed } from '../../../store/feeds/service-music-feed';
import type { Online } from '../application/online';
import type { Repositories } from '../application/repositories';
import type { ComposedSongPackages } from './song-packages';

/** What the downloads are put together over. */
export interface LibraryGround {
  readonly online: Online;
  readonly database: Connection;
  readonly repositories: Repositories;
  readonly packages: ComposedSongPackages;
  readonly pictures: PictureCache;
  readonly serviceMusic: ServiceMusicFeed;
  /** Dates a file as used now, and tells the windows. */
  readonly markFileUsed: (fileId: string) => void;
}
