/*
 * Sends the open playlist to the account and shows how far it is. The state's saving field is both
 * the view and the switch: while it is null, progress from the main process is ignored, so hiding
 * it doesn't stop the save. Success, failure and a clash with a newer copy there each end the view
 * first.
 */
import type { CloudProgress } from '../../../../../../shared/ipc/cloud-sync';
import { reasonOf } from '../../../../../../shared/log';
import { showToast } from '../../../../window/toasts/toasts';
import { oneAtATime } from '../../../../window/tools/one-at-a-time';
import { NOTICES, REPLACE_IN_CLOUD, saveToCloud } from '../../copy';
import { cloudProgressView, PREPARING } from '../../facts/cloud-progress';
import type { PlaylistsActions } from '../state';
import type { CloudContext } from './cloud-context';

export interface CloudSaves {
  /** Saves the open playlist to the account, as it is stored, once the operator agrees. */
  save(): Promise<void>;
  /** The save goes on, and its end is told. */
  hideSaving(): void;
  takeProgress(progress: CloudProgress): void;
  closeSaveFailure(): void;
}

export function createCloudSaves(
  { api, cloud, data, rows, edits, question, lacksPermission }: CloudContext,
  { load }: Pick<PlaylistsActions, 'load'>,
): CloudSaves {
  const hideSaving = () => cloud.setState({ saving: null });

  async function push(playlistId: string, replaces = false): Promise<void> {
    // Set before the call, or takeProgress would drop the first steps.
    cloud.setState({ saving: PREPARING });
    // Edits still waiting must be stored first, as the push names the playlist only by its id.
    await edits.flush();
    const answer = await api.cloudSync
      .push({ playlistId, replaces })
      .catch((failure) => ({ success: false, error: reasonOf(failure) }) as const);
    hideSaving();
    // Asked before success: a copy changed elsewhere is a question, not an error. On a yes the
    // push runs once more with replaces set to true; on a no nothing is changed or told.
    if ('changedElsewhere' in answer) {
      if (await question.ask(REPLACE_IN_CLOUD)) await push(playlistId, true);
      return;
    }
    if (!answer.success) {
      if (!lacksPermission(answer)) cloud.setState({ saveFailure: answer.error || NOTICES.cloudSaveFailed });
      return;
    }
    showToast('success', NOTICES.cloudSaved);
    // Another playlist may have been opened during the push, and it must not get this one's
    // server_id.
    if (data.getState().playlist?.id === playlistId) rows.patchPlaylist({ server_id: answer.serverId });
    await load();
  }

  return {
    save: oneAtATime(async () => {
      const { playlist, slides } = data.getState();
      if (!playlist) return;
      const facts = { isThere: playlist.server_id !== null, hasMyMedia: slides.some((slide) => slide.user_media) };
      if (await question.ask(saveToCloud(facts))) await push(playlist.id);
    }),
    hideSaving,
    takeProgress(progress) {
      // Only a save that is watched shows its way.
      if (!cloud.getState().saving) return;
      // Stage "done" gives null and clears the view; any other stage without a view of its own
      // leaves the last one standing.
      const saving = progress.stage === 'done' ? null : cloudProgressView(progress);
      if (saving || progress.stage === 'done') cloud.setState({ saving });
    },
    closeSaveFailure: () => cloud.setState({ saveFailure: null }),
  };
}
