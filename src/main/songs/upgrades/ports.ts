import type { Log } from '../../../shared/log';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import type { Db } from '../../db/db';
import type { FileRepository } from '../../db/files/file-repository';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { SongUpgradeRepository } from '../../db/songs/song-upgrade-repository';
import type { ServicePorts } from '../after-service';
import type { MadeArrangements } from '../arrangements/made-arrangements';
import type { ConvertVideo } from '../slides/convert-videos';
import type { SongPlaces } from '../slides/place-songs';

export interface UpgradePorts extends ServicePorts {
  readonly files: Pick<FileRepository, 'getById' | 'getByProduct' | 'getCompleted' | 'setSuperseded' | 'isReferenced'>;
  readonly upgrades: SongUpgradeRepository;
  readonly playlists: Pick<PlaylistRepository, 'getById' | 'getSlidesPlaying'>;
  readonly projectSlide: (slide: SlideRecord) => LegacySlideRow;
  readonly convertVideo: ConvertVideo;
  readonly restoreSlide: SongPlaces['restoreSlide'];
  readonly made: Pick<MadeArrangements, 'ofLook'>;

  // The store, as it is kept here and as it answers now.
  readonly listsSongPackage: (productId: string, variantId: string) => boolean;
  /** When the item's details were kept, in Unix seconds; null when there are none. */
  readonly detailWrittenAt: (productId: string, variantId: string) => number | null;
  /** Asks the store for the details; false when it didn't answer. */
  readonly refreshDetail: (productId: string, variantId: string) => Promise<boolean>;
  /** Asks the store for the song's package; false when nothing was queued. */
  readonly queuePackage: (productId: string, variantId: string) => Promise<boolean>;

  readonly deleteDownload: (fileId: string) => { readonly success: boolean };
  /** Tells the windows. */
  readonly changed: () => void;
  readonly transact: Db['transaction'];
  readonly log: Log;
}
