/*
 * Builds the modules in the order of their needs and returns the two things the rest of the launch
 * uses later. Each composer takes the launch and the results of those before it; where two modules
 * need each other, the earlier one gets arrow functions that look up the later const when they are
 * called. Work that runs by itself is held back in start until the caller asks for it. Reconnect
 * sync, the lockout on a required update and the quit steps are attached near the end, once the
 * modules they use exist.
 */
import type { Connection } from '../../db/connection';
import { timers } from '../../host/timers';
import type { UpdateManager } from '../../updates/update-manager';
import { registerReconnectSync } from '../channels/reconnect-sync';
import { registerShellIpc } from '../channels/shell-channels';
import { runQuitTeardown } from '../quit-teardown';
import { composeAccount } from './account';
import { composeDatabase } from './application/database';
import { composeDiagnostics, startSystemDiagnostics } from './application/diagnostics';
import type { Launch } from './application/launch';
import { composeOnline, composeTransport, type Online } from './application/online';
import { composeRepositories } from './application/repositories';
import { composeSettings } from './application/settings';
import { composeUpdates } from './application/updates';
import { composeLandedFiles } from './landed-files';
import { type ComposedDownloads, composeDownloads, type HeldLibrary } from './library/downloads';
import { composeFileUse } from './library/file-use';
import type { LibraryGround } from './library/library-ground';
import { type ComposedMyMedia, composeMyMedia } from './library/my-media';
import { composePictures } from './library/pictures';
import { composeServiceMusic } from './library/service-music';
import { composeSongPackages } from './library/song-packages';
import { composeStore } from './library/store';
import { composeMediaRoute } from './playback/media';
import { type ComposedPlayback, composePlayback } from './playback/playback';
import { composeSound } from './playback/sound';
import { composeSpeakerLayout } from './playback/speaker-layout';
import { composeCloud } from './playlists/cloud';
import { composePlaylistGround } from './playlists/playlist-ground';
import { type ComposedPlaylists, composePlaylists } from './playlists/playlists';
import { type ComposedSongs, composeSongs } from './songs/songs';

/** What the rest of the launch hands on to the modules. */
export interface Modules {
  /** Answers false when the link isn't the answer to a sign-in. */
  takeSignInCallback(link: string): Promise<boolean>;
  /** Begins what goes on by itself, once the controller is open. */
  start(): void;
}

/** Builds the modules, each after those it needs, and has them claim their channels: the first claim of one answers it. */
export function composeAfterReady(launch: Launch): Modules {
  const request = composeTransport(launch);
  // The const playback is declared further down, so it is read inside the arrow and not passed
  // directly. A call before that declaration has run would throw a ReferenceError, so
  // composeUpdates must not ask while it composes.
  const updates = composeUpdates(launch, request, () => playback.isServiceActive());
  const online = composeOnline(launch, request, updates);
  const support = composeDiagnostics(launch, online, request, updates);
  const database = composeDatabase(launch);
  const repositories = composeRepositories(database, launch.log, (songId) =>
    launch.controller.push('songs:arrangements-changed', { songId }),
  );
  const packages = composeSongPackages(repositories);
  const pictures = composePictures(launch, online, repositories, database.db);
  const serviceMusic = composeServiceMusic(launch, online);
  const markFileUsed = composeFileUse(repositories, database.db, launch.controller);
  const library: LibraryGround = { online, database, repositories, packages, pictures, serviceMusic, markFileUsed };
  // The first two callbacks also look up playback late. Downloads must come first because playback
  // takes them as part of held.
  const downloads = composeDownloads(launch, library, {
    isServiceActive: () => playback.isServiceActive(),
    isNeededOnAir: (fileId) => playback.needsFile(fileId),
    onDiagnosticsRequest: (asked) => void support.take(asked),
  });
  const { manager } = downloads;
  // The library ground with the downloads added. The modules below take this wider set, which
  // composeDownloads itself could not be given.
  const held: HeldLibrary = { ...library, downloads };
  // Both are spread into one object, so a name that the two share would come from packages. A
  // spread copies own properties only: methods that sit on a prototype would not arrive.
  composeMediaRoute(launch, repositories.filesInService, { ...manager, ...packages });
  composeShellChannels(launch, online);
  // These callbacks reach playlists and playlistGround, which are built further down, so playback
  // may call them only after composing is over.
  const playback = composePlayback(launch, held, {
    updateSlide: (slideId, data) => playlists.service.updateSlide(slideId, data),
    songPadMissing: (key) => void playlists.pads.queueSongPad(key),
    reconcileOrder: (playlistId) => playlistGround.order.reconcilePlaylistOrder(playlistId),
  });
  composeSettings(launch, repositories, pictures, manager, playback.isServiceActive);
  composeSound(launch);
  composeSpeakerLayout(launch, playback.isServiceActive);
  const myMedia = composeMyMedia(launch, repositories, playback);
  const store = composeStore(launch, held);
  // Cloud has to exist before playlists, which takes it as an argument, so the way back to songs,
  // playlists and playlistGround runs through these callbacks.
  const cloud = composeCloud(
    launch,
    { ...held, store },
    {
      routedVideos: (...pulled) => songs.videos.routedVideos(...pulled),
      queuePackage: (song) => songs.videos.queuePackage(song),
      knownLacking: (playlistId) => playlists.lackingFiles(playlistId).known,
      requeueFiles: (fileIds) => songs.videos.requeue(fileIds),
      queuePads: (playlistId) => playlists.pads.ensureKeysThenQueuePads(playlistId),
      reconcileOrder: (playlistId) => playlistGround.order.reconcilePlaylistOrder(playlistId),
      revalidate: (playlistId) => playlists.revalidate(playlistId),
      isPlaying: (playlistId) => playback.playingPlaylistId() === playlistId,
    },
  );
  // The first callback runs both repairs, the slide shapes before the arrived songs, and adds
  // their results: 2 from the one and 3 from the other give 5. The second runs whatever the first
  // returns, which a short-circuiting operator would change.
  const playlistGround = composePlaylistGround(
    launch,
    held,
    (playlistId) => cloud.shapes.repairSlideShapes(playlistId) + songs.slides.takeArrivedSongsOf(playlistId),
    (change) => playlists.pads.onSlidesChanged(change),
  );
  const songs = composeSongs(launch, { ...held, playback, store, playlistGround });
  const playlists = composePlaylists(launch, { ...held, playback, myMedia, cloud, playlistGround, songs });
  // Takes five modules, playlists among them, so it can't move above the line that builds the last
  // of these.
  composeLandedFiles(launch, { downloads, playback, cloud, songs, playlists });
  composeAccount(launch, { ...held, playback, cloud });
  const running = { updates, database, downloads, playback, myMedia, playlists, songs };
  catchUpOnline(launch, running);
  // The reports stop and the downloads pause, but nothing here ends playback itself, so a service
  // that is on isn't cut off by this listener.
  updates.onRequired(() => {
    launch.log.warn('update.required.locked-out', { currentVersion: launch.appVersion() });
    playback.stopReporting();
    manager.pause();
  });
  endOnQuit(launch, running);
  // The result of updates.start is dropped, so the system diagnostics begin without waiting for
  // it.
  const start = () => {
    myMedia.start();
    downloads.start();
    songs.start();
    void updates.start();
    startSystemDiagnostics(launch);
  };
  // The callback is handed on without its object, so it must work without signInFlow as its
  // receiver.
  return { takeSignInCallback: online.signInFlow.handleCallback, start };
}

