/*
 * Asks liveEdit for the pending changes of the playlist on air, or has it apply or revert them.
 * Each handler runs inside attemptEdit, which logs a throw and makes a refusal of it, while the
 * outcomes that liveEdit returns are turned into answers for the window.
 */
import { PLAYBACK_REFUSAL_COPY } from '../../../shared/customer-copy/playlists';
import type { Refusal } from '../../../shared/ipc/playback';
import { type FieldEventsCarrying, reasonOf } from '../../../shared/log';
import { recordOf } from '../../../shared/values/json';
import { DONE, NO_SESSION, refused } from './answers';
import type { NoEdits, PlaybackChannelPorts, PlaybackHandlers } from './ports';

type LiveEditHandlers = Pick<PlaybackHandlers, 'diffAgainstSnapshot' | 'applyLiveChanges' | 'revertToSnapshot'>;

/** Edits of the playlist on air, which the service takes only when the operator says so. */
export function createLiveEdits({
  session,
  liveEdit,
  loader,
  restoreSnapshot,
  log,
}: PlaybackChannelPorts): LiveEditHandlers {
  // Catches only what edit throws while it runs; a promise that it returned could still reject
  // past this.
  function attemptEdit<Answer>(
    failed: FieldEventsCarrying<{ reason: string }>,
    error: string,
    edit: () => Answer,
  ): Answer | Refusal {
    try {
      return edit();
    } catch (failure) {
      log.error(failed, { reason: reasonOf(failure) });
      return refused(error);
    }
  }

  return {
    diffAgainstSnapshot: () =>
      attemptEdit('playback.ipc.diff-failed', 'No playlist', () =>
        editAnswer(liveEdit.pending(loader.prepareLivePlaylist)),
      ),
    applyLiveChanges: (saved) =>
      attemptEdit('playback.ipc.apply-failed', 'No playlist', () => {
        // Asked first, so that no playlist is prepared without a session to take it.
        if (!session.getState().isActive) return NO_SESSION;
        const playlist = loader.prepareLivePlaylist(recordOf(saved).playlist);
        return editAnswer(playlist ? liveEdit.apply(playlist) : 'no-playlist');
      }),
    // Of the outcomes only 'no-copy' is refused; whatever else the revert returns counts as done.
    revertToSnapshot: () =>
      attemptEdit('playback.ipc.revert-failed', 'Revert failed', () =>
        liveEdit.revert(restoreSnapshot, loader.prepareLivePlaylist) === 'no-copy' ? NO_SESSION : DONE,
      ),
  };
}

function editAnswer<Outcome extends object>(outcome: Outcome | NoEdits) {
  if (outcome === 'no-session') return NO_SESSION;
  // DONE comes first, so a field of the same name in the outcome would win.
  return outcome === 'no-playlist' ? refused(PLAYBACK_REFUSAL_COPY.noPlaylist) : { ...DONE, ...outcome };
}
