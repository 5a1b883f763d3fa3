/*
 * Answers the two things an operator can do with a stub: look for a newer version, or take it off
 * the list. Failures come back as sentences for the caller to show, so neither method raises a
 * toast.
 */
import { notSavedSentence } from '../../../../../../shared/customer-copy/not-saved';
import type { UpdateState } from '../../../../../../shared/ipc/update';
import { STUB_COPY } from '../../copy';
import type { PlaylistsActions } from '../state';
import type { CloudContext } from './cloud-context';

/** Playlists of the account that only a newer version opens. Each answers what there is to say. */
export interface Stubs {
  checkForNewerVersion(): Promise<string>;
  /** Takes the one on show off this computer's list. Null when it is gone. */
  removeStub(): Promise<string | null>;
}

export function createStubs(
  { api, data }: CloudContext,
  { load, showEmptyState }: Pick<PlaylistsActions, 'load' | 'showEmptyState'>,
): Stubs {
  return {
    async checkForNewerVersion() {
      const update = await api.update.checkNow().catch(() => null);
      // A failed call, and a state that FOUND doesn't list, both end in the same sentence.
      return (update && FOUND[update.state]) || STUB_COPY.checkFailed;
    },
    async removeStub() {
      const { currentStub } = data.getState();
      if (!currentStub) return null;
      // Kept from before the call, to tell afterwards whether the same stub is still on show.
      const serverPlaylistId = currentStub.server_id;
      const answer = await api.cloudSync.removeStub({ serverPlaylistId }).catch(() => null);
      // Tested before success, because this refusal has its own sentence.
      if (answer?.reason === 'local-copy-exists') return STUB_COPY.hasCopy;
      if (!answer?.success) return notSavedSentence(answer?.error, STUB_COPY.removeFailed);
      if (data.getState().currentStub?.server_id === serverPlaylistId) showEmptyState();
      await load();
      return null;
    },
  };
}

const FOUND: Readonly<Partial<Record<UpdateState['state'], string>>> = {
  'update-available': STUB_COPY.updateWaits,
  downloaded: STUB_COPY.updateWaits,
  'update-required': STUB_COPY.updateWaits,
  'up-to-date': STUB_COPY.noUpdate,
};
