import type { SavedArrangement } from '../../../../shared/songs/arrangement/saved-arrangement';
import { arrangementSlideContent } from '../../../../shared/songs/slide/followed-arrangement';
import { sizeOf } from '../../../host/disk/forgiving-ports';
import { readFirstBytes } from '../../../host/disk/one-file/first-bytes';
import { timers } from '../../../host/timers';
import { registerPositionIpc } from '../../../playback/channels/positions';
import { registerPlaybackIpc } from '../../../playback/channels/register-playback';
import { registerReportingIpc } from '../../../playback/channels/reports/reporting';
import { startingAfter } from '../../../playback/channels/starts/start-after';
import { createMediaFacts } from '../../../playback/diagnostics/media-facts';
import { createPlaybackDiagnostics } from '../../../playback/diagnostics/playback-diagnostics';
import { createSessionDriver } from '../../../playback/drivers/session-driver';
import { createBedFeedCheck } from '../../../playback/expansion/bed-feed';
import { createDownloadsInService, type DownloadsInService } from '../../../playback/features/downloads-in-service';
import type { ServiceSlides, SongChanges } from '../../../playback/features/playback-features';
import { createPlaybackSession } from '../../../playback/session/create-session';
import { countInInForce } from '../../../playback/timing/count-in-in-force';
import type { UpdateSlide } from '../../../playlists/slides/slide-settings';
import type { SongOnAir } from '../../../songs/slides/ports';
import type { Launch } from '../application/launch';
import type { HeldLibrary } from '../library/downloads';
import { composeOutputWindow } from './output-window';
import { composePlayReporting } from './play-reporting';
import { composePlaybackFeatures } from './playback-features';
import { composePreparedSlides } from './prepared-slides';
import { steadyClock } from './steady-clock';
import { composeStoredLevels } from './stored-levels';

export interface ComposedPlayback extends DownloadsInService {
  /** What the library asks of the song that plays, and brings to it. */
  readonly songOnAir: SongOnAir;
  readonly arrangementOnAir: ArrangementOnAir;
  /** A song's package has other mixes now. */
  readonly takeMixes: SongChanges['takeMixes'];
  readonly takeChangedFiles: ServiceSlides['takeChangedFiles'];
  /** Whether a service runs. */
  isServiceActive(): boolean;
  /** Whether a playlist runs that plays the file, now or later. */
  needsFile(fileId: string): boolean;
  /** Null while no playlist runs. */
  playingPlaylistId(): string | null;

  // What ends playback for the customer who leaves, in this order, and some of it as the application quits.
  stop(): void;
  /** Posts the play reports that wait; done once that was tried. */
  flushReports(): Promise<void>;
  stopReporting(): void;
  endSession(): void;
  closeOutput(): void;
}

/** What a service asks of the stored playlists. */
export interface PlaylistsInPlayback {
  readonly updateSlide: UpdateSlide;
  /** A song plays without the pad in its key. */
  readonly songPadMissing: (key: string) => void;
  /** The playlist's slides were put back as they were. */
  readonly reconcileOrder: (playlistId: string) => void;
}

export interface ArrangementOnAir {
  /** An arrangement was saved that a song played on its own may follow: that takes it at once. */
  saved(editedId: string, saved: SavedArrangement): void;
  /** It opens this mix with its next Play. */
  fullMixerSet(arrangementId: string, on: boolean): void;
}

