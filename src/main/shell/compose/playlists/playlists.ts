/*
 * Composes the playlist service with its rows, pads and issue checks on a ground made beforehand,
 * and registers the windows' handlers for it. Rows feed the pads, and the pads give the service
 * its keys and transition facts. The issue checks decide for the service what is valid, and use
 * `sources` to fetch what is lacking. Other parts of the main process get the service, the pad
 * queue and two ways into the issue checks.
 */
import { contract } from '../../../../shared/ipc';
import { newSlideVocalLevel } from '../../../../shared/settings/default-vocal-level';
import { createNodeFsPort } from '../../../host/disk/node-ports';
import { createPlaylistHandlers } from '../../../playlists/channels/playlist-handlers';
import { createSlideClipboard } from '../../../playlists/clipboard/slide-clipboard';
import { createPlaylistIssues, type FoundIssues } from '../../../playlists/issues/playlist-issues';
import type { PadQueue } from '../../../playlists/pads/pad-queue';
import { createPlaylistRows } from '../../../playlists/rows/playlist-rows';
import { createPlaylistsService, type PlaylistsService } from '../../../playlists/service';
import { createSongSlideHandlers } from '../../../songs/channels/song-slide-handlers';
import { register } from '../../../utils/register';
import type { Launch } from '../application/launch';
import type { HeldLibrary } from '../library/downloads';
import type { ComposedMyMedia } from '../library/my-media';
import type { ComposedPlayback } from '../playback/playback';
import type { ComposedSongs } from '../songs/songs';
import type { ComposedCloud } from './cloud';
import { composePads } from './pads';
import type { ComposedPlaylistGround } from './playlist-ground';

export interface ComposedPlaylists {
  readonly service: PlaylistsService;
  readonly pads: PadQueue;
  readonly lackingFiles: FoundIssues['lackingFiles'];
  /** Looks at every file of a playlist, and stores which slides can play. */
  revalidate(playlistId: string): void;
}

/** The stored playlists, and the windows' way to them. */
export function composePlaylists(
  launch: Launch,
  areas: HeldLibrary & {
    readonly playback: ComposedPlayback;
    readonly myMedia: Pick<ComposedMyMedia, 'lookAgain'>;
    readonly cloud: ComposedCloud;
    readonly playlistGround: ComposedPlaylistGround;
    readonly songs: ComposedSongs;
  },
): ComposedPlaylists {
  const { downloads, packages, playback, myMedia, cloud } = areas;
  // Takes the order upkeep and the reporter out, so that spreading `ground` passes on just the
  // base ports. Each part below then names what it needs of the other two.
  const { order, reportSlidesChanged, ...ground } = areas.playlistGround;
  const { slides: songs, openSongs, videos, fullMixes } = areas.songs;
  const { playlists, files, log } = ground;
  const { settings } = launch;
  const rows = createPlaylistRows({ playlists, files, songs });
  // The pads read the same `rows` as the service, and report their own slide changes through the
  // shared reporter.
  const pads = composePads(areas, {
    ...ground,
    rows,
    reportSlidesChanged,
    playingPlaylistId: playback.playingPlaylistId,
  });
  const { keys } = pads;
  // The ways to fetch what a playlist lacks, for the issue checks and the handlers alike, so a
  // download asked for by either takes the same path. Entries below the spread replace those of
  // the cloud with the same name.
  const sources = {
    ...cloud.sources,
    requeueFiles: videos.requeue,
    queueMissingCoverage: pads.queue.ensureKeysThenQueuePads,
    queueFullMixes: fullMixes.fetchFor,
  };

  const fileExists = createNodeFsPort().exists;
  const issues = createPlaylistIssues({
    ...ground,
    repairSlideShapesOf: order.repairSlideShapesOf,
    fileExists,
    // Goes by whether the song in the folder can be read, not by whether the folder exists; null
    // counts as no song.
    holdsSong: (folder) => packages.readLandedSong(folder) !== null,
    lookAgain: myMedia.lookAgain,
    songs,
    openSongs,
    refs: cloud.fileReferences,
    sources,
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
    // Reads the setting at each call, so a change counts for the next slide without a restart.
    defaultRightChannelLevel: () => newSlideVocalLevel(settings.get('audio.defaultVocalLevel')),
  });

  // The song slide handlers are spread last into the same contract, so they would win over a
  // playlist handler of the same name.
  register(launch.channels.ipc, contract.playlists, {
    ...createPlaylistHandlers({
      service,
      keys,
      coverage: pads.coverage,
      catalogueReady: pads.catalogueReady,
      clipboard: createSlideClipboard({
        ...ground,
        reconcilePlaylistOrder: order.reconcilePlaylistOrder,
        fileExists,
        refs: cloud.fileReferences,
      }),
      issues,
      queue: { ...sources, logQueueRequest: downloads.manager.logQueueRequest },
      log,
    }),
    ...createSongSlideHandlers({ songSlides: songs, requestUpdate: videos.requestUpdate, log }),
  });
  // Drops the result of the check: callers learn nothing of what was found, and rely on what the
  // check stores.
  const revalidate = (playlistId: string) => void issues.validatePlaylist(playlistId, true);
  return { service, pads: pads.queue, lackingFiles: issues.lackingFiles, revalidate };
}
