/*
 * Builds the one store behind the playlists' screen and joins its parts to it. The parts share a
 * context with the state, the open rows, the pending edits and the question, and reach each other
 * only through the functions handed to them here, which is why the order of creation matters. A
 * reading of the open playlist sets off the follow-up work, while smaller writes patch the rows
 * directly. Nothing is loaded or followed until start is called, and what start returns has to be
 * called to let go of it all.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import { toFileUrl } from '../../../../../shared/files/file-url';
import type { Columns } from '../../../../../shared/ipc/playlists';
import type { EditorFlags } from '../../../../../shared/playlists/editor/panel-gates';
import { withColumns } from '../../../../../shared/playlists/editor/slide-row';
import { keepWindow, storing } from '../../../window/leaving/leaving';
import { showToast } from '../../../window/toasts/toasts';
import { collectRuns } from '../../../window/tools/collect-runs';
import { createQuestion } from '../../../window/tools/question';
import { NOTICES } from '../copy';
import { type CloudPlaylists, createCloudPlaylists } from './cloud/cloud-playlists';
import type { PlaylistsPorts, StoreContext } from './context';
import { createDownloadBatch } from './downloads/download-batch';
import { follow } from './follow';
import { createLiveDiff } from './live/live-diff';
import { createLiveEdits } from './live/live-edits';
import { createLiveLevels } from './live/live-levels';
import { createOnAir } from './live/on-air';
import { createAfterReading } from './open/after-reading';
import { createListedLength } from './open/listed-length';
import { createOpenPlaylist } from './open/open-playlist';
import { createOpenRows } from './open/open-rows';
import { createSweeps } from './open/sweeps';
import { createPendingEdits } from './pending-edits';
import { createPlaylistDetails } from './playlist-details';
import { createSelection, NOTHING_SELECTED } from './selection';
import { createConnectors } from './slides/connectors';
import { createKeyLookups } from './slides/key-lookups';
import { createMediaPicks } from './slides/media-picks';
import { createSlideActions } from './slides/slide-actions';
import { followSlideSessions } from './slides/slide-sessions';
import { createStartPlayback } from './start-playback';
import type { PlaylistsActions, PlaylistsState } from './state';

export interface PlaylistsStore extends StoreApi<PlaylistsState>, PlaylistsActions {
  readonly cloud: CloudPlaylists;
}

/**
 * Null and empty differ here: playlists stays null until a list has been read, while an empty
 * array is a list with nothing in it. The objects in it are shared by all stores made from it, so
 * they must be replaced and never changed in place.
 */
const FRESH: Omit<PlaylistsState, 'flags'> = {
  playlists: null,
  stubs: [],
  openingId: null,
  playlist: null,
  currentStub: null,
  slides: [],
  detailsArriving: false,
  issues: [],
  backgroundIssues: null,
  transitionIssueIds: [],
  padCoverageIssueIds: [],
  ...NOTHING_SELECTED,
  clipboard: null,
  reordering: false,
  fullViewIds: new Set(),
  onAir: null,
  songOnAir: null,
  liveDiff: null,
  liveResult: null,
  applyInFlight: false,
  batch: null,
  gatheringFor: null,
  details: null,
};