/** The session on air, with the slides that it plays, the output window that follows it, and the windows' way to it. */
export function composePlayback(
  launch: Launch,
  areas: HeldLibrary,
  { updateSlide, songPadMissing, reconcileOrder }: PlaylistsInPlayback,
): ComposedPlayback {
  const { online, database, repositories, serviceMusic, markFileUsed } = areas;
  const { db, withoutWaiting } = database;
  const { controller, channels, log } = launch;
  const { playlists, files, arrangements, playbackReports, playbackState } = repositories;
  const { settings } = launch;
  const slides = composePreparedSlides(launch, areas);
  const output = composeOutputWindow(launch, () => session.getPublicState());
  const countIn = countInInForce(
    () => settings.get('audio.countIn'),
    () => session.countInChanged(),
  );
  const mediaFacts = createMediaFacts({
    getRow: (fileId) => withoutWaiting(() => files.getById(fileId)),
    fs: { sizeOf, readFirstBytes },
  });

  const { session, features } = createPlaybackSession(
    {
      ...slides.forSession,
      push: output.push,
      clock: steadyClock,
      timers,
      log,
      display: output.sessionDisplay,
      countIn: countIn.countIn,
      driverFor: createSessionDriver,
      diagnosticsFor: (live) => createPlaybackDiagnostics({ log, mediaFacts, session: live }),
    },
    (offered) =>
      composePlaybackFeatures(offered, {
        ...slides,
        ...composeStoredLevels(repositories, updateSlide),
        expand: slides.forSession.expand,
        capture: playlists.capturePlaylist,
        prepare: slides.loader.loadPlaylist,
        reports: composePlayReporting(launch, online, repositories, database),
        log,
      }),
  );
  controller.onClosed(session.dispose);
  // Controls that have crashed may come back to a service that stands still, and so tells nothing by itself.
  controller.onPageLoaded(() => {
    const state = session.getPublicState();
    if (state) controller.push('playback:state-update', state);
  });

  registerPlaybackIpc({
    loader: slides.loader,
    songPadMissing,
    song: features.song,
    liveEdit: features.liveEdit,
    bedTracks: features.bedTracks,
    restoreSnapshot: (copy) =>
      db.transaction(() => {
        playlists.restorePlaylist(copy);
        reconcileOrder(copy.playlistId);
      }),
    asQueued: slides.asQueued,
    arrangements: slides.arrangements,
    ipc: startingAfter(
      channels.ipc,
      createBedFeedCheck({ feed: serviceMusic, slidesOf: playlists.getSlides, after: timers.after, log }),
    ),
    session,
    push: output.push,
    log,
    output,
    countIn,
    // What has just begun to play doesn't wait for another program, and for the disk only once.
    playedArrangement: (arrangementId) =>
      withoutWaiting(() =>
        db.transaction(() => {
          const { fileId } = arrangements.markUsed(arrangementId);
          if (fileId !== null) markFileUsed(fileId);
        }),
      ),
    playedFromDownloads: (fileId) => withoutWaiting(() => markFileUsed(fileId)),
  });
  registerReportingIpc({ ipc: channels.ipc, reports: playbackReports, preview: features.reports.preview });
  registerPositionIpc({
    ipc: channels.ipc,
    positions: {
      ...playbackState,
      // The next place is saved seconds later.
      upsertPosition: (...place) => withoutWaiting(() => playbackState.upsertPosition(...place)),
    },
  });

  const { isOnAir, inService, takeMixes, standaloneFollowing } = features.song;
  const takeSave = (...save: Parameters<SongChanges['takeSave']>) => {
    // In another key, a song needs another pad.
    for (const key of features.song.takeSave(...save)) songPadMissing(key);
  };
  const savedSlide = (slideId: string) => {
    const slide = slides.loader.prepareOneSlide(slideId);
    return slide && { slide, slot: playlists.getSlide(slideId)?.layers.song };
  };
  return {
    ...createDownloadsInService({ ...features, session, log }),
    songOnAir: {
      isOnAir,
      inService,
      saved: (slideId, options) => takeSave(slideId, () => savedSlide(slideId), options),
    },
    arrangementOnAir: {
      saved(editedId, saved) {
        const slideId = standaloneFollowing(editedId);
        if (slideId === null) return;
        takeSave(slideId, () => {
          const slide = slides.loader.prepareStandaloneSong(arrangementSlideContent(saved), slideId);
          // It has no row, whose song another copy would keep.
          return slide && { slide, slot: null };
        });
      },
      fullMixerSet(arrangementId, on) {
        const slideId = standaloneFollowing(arrangementId);
        if (slideId !== null) features.song.takeFullMixer(slideId, on);
      },
    },
    takeMixes,
    takeChangedFiles: features.liveEdit.takeChangedFiles,
    isServiceActive: () => session.getState().isActive,
    needsFile: session.needsFile,
    playingPlaylistId: session.playingPlaylistId,
    stop: session.stop,
    flushReports: features.reports.flush,
    stopReporting: features.reports.stopPosting,
    endSession: session.dispose,
    closeOutput: () => void output.close(),
  };
}
