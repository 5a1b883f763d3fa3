/*
 * Types alone: one gathers the composed areas that composeSongs takes in, the other the values it
 * builds once and hands on to the conversions, the full mixes and the arrivals, which therefore
 * work on the same library and made arrangements.
 */
import type { SettingsRepository } from '../../../settings/settings-repository';
import type { ServicePorts } from '../../../songs/after-service';
import type { MadeArrangements } from '../../../songs/arrangements/made-arrangements';
import type { SongLibrary } from '../../../songs/library/song-library';
import type { SongSlidePorts } from '../../../songs/slides/ports';
import type { HeldLibrary } from '../library/downloads';
import type { ComposedStore } from '../library/store';
import type { ComposedPlayback } from '../playback/playback';
import type { ComposedPlaylistGround } from '../playlists/playlist-ground';

/** The areas that the songs stand on. */
export interface UnderSongs extends HeldLibrary {
  readonly playback: ComposedPlayback;
  readonly store: ComposedStore;
  readonly playlistGround: ComposedPlaylistGround;
}

/** What the songs' own parts share. */
export interface SongGround extends ServicePorts {
  readonly library: SongLibrary;
  readonly made: MadeArrangements;
  /**
   * A function that opens a lookup, not the lookup itself.
   */
  readonly openSongs: SongSlidePorts['openSongs'];
  readonly settings: SettingsRepository;
}