function composeShellChannels(
  { shell, channels, controller, logWriter, settingsFile, log }: Launch,
  { session }: Online,
): void {
  // The window is given as the function controller.current, not as its result. A window taken here
  // would be out of date as soon as it was closed and opened again.
  registerShellIpc({
    ipc: channels.ipc,
    isPackaged: shell.app.isPackaged,
    mainWindow: controller.current,
    logWriter,
    openPath: shell.system.openPath,
    store: settingsFile,
    getDeviceId: session.getDeviceId,
    log,
  });
}

/** What goes on by itself while the application runs. */
interface RunningAreas {
  readonly updates: UpdateManager;
  readonly database: Connection;
  readonly downloads: ComposedDownloads;
  readonly playback: ComposedPlayback;
  readonly myMedia: ComposedMyMedia;
  readonly playlists: ComposedPlaylists;
  readonly songs: ComposedSongs;
}

/**
 * Hands over the work that a lost connection leaves owed, as one function for each kind. Nothing
 * is called here; timers.after goes along so that the sync can space out or delay what it runs.
 */
function catchUpOnline(
  { channels, log }: Launch,
  { updates, downloads, playback, playlists, songs }: RunningAreas,
): void {
  registerReconnectSync({
    ipc: channels.ipc,
    checkForUpdates: updates.check,
    flushReports: playback.flushReports,
    retryNetworkFailures: downloads.manager.retryNetworkFailures,
    askOwedFullPacks: songs.fullMixes.askOwed,
    askOwedSongPads: playlists.pads.askOwedSongPads,
    after: timers.after,
    log,
  });
}

/** The play that ends with the session is still reported. Closing the database comes last: what ends before it may write. */
function endOnQuit({ shell, log }: Launch, { updates, database, downloads, playback, myMedia }: RunningAreas): void {
  // The place of endSession before stopReporting must stay: it closes the last play, which still
  // has to reach the reports. These functions too are passed without their objects.
  const steps = [
    { name: 'update-timer', run: updates.stop },
    { name: 'playback.dispose', run: playback.endSession },
    { name: 'play-reporting', run: playback.stopReporting },
    { name: 'output-window.close', run: playback.closeOutput },
    { name: 'downloads', run: downloads.stop },
    { name: 'my-media', run: myMedia.stop },
  ];
  // The database's close is passed apart from the steps and not as the last of them, so a step
  // added to the list can't end up behind it.
  shell.app.on('will-quit', () => void runQuitTeardown({ log, steps, closeDatabase: database.close }));
}
