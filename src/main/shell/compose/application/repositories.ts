/*
 * Opens one set of repositories over a single database connection and clears out old playback rows
 * while doing so. All of them get the same database and log, and some are built on others: the
 * files in service read through the file repository, and the arrangements are wrapped so that a
 * change is announced. That announcement is handed to the database to run after the commit, so
 * that listeners do not act on a change that could still be rolled back.
 */
import { type FieldEventsCarrying, type Log, reasonOf } from '../../../../shared/log';
import { createAccessRepository } from '../../../db/access/access-repository';
import { createCatalogueCacheRepository } from '../../../db/caches/catalogue-cache-repository';
import { createImageCacheRepository } from '../../../db/caches/image-cache-repository';
import { createSyncStateRepository } from '../../../db/caches/sync-state-repository';
import type { Connection } from '../../../db/connection';
import { createFileRepository } from '../../../db/files/file-repository';
import { createUserMediaRepository } from '../../../db/files/my-media/user-media-repository';
import { createFilesInService } from '../../../db/files/reads/files-in-service';
import { createPlaybackReportRepository } from '../../../db/playback/playback-report-repository';
import { createPlaybackStateRepository } from '../../../db/playback/playback-state-repository';
import { createPlaylistRepository } from '../../../db/playlists/playlist-repository';
import { createArrangementRepository } from '../../../db/songs/arrangement-repository';
import { createSongUpgradeRepository } from '../../../db/songs/song-upgrade-repository';
import { announcedArrangements } from '../../../songs/arrangements/announced-arrangements';

/** The doors to the profile's database, through which every module reads and writes it. */
export type Repositories = ReturnType<typeof composeRepositories>;

/** What has grown old is swept before anything reads it. */
export function composeRepositories(
  { db, withoutWaiting }: Connection,
  log: Log,
  arrangementsChanged: (songId: string) => void,
) {
  // One object for all, so that every repository here works on the same connection.
  const ports = { db, log };
  const playbackState = createPlaybackStateRepository(ports);
  const playbackReports = createPlaybackReportRepository(ports);
  // Both sweeps run synchronously before the repositories are returned, so no caller can read a
  // row that is about to go. The functions are passed without their object and must not depend on
  // `this`.
  sweep(playbackState.cleanupOldPositions, 'playback.positions.sweep-failed', log);
  sweep(playbackReports.cleanupOld, 'playback.reporting.sweep-failed', log);
  // Held in a variable because the files in service share this instance with the returned set.
  const files = createFileRepository(ports);
  return {
    playlists: createPlaylistRepository(ports),
    files,
    filesInService: createFilesInService(files, withoutWaiting, log),
    userMedia: createUserMediaRepository(ports),
    access: createAccessRepository(ports),
    catalogueCache: createCatalogueCacheRepository(ports),
    imageCache: createImageCacheRepository(ports),
    syncState: createSyncStateRepository(ports),
    playbackState,
    playbackReports,
    arrangements: announcedArrangements(createArrangementRepository(ports), (songId) =>
      db.afterCommit(() => arrangementsChanged(songId)),
    ),
    songUpgrades: createSongUpgradeRepository(ports),
  };
}

/**
 * Old rows are a nuisance but no reason to stop a start: a failed sweep is logged as a warning,
 * the rows stay, and composing goes on with the next step.
 */
function sweep(clean: () => void, failed: FieldEventsCarrying<{ reason: string }>, log: Log): void {
  try {
    clean();
  } catch (failure) {
    log.warn(failed, { reason: reasonOf(failure) });
  }
}
