import type { SettingsRepository } from '../../../settings/settings-repository';
import type { ServicePorts } from '../../../songs/after-service';
import type { MadeArrangements } from '../../../songs/arrangements/made-arrangements';
import type { SongLibrary } from '../../../songs/library/song-library';
import type { SongSlidePorts } from '../../../songs/slides/ports';

/** What the songs' own parts share. */
export interface SongGround extends ServicePorts {
  readonly library: SongLibrary;
  readonly made: MadeArrangements;
  readonly openSongs: SongSlidePorts['openSongs'];
  readonly settings: SettingsRepository;
}
