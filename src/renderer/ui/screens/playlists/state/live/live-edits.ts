import { showToast } from '../../../../window/toasts/toasts';
import { oneAtATime } from '../../../../window/tools/one-at-a-time';
import { DISCARD_CHANGES, NOTICES } from '../../copy';
import type { StoreContext } from '../context';
import { isLive, type PlaylistsActions, type PlaylistsState } from '../state';

export interface LiveEdits extends Pick<PlaylistsActions, 'applyLiveChanges' | 'revertLiveChanges'> {
  /** An Apply that waited for a crossfade has run, or went with it. */
  applyEnded(): void;
  dispose(): void;
}

const RESULT_MS = 4000;

/** The running service takes the edits of what is still to come, or they are taken back. */
export function createLiveEdits(
  { api, data: { getState, setState }, edits, question }: StoreContext,
  { closePanel, refreshEditor }: Pick<PlaylistsActions, 'closePanel' | 'refreshEditor'>,
): LiveEdits {
  let timer: ReturnType<typeof setTimeout> | undefined;

  function tell(liveResult: PlaylistsState['liveResult']): void {
    clearTimeout(timer);
    setState({ liveResult });
    if (liveResult) timer = setTimeout(() => setState({ liveResult: null }), RESULT_MS);
  }

  /** For the playlist on air, and one press at a time. */
  const alone = oneAtATime(async (run: (playlistId: string) => Promise<void>) => {
    const { playlist } = getState();
    if (playlist && isLive(getState())) await run(playlist.id);
  });

  return {
    applyLiveChanges: () =>
      alone(async (id) => {
        await edits.flush();
        const answer = await api.playback.applyLiveChanges({ playlist: { id } }).catch(() => null);
        if (!answer?.success) return void showToast('error', `${NOTICES.applyFailed}${answer?.error ?? 'unknown'}`);
        // The operator has gone on to another playlist, which this is no news of.
        if (getState().playlist?.id !== id) return;
        closePanel();
        if (answer.deferred) {
          setState({ applyInFlight: true });
          return tell(null);
        }
        const { summary, counts, currentDeleted } = answer;
        const isWhole = counts && counts.upcoming > 0 && counts.notApplicable === 0 && !currentDeleted;
        if (summary) tell({ message: summary, variant: isWhole ? 'success' : 'warning' });
        await refreshEditor();
      }),
    revertLiveChanges: () =>
      alone(async (id) => {
        if (!(await question.ask(DISCARD_CHANGES))) return;
        // What is stored after the Revert would survive it.
        await edits.flush();
        const answer = await api.playback.revertToSnapshot().catch(() => null);
        if (!answer?.success) return void showToast('error', NOTICES.revertFailed);
        if (getState().playlist?.id !== id) return;
        closePanel();
        await refreshEditor();
        tell({ message: NOTICES.reverted, variant: 'success' });
      }),
    applyEnded() {
      if (getState().applyInFlight) setState({ applyInFlight: false });
    },
    dispose: () => clearTimeout(timer),
  };
}
