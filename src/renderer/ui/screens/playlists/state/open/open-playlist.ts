import { keepSameRows } from '../../../../../../shared/playlists/editor/slide-row';
import { showToast } from '../../../../window/toasts/toasts';
import { collectRuns } from '../../../../window/tools/collect-runs';
import { NOTICES } from '../../copy';
import type { StoreContext } from '../context';
import { NOTHING_SELECTED } from '../selection';
import type { PlaylistsActions } from '../state';
import { type PlaylistReading, readPlaylist } from './read-playlist';

export interface OpenPlaylistParts {
  /** What else follows from a reading that is on screen now. */
  readonly landed: (reading: PlaylistReading) => void;
  /** Somebody has opened a playlist, also the one that was on screen. */
  readonly opened: () => void;
}

export type OpenPlaylist = Pick<PlaylistsActions, 'openEditor' | 'refreshEditor' | 'openStub' | 'showEmptyState'>;

/**
 * Which playlist is on screen. Whatever order the answers come in, it is the one that was opened last, as stored: a reading
 * counts only for the playlist that is still wanted, only while no later one has come, and only if no write has overtaken it.
 */
export function createOpenPlaylist(
  { api, shell, data, rows, edits }: StoreContext,
  { landed, opened }: OpenPlaylistParts,
): OpenPlaylist {
  const { getState, setState } = data;
  let wanted: string | null = null;
  let asked = 0;
  let shown = 0;

  async function read(id: string): Promise<'shown' | 'failed' | 'overtaken'> {
    asked += 1;
    const number = asked;
    let reading: PlaylistReading | null;
    let changes: number;
    do {
      ({ changes } = rows);
      reading = await readPlaylist(api, id);
      if (wanted !== id || number < shown) return 'overtaken';
    } while (reading && changes !== rows.changes);
    if (!reading) return 'failed';
    shown = number;
    show(reading);
    landed(reading);
    return 'shown';
  }

  function show({ playlist, slides, issues, backgroundIssues, detailsArriving }: PlaylistReading): void {
    const before = getState();
    const isOther = before.playlist?.id !== playlist.id;
    const selected = before.selection?.id;
    const isGone = selected !== undefined && !slides.some(({ id }) => id === selected);
    if (isOther || isGone) {
      // Whatever was typed there is taken now, before its form goes.
      void edits.flush();
      shell.hideOffcanvas();
    }
    setState({
      playlist,
      slides: keepSameRows(before.slides, slides),
      issues: issues ?? (isOther ? [] : before.issues),
      backgroundIssues,
      detailsArriving,
      currentStub: null,
      openingId: before.openingId === playlist.id ? null : before.openingId,
      ...((isOther || isGone) && NOTHING_SELECTED),
      ...(isOther && {
        transitionIssueIds: [],
        padCoverageIssueIds: [],
        liveDiff: null,
        liveResult: null,
        fullViewIds: new Set<string>(),
      }),
    });
  }

  // One for each playlist that was opened: a slow reading of the last one keeps none of this one waiting.
  const refresher = () =>
    collectRuns(async () => {
      const { playlist } = getState();
      if (playlist && playlist.id === wanted) await read(playlist.id);
    });
  let refresh = refresher();

  function leave(): void {
    void edits.flush();
    wanted = null;
    shell.hideOffcanvas();
    setState({ playlist: null, slides: [], openingId: null, currentStub: null, ...NOTHING_SELECTED });
  }

  return {
    async openEditor(id) {
      wanted = id;
      refresh = refresher();
      setState({ openingId: id });
      if (getState().playlist?.id === id) await edits.flush();
      const outcome = await read(id);
      if (outcome === 'shown') opened();
      if (outcome !== 'failed') return;
      wanted = getState().playlist?.id ?? null;
      if (getState().openingId === id) setState({ openingId: null });
      showToast('error', NOTICES.openFailed);
      // What changed in the other one meanwhile hasn't been read.
      await refresh();
    },
    async refreshEditor() {
      await edits.flush();
      await refresh();
    },
    openStub(serverId) {
      const stub = getState().stubs.find(({ server_id }) => server_id === serverId);
      if (!stub) return;
      leave();
      setState({ currentStub: stub });
    },
    showEmptyState: leave,
  };
}
