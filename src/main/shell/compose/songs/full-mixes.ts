/*
 * Ties the Full mixes of songs to the download manager, the playback and the windows. Download
 * events go into `mixes`, whose state changes are pushed to the windows and, once a download is no
 * longer running, to the playback. Around it stand the owed mixes and the mixes that playlists ask
 * for, which use the same `mixes` object through `ports`. Which mixes were removed and which are
 * owed is kept in the settings, so both outlast a restart.
 */
import { contract } from '../../../../shared/ipc';
import type { SettingsRepository } from '../../../settings/settings-repository';
import { createFullMixHandlers } from '../../../songs/channels/full-mix-handlers';
import { createDownloadsOffer } from '../../../songs/full-mix/downloads-offer';
import { createFullMixes } from '../../../songs/full-mix/full-mixes';
import { createMixAskers } from '../../../songs/full-mix/mix-askers';
import { createMixRemoval } from '../../../songs/full-mix/mix-removal';
import { createOwedMixes, type Landing, type OwedMixes } from '../../../songs/full-mix/owed-mixes';
import { createPlaylistMixes, type PlaylistMixes } from '../../../songs/full-mix/playlist-mixes';
import type { KeptIds } from '../../../songs/full-mix/ports';
import type { SongVariant } from '../../../store/songs/song-packages';
import { register } from '../../../utils/register';
import type { Launch } from '../application/launch';
import type { SongGround, UnderSongs } from './song-ground';

export interface ComposedFullMixes extends Pick<OwedMixes, 'downloadAgain'>, Pick<PlaylistMixes, 'fetchFor'> {
  /** Any file has been downloaded, maybe the stems of one. */
  fileLanded(fileId: string): void;
  songLanded(songId: string, packageFileId: string, landing: Landing): void;
  /** Asks again for what songs are owed. */
  askOwed(): Promise<void>;
  settle(): void;
}

/** The Full mixes of the songs on this computer, and the windows' way to them. */
export function composeFullMixes(
  { channels, controller }: Launch,
  areas: UnderSongs,
  songGround: SongGround,
): ComposedFullMixes {
  const { files, playlists, arrangements } = areas.repositories;
  const { manager } = areas.downloads;
  const { songPackages } = areas.store;
  const { log } = areas.playlistGround;
  const { library, settings } = songGround;
  /** The song on air hears which mixes it has. */
  function tellPlayback(packageFileId: string): void {
    // A package file without a landed song has no mixes to tell of, so the playback is left as it
    // is.
    const landed = library.landedSong(packageFileId);
    if (landed) areas.playback.takeMixes(packageFileId, landed.mixes);
  }
  const mixes = createFullMixes<SongVariant>({
    files,
    library,
    fetchVariant: songPackages.fetchVariant,
    // The manager takes the stems between item and grant, so the arguments change their order
    // here.
    queueStems: ({ item, grant }, stems) => manager.queueSongExtras(item, stems, grant),
    deleteDownload: manager.deleteDownload,
    removedByOperator: keptIds(settings, 'songs.fullMixesRemoved'),
    changed(packageFileId, state) {
      controller.push('full-mix:changed', { packageFileId, state });
      // The mixes on the disk are looked up again once the state is something other than
      // downloading; doing so at each step of progress would repeat the lookup for nothing.
      if (state.kind !== 'downloading') tellPlayback(packageFileId);
    },
    log,
  });
  manager.onEvent('download-manager:progress', mixes.onProgress);
  // A failed, cancelled or deleted download all end in `onSettled`. A finished one comes to the
  // same method through `fileLanded`, which the caller has to call.
  manager.onEvent('download-manager:download-failed', mixes.onSettled);
  manager.onEvent('download-manager:download-cancelled', mixes.onSettled);
  manager.onEvent('download-manager:item-deleted', mixes.onSettled);

  // One set of ports for owed mixes, playlist mixes, offer and removal, so that all four see the
  // same state and the same list of owed songs.
  const ports = {
    ...songGround,
    files,
    playlists,
    arrangements,
    mixes,
    askers: createMixAskers({ arrangements, playlists }),
    songDownloads: () => settings.get('songs.downloads'),
    owed: keptIds(settings, 'songs.fullPacksOwed'),
    log,
  };
  const owed = createOwedMixes(ports);
  const ofPlaylists = createPlaylistMixes(ports);
  register(
    channels.ipc,
    contract.fullMix,
    createFullMixHandlers({ mixes, downloads: createDownloadsOffer(ports), removal: createMixRemoval(ports) }),
  );

  return {
    downloadAgain: owed.downloadAgain,
    fetchFor: ofPlaylists.fetchFor,
    fileLanded: (fileId) => mixes.onSettled({ fileId }),
    // Tells the playback first, then the playlists, then the owed mixes. The playlists go by the
    // song's id, the other two by the id of its package file, so the two ids must not be swapped.
    songLanded(songId, packageFileId, landing) {
      tellPlayback(packageFileId);
      ofPlaylists.onSongLanded(songId);
      owed.landed(packageFileId, landing);
    },
    askOwed: owed.settle,
    // Starts both and waits for neither; `askOwed` returns the promise of the owed mixes for a
    // caller that has to wait.
    settle() {
      void ofPlaylists.settle();
      void owed.settle();
    },
  };
}

/**
 * A list of ids under one settings key, read from the settings at each call. `set` replaces the
 * whole list: to add `b` to `['a']`, pass `['a', 'b']`.
 */
const keptIds = (settings: SettingsRepository, key: 'songs.fullMixesRemoved' | 'songs.fullPacksOwed'): KeptIds => ({
  all: () => settings.get(key),
  set: (ids) => settings.set(key, ids),
});
