import type { Refusal } from '../../../shared/ipc/playback';
import { type FieldEventName, reasonOf } from '../../../shared/log';
import { recordOf } from '../../../shared/values/json';
import { DONE, NO_SESSION, refused } from './answers';
import type { PlaybackChannelPorts, PlaybackHandlers } from './ports';

type LiveEditHandlers = Pick<PlaybackHandlers, 'diffAgainstSnapshot' | 'applyLiveChanges' | 'revertToSnapshot'>;

/** Edits of the playlist on air, which the service takes only when the operator says so. */
export function createLiveEdits({ session, loader, restoreSnapshot, log }: PlaybackChannelPorts): LiveEditHandlers {
  function attemptEdit<Answer>(failed: FieldEventName, error: string, edit: () => Answer): Answer | Refusal {
    try {
      return edit();
    } catch (failure) {
      log.error(failed, { reason: reasonOf(failure) });
      return refused(error);
    }
  }

  return {
    diffAgainstSnapshot: () =>
      attemptEdit('playback.ipc.diff-failed', 'No playlist', () => {
        const pending = session.pendingEdits(loader.prepareLivePlaylist);
        if (pending === 'no-session') return NO_SESSION;
        return pending === 'no-playlist' ? refused('No playlist') : { ...DONE, ...pending };
      }),
    applyLiveChanges: (saved) =>
      attemptEdit('playback.ipc.apply-failed', 'No playlist', () => {
        const playlist = loader.prepareLivePlaylist(recordOf(saved).playlist);
        return playlist ? { ...DONE, ...session.applyLiveChanges(playlist) } : refused('No playlist');
      }),
    revertToSnapshot: () =>
      attemptEdit('playback.ipc.revert-failed', 'Revert failed', () =>
        session.revertPendingEdits(restoreSnapshot, loader.prepareLivePlaylist) === 'no-copy' ? NO_SESSION : DONE,
      ),
  };
}