/** The playlists' screen without its views: every read, write and push. */
export function createPlaylistsStore(ports: PlaylistsPorts, flags: EditorFlags): PlaylistsStore {
  const { api } = ports;
  const store = createStore<PlaylistsState>(() => ({ ...FRESH, flags }));
  const { getState, setState } = store;
  const rows = createOpenRows(store);
  const edits = createPendingEdits();
  const question = createQuestion();
  // Every part gets this same object, so an edit held or a row patched by one is seen by the
  // others.
  const context: StoreContext = { ...ports, data: store, rows, edits, question };

  const sweep = createSweeps(context);
  const recomputeLiveDiff = createLiveDiff(context);
  const keys = createKeyLookups(context);
  const keepListTrue = createListedLength(context);
  // For changes that may alter both what differs from the live output and which pads are missing.
  // Neither is awaited.
  const changed = () => {
    void recomputeLiveDiff();
    void sweep();
  };

  const load = collectRuns(async () => {
    const [stubs, playlists] = await Promise.all([
      api.cloudSync.listStubs().catch(() => getState().stubs),
      api.playlists.getAll().catch(() => null),
    ]);
    // Each half fails on its own. Without stubs the present ones are kept; without playlists the
    // key is left out, so the old list stays in view instead of being emptied, and the operator is
    // told.
    setState({ stubs, ...(playlists && { playlists }) });
    if (!playlists) showToast('error', NOTICES.listFailed);
  });
  // This and createAfterReading need each other: landed calls afterReading, which is built below
  // with the refreshEditor that comes from here. That works because landed runs only when a
  // reading has come in; calling it while the store is still being built would throw.
  const { openEditor, refreshEditor, openStub, showEmptyState } = createOpenPlaylist(context, {
    landed(reading) {
      keepListTrue();
      afterReading(reading);
      keys.ensureAll();
      changed();
    },
    opened: keys.retryRefused,
  });
  const afterReading = createAfterReading(context, { refreshEditor });
  const selection = createSelection(context, { ensureKey: keys.ensure });
  const { selectAfter, closePanel } = selection;

  const downloads = createDownloadBatch(context, { refreshEditor });
  const { downloadMissing, startDownloadBatch, cancelBatch } = downloads;
  const live = createLiveEdits(context, { closePanel, refreshEditor });
  const details = createPlaylistDetails(context, { load, openEditor, refreshEditor, showEmptyState });
  const { openDialog } = details;
  const cloud = createCloudPlaylists(context, { load, openEditor, showEmptyState, openDialog, startDownloadBatch });

  // A new set each time: subscribers compare by identity and wouldn't notice an id added to the
  // old one.
  const markSlideshowFullView = (slideId: string) =>
    setState({ fullViewIds: new Set([...getState().fullViewIds, slideId]) });
  // Columns that are already stored are laid over the row without another reading. The patch also
  // counts as a change, so a reading under way, which may have missed them, is made again. Missing
  // pads aren't looked for here.
  function slideColumnsWritten(slideId: string, columns: Columns): void {
    rows.patch((row) => (row.id === slideId ? withColumns(row, columns) : row));
    keepListTrue();
    void recomputeLiveDiff();
  }

  /** What was never set, or can't be read, leaves them on. */
  async function readVocalControls(): Promise<void> {
    // Only a stored false switches them off; a missing value or a failed read changes nothing.
    const stored = await api.store.get('audio.vocalControlsEnabled').catch(() => true);
    if (stored === false) setState({ flags: { ...getState().flags, vocalControlsEnabled: false } });
  }

  // The functions of the zustand store are copied onto the result, so one object serves both as
  // store and as actions. Among keys of the same name the later one wins.
  return {
    ...store,
    question,
    cloud,
    load,
    openEditor,
    refreshEditor,
    openStub,
    showEmptyState,
    ...selection,
    ...details,
    ...createConnectors(context, { changed }),
    ...createSlideActions(context, {
      selectAfter,
      closePanel,
      refreshEditor,
      startDownloadBatch,
      markSlideshowFullView,
    }),
    ...createMediaPicks(context, { refreshEditor }),
    startPlayback: createStartPlayback(context),
    downloadMissing,
    startDownloadBatch,
    cancelBatch,
    applyLiveChanges: live.applyLiveChanges,
    revertLiveChanges: live.revertLiveChanges,
    forgetKeyLookups: keys.forget,
    retryRefusedKeyLookups: keys.retryRefused,
    holdEdits: edits.hold,
    flushSlideEdits: edits.flush,
    markSlideshowFullView,
    setReordering: (reordering) => setState({ reordering }),

    slideColumnsWritten,
    // Goes through all rows, as several slides may show the same file. Without a poster the row
    // keeps its picture. A length is only filled in: a row with 0 takes a measured 12, a row with
    // 30 keeps 30. The fault is always taken over, so one that has gone is cleared as well.
    posterCaptured({ fileId, posterPath, durationSeconds, fault: playback_fault }) {
      rows.patch((row) => {
        if (row.file_id !== fileId) return row;
        const preview_image_path = posterPath ? toFileUrl(posterPath) : row.preview_image_path;
        const duration_seconds = row.duration_seconds || durationSeconds;
        const isKnown =
          preview_image_path === row.preview_image_path &&
          duration_seconds === row.duration_seconds &&
          playback_fault === row.playback_fault;
        // The same object has to come back when nothing is new: rows.patch compares by identity
        // and would otherwise set the slides again for nothing.
        return isKnown ? row : { ...row, preview_image_path, duration_seconds, playback_fault };
      });
      keepListTrue();
    },

    // Returns at once, while the list and the setting are still being read, so views must cope
    // with playlists being null.
    start() {
      void load();
      void readVocalControls();
      const stop = follow(context, {
        load,
        refreshEditor,
        onAir: createOnAir(context, { moved: recomputeLiveDiff }),
        followLevels: createLiveLevels(context),
        live,
        downloads,
        cloud,
        sweep,
        recomputeLiveDiff,
        retryRefusedKeyLookups: keys.retryRefused,
      });
      // Kept apart from follow, as it needs to write columns into the rows.
      const leaveSessions = followSlideSessions(context, { refreshEditor, slideColumnsWritten });
      const letWindowGo = keepWindow(edits);
      // Pushes are let go first, so that none arrives in a store that is being left. The flush
      // calls every holder before it first waits, so the last edits are on their way before the
      // live edits and downloads are disposed of. Nobody waits for it here; storing is given the
      // promise instead.
      return () => {
        stop();
        leaveSessions();
        letWindowGo();
        void storing(edits.flush());
        live.dispose();
        downloads.dispose();
      };
    },
  };
}
