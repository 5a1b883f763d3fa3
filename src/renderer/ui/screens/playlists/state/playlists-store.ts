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
import type { PlaylistsPorts } from './ports';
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

/** The playlists' screen without its views: every read, write and push. Each module does one thing, over the same state. */
export function createPlaylistsStore(ports: PlaylistsPorts, flags: EditorFlags): PlaylistsStore {
  const { api } = ports;
  const store = createStore<PlaylistsState>(() => ({ ...FRESH, flags }));
  const { getState, setState } = store;
  const base = { ...ports, data: store };

  const rows = createOpenRows(store);
  const edits = createPendingEdits();
  const question = createQuestion();
  const sweep = createSweeps(api, store);
  const recomputeLiveDiff = createLiveDiff(api, store);
  const keys = createKeyLookups(api, store, rows);
  const keepListTrue = createListedLength({ ...base, rows });
  const changed = () => {
    void recomputeLiveDiff();
    void sweep();
  };

  const open = createOpenPlaylist({
    ...base,
    rows,
    edits,
    landed(reading) {
      keepListTrue();
      afterReading(reading);
      keys.ensureAll();
      changed();
    },
  });
  const afterReading = createAfterReading({ ...base, rows, refreshEditor: open.refreshEditor });
  const selection = createSelection({ ...base, edits, ensureKey: keys.ensure });
  const load = collectRuns(async () => {
    const [stubs, playlists] = await Promise.all([
      api.cloudSync.listStubs().catch(() => getState().stubs),
      api.playlists.getAll().catch(() => null),
    ]);
    setState({ stubs, ...(playlists && { playlists }) });
    if (!playlists) showToast('error', NOTICES.listFailed);
  });

  const does = { ...open, ...selection, question, load, flushSlideEdits: edits.flush };
  const downloads = createDownloadBatch({ ...base, ...does });
  const live = createLiveEdits({ ...base, ...does });
  const details = createPlaylistDetails({ ...base, ...does });
  const cloud = createCloudPlaylists({ ...base, ...does, ...details, ...downloads, rows });
  function slideColumnsWritten(slideId: string, columns: Columns): void {
    rows.patch((row) => (row.id === slideId ? withColumns(row, columns) : row));
    keepListTrue();
    void recomputeLiveDiff();
  }
  const markSlideshowFullView = (slideId: string) =>
    setState({ fullViewIds: new Set([...getState().fullViewIds, slideId]) });

  /** What was never set, or can't be read, leaves them on. */
  async function readVocalControls(): Promise<void> {
    const stored = await api.store.get('audio.vocalControlsEnabled').catch(() => true);
    if (stored === false) setState({ flags: { ...getState().flags, vocalControlsEnabled: false } });
  }

  return {
    ...store,
    ...does,
    ...details,
    cloud,
    ...createConnectors({ ...base, rows, changed }),
    ...createSlideActions({ ...base, ...does, ...downloads, edits, markSlideshowFullView }),
    ...createMediaPicks({ ...base, ...does }),
    startPlayback: createStartPlayback({ ...base, ...does }),
    downloadMissing: downloads.downloadMissing,
    startDownloadBatch: downloads.startDownloadBatch,
    cancelBatch: downloads.cancelBatch,
    applyLiveChanges: live.applyLiveChanges,
    revertLiveChanges: live.revertLiveChanges,
    forgetKeyLookups: keys.forget,
    retryRefusedKeyLookups: keys.retryRefused,
    holdEdits: edits.hold,
    markSlideshowFullView,
    setReordering: (reordering) => setState({ reordering }),

    slideColumnsWritten,
    posterCaptured({ fileId, posterPath, durationSeconds }) {
      rows.patch((row) => {
        if (row.file_id !== fileId) return row;
        const preview_image_path = row.preview_image_path ?? (posterPath && toFileUrl(posterPath));
        const duration_seconds = row.duration_seconds || durationSeconds;
        const isKnown = preview_image_path === row.preview_image_path && duration_seconds === row.duration_seconds;
        return isKnown ? row : { ...row, preview_image_path, duration_seconds };
      });
    },

    start() {
      void load();
      void readVocalControls();
      const onAir = createOnAir(store, recomputeLiveDiff);
      const stop = follow({
        ...base,
        ...does,
        rows,
        onAir,
        live,
        downloads,
        cloud,
        followLevels: createLiveLevels(rows),
        sweep,
        recomputeLiveDiff,
        retryRefusedKeyLookups: keys.retryRefused,
      });
      const leaveSessions = followSlideSessions({ ...base, ...does, slideColumnsWritten });
      const leaveWindow = keepWindow(edits);
      return () => {
        stop();
        leaveSessions();
        leaveWindow();
        void storing(edits.flush());
        live.dispose();
        downloads.dispose();
      };
    },
  };
}
