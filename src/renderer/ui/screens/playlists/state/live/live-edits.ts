import { showToast } from '../../../../window/toasts/toasts';
import { DISCARD_CHANGES, NOTICES } from '../../copy';
import type { PlaylistsPorts } from '../ports';
import { isLive, type PlaylistsActions, type PlaylistsData, type PlaylistsState } from '../state';

export interface LiveEditPorts
  extends Pick<PlaylistsPorts, 'api'>,
    Pick<PlaylistsActions, 'question' | 'closePanel' | 'flushSlideEdits' | 'refreshEditor'> {
  readonly data: PlaylistsData;
}

export interface LiveEdits extends Pick<PlaylistsActions, 'applyLiveChanges' | 'revertLiveChanges'> {
  /** An Apply that waited for a crossfade has run, or went with it. */
  applyEnded(): void;
  dispose(): void;
}

const RESULT_MS = 4000;

/** The running service takes the edits of what is still to come, or they are taken back. */
export function createLiveEdits({ api, data, ...does }: LiveEditPorts): LiveEdits {
  const { getState, setState } = data;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isBusy = false;

  function tell(liveResult: PlaylistsState['liveResult']): void {
    clearTimeout(timer);
    setState({ liveResult });
    if (liveResult) timer = setTimeout(() => setState({ liveResult: null }), RESULT_MS);
  }

  /** For the playlist on air alone, and one press at a time. */
  const alone = (run: (playlistId: string) => Promise<void>) => async () => {
    const { playlist } = getState();
    if (isBusy || !playlist || !isLive(getState())) return;
    isBusy = true;
    await run(playlist.id).finally(() => {
      isBusy = false;
    });
  };

  return {
    applyLiveChanges: alone(async (id) => {
      await does.flushSlideEdits();
      const answer = await api.playback.applyLiveChanges({ playlist: { id } }).catch(() => null);
      if (!answer?.success) return void showToast('error', `${NOTICES.applyFailed}${answer?.error ?? 'unknown'}`);
      // The operator has gone on to another playlist, which this is no news of.
      if (getState().playlist?.id !== id) return;
      does.closePanel();
      if (answer.deferred) {
        setState({ applyInFlight: true });
        return tell(null);
      }
      const { summary, counts, currentDeleted } = answer;
      const isWhole = counts && counts.upcoming > 0 && counts.notApplicable === 0 && !currentDeleted;
      if (summary) tell({ message: summary, variant: isWhole ? 'success' : 'warning' });
      await does.refreshEditor();
    }),
    revertLiveChanges: alone(async (id) => {
      if (!(await does.question.ask(DISCARD_CHANGES))) return;
      // What is stored after the Revert would survive it.
      await does.flushSlideEdits();
      const answer = await api.playback.revertToSnapshot().catch(() => null);
      if (!answer?.success) return void showToast('error', NOTICES.revertFailed);
      if (getState().playlist?.id !== id) return;
      does.closePanel();
      await does.refreshEditor();
      tell({ message: NOTICES.reverted, variant: 'success' });
    }),
    applyEnded() {
      if (getState().applyInFlight) setState({ applyInFlight: false });
    },
    dispose: () => clearTimeout(timer),
  };
}
