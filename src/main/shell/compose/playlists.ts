/*
 * Composes the stored playlists over one database and registers their handlers on the IPC
 * channels. The parts share one `ground`, with the same repository, transaction function,
 * after-commit hook, clock and log. They are made in the order in which they need each other:
 * order upkeep and song slides first, then rows, pads and issue checks, and the service after
 * them. A reported slide change goes to the pad queue, which itself holds the reporter, so those
 * two refer to each other.
 */
import { contract } from '../../../shared/ipc';
import type { Db } from '../../db/db';
import { systemClock } from '../../db/repository-ports';
import { createNodeFsPort } from '../../host/disk/node-ports';
import { createPlaylistHandlers } from '../../playlists/channels/playlist-handlers';
import { createSlideClipboard } from '../../playlists/clipboard/slide-clipboard';
import { createPlaylistIssues } from '../../playlists/issues/playlist-issues';
import { createOrderUpkeep, type OrderUpkeep } from '../../playlists/order/order-upkeep';
import type { PadQueue } from '../../playlists/pads/pad-queue';
import type { PlaylistsGround } from '../../playlists/ports';
import { createSlideReports } from '../../playlists/reports/slide-changes';
import { createStoredLog } from '../../playlists/reports/stored-log';
import { createPlaylistRows } from '../../playlists/rows/playlist-rows';
import { projectSlide } from '../../playlists/rows/slide-row';
import { createPlaylistsService, type PlaylistsService } from '../../playlists/service';
import { createSettingsRepository, type SettingsRepository } from '../../settings/settings-repository';
import { createSongSlideHandlers } from '../../songs/channels/song-slide-handlers';
import { register } from '../../utils/register';
import type { Launch } from './before-ready';
import type { ComposedCloud } from './cloud';
import type { LibraryOfDownloads } from './download-parts';
import type { ComposedDownloads } from './downloads';
import { composeFileUse } from './file-use';
import { noMediaSources, noSongsOfVideos } from './not-yet';
import type { Online } from './online';
import { composePads } from './pads';
import type { ComposedPlayback } from './playback';
import type { Repositories } from './repositories';
import { composeSongs } from './songs';

export interface ComposedPlaylists {
  readonly service: PlaylistsService;
  /** For whoever changes a playlist's order by other ways. */
  readonly order: OrderUpkeep;
  readonly pads: PadQueue;
}

/** The stored playlists, and the windows' way to them. */
export function composePlaylists(
  launch: Launch,
  online: Online,
  repositories: Repositories,
  db: Db,
  { songOnAir, runningService }: Pick<ComposedPlayback, 'songOnAir' | 'runningService'>,
  downloads: ComposedDownloads,
  cloud: ComposedCloud,
  { songs: landedSongs, serviceMusic }: Pick<LibraryOfDownloads, 'songs' | 'serviceMusic'>,
): ComposedPlaylists {
  const { controller, channels } = launch;
  const { playlists } = repositories;
  const settings = createSettingsRepository(launch.settingsFile);
  // A copy of the file repository with `markUsed` set on it. The issue checks and the clipboard
  // take the plain `repositories.files` instead.
  const files = { ...repositories.files, markUsed: composeFileUse(repositories, db, controller) };
  const log = createStoredLog(launch.log, db.afterCommit);
  const ground: PlaylistsGround = {
    playlists,
    files,
    transact: db.transaction,
    afterCommit: db.afterCommit,
    clock: systemClock,
    log,
  };
  const order = createOrderUpkeep({ ...ground, ...cloud.shapes });
  // `pads` is declared further down, and the arrow reads it when a change is reported. Nothing may
  // report a change before `composePads` has returned, or that read throws a ReferenceError.
  const reportSlidesChanged = createSlideReports([(change) => pads.queue.onSlidesChanged(change)], ground);
  const { slides: songs, openSongs } = composeSongs(launch, repositories, settings, landedSongs, {
    ...ground,
    ...order,
    reportSlidesChanged,
    projectSlide,
    markFileUsed: files.markUsed,
    onAir: songOnAir,
  });
  const rows = createPlaylistRows({ playlists, files, songs });
  const pads = composePads(online, repositories, downloads, serviceMusic, {
    ...ground,
    rows,
    reportSlidesChanged,
    // Asks for the running service at each call, so the answer follows the service; null when none
    // runs.
    playingPlaylistId: () => runningService()?.playlistId ?? null,
  });
  const { keys } = pads;
  // Where both have an entry of the same name, the one of the cloud wins.
  const queue = { ...downloads.queue, ...cloud.queue };

  const fileExists = createNodeFsPort().exists;
  // In `sources` a later entry replaces an earlier one of the same name, so the order of the
  // spreads decides which way of fetching is used.
  const issues = createPlaylistIssues({
    ...ground,
    ...order,
    files: repositories.files,
    fileExists,
    songs,
    openSongs,
    sources: {
      ...queue,
      ...cloud.sources,
      ...noMediaSources,
      queueMissingCoverage: pads.queue.ensureKeysThenQueuePads,
    },
  });

  const service = createPlaylistsService({
    ...ground,
    rows,
    order,
    reportSlidesChanged,
    songs,
    keys,
    transitionFacts: [pads.facts],
    validatePlaylist: issues.validatePlaylist,
    // A function, so that a changed setting counts at the next call and not only after a restart.
    defaultRightChannelLevel: () => defaultVocalLevel(settings),
  });

  // Both groups of handlers serve one contract and are merged into one object, so a name used in
  // both would leave just the song slides' handler.
  register(channels.ipc, contract.playlists, {
    ...createPlaylistHandlers({
      service,
      keys,
      coverage: pads.coverage,
      catalogueReady: pads.catalogueReady,
      clipboard: createSlideClipboard({
        ...ground,
        ...order,
        files: repositories.files,
        fileExists,
        refs: cloud.fileReferences,
      }),
      issues,
      queue,
      log,
    }),
    ...createSongSlideHandlers({ songSlides: songs, requestUpdate: noSongsOfVideos, log }),
  });
  return { service, order, pads: pads.queue };
}

/** From 0 to 1; null plays the vocals of new media as recorded. */
function defaultVocalLevel(settings: SettingsRepository): number | null {
  const percent = settings.get('audio.defaultVocalLevel');
  // 80 gives 0.8, and -5 is raised to 0. 100 and above give null, so the number 1 itself is not
  // returned.
  return percent < 100 ? Math.max(0, percent) / 100 : null;
}
