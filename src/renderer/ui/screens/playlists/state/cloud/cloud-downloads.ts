/*
 * Brings a playlist of the account onto this computer. `download` looks for a local copy first:
 * without one it pulls at once, with one it stores a `choice` and leaves the rest to
 * `answerChoice`, which replaces the copy, asks for the details of a duplicate, or does nothing.
 * Both go through `pull`, which marks the download in the shared state, then opens what has come
 * and fetches its files.
 */
import { NO_ROOM_COPY } from '../../../../../../shared/customer-copy/files';
import { CLOUD_PLAYLISTS_COPY } from '../../../../../../shared/customer-copy/playlists';
import type { CloudPlaylistSummary, CloudPull } from '../../../../../../shared/ipc/cloud-sync';
import { showToast } from '../../../../window/toasts/toasts';
import { NOTICES } from '../../copy';
import { cloudTitle } from '../../facts/cloud-progress';
import { tryPictures } from '../open/after-reading';
import type { PlaylistsActions } from '../state';
import type { CloudContext } from './cloud-context';

export interface CloudDownloads {
  /** Makes a playlist of this computer from one of the account, and opens it. One at a time. */
  download(playlist: CloudPlaylistSummary): Promise<void>;
  /** What becomes of the playlist that is here already; null leaves everything as it is. */
  answerChoice(choice: 'replace' | 'duplicate' | null): void;
}

export interface CloudDownloadParts
  extends Pick<PlaylistsActions, 'load' | 'openEditor' | 'openDialog' | 'startDownloadBatch'> {
  readonly closeList: () => void;
}

export function createCloudDownloads(
  { api, cloud, data, edits, lacksPermission }: CloudContext,
  does: CloudDownloadParts,
): CloudDownloads {
  // Covers the time before `downloading` is set, while edits are flushed and the local copy is
  // looked up. A second press in that gap is ignored.
  let isAsking = false;

  async function pull(wanted: CloudPull, title: string): Promise<void> {
    const { serverPlaylistId: serverId } = wanted;
    does.closeList();
    cloud.setState({ downloading: { serverId, title } });
    data.setState({ openingId: serverId });
    const answer = await api.cloudSync.pull(wanted).catch(() => null);
    cloud.setState({ downloading: null });
    // The operator may have opened another playlist meanwhile, so the mark is cleared only if it
    // is still this download's own.
    if (data.getState().openingId === serverId) data.setState({ openingId: null });
    void does.load();

    if (!answer?.success) {
      if (answer && lacksPermission(answer)) return;
      showToast('error', answer?.code === 'disk-full' ? NO_ROOM_COPY.files : CLOUD_PLAYLISTS_COPY.pullFailed);
      return;
    }
    if (answer.playlistId === null) return void showToast('info', NOTICES.cloudPlaylistTooNew);
    showToast('success', NOTICES.cloudPulled);
    await does.openEditor(answer.playlistId);
    // Has to follow `openEditor`, since `data` holds the slides of the new playlist only from then
    // on.
    tryPictures(data.getState().slides);
    await does.startDownloadBatch(answer.playlistId, answer.queuedFileIds);
  }

  return {
    async download(playlist) {
      const { id: serverPlaylistId } = playlist;
      if (isAsking || cloud.getState().downloading) return;
      isAsking = true;
      // What is typed in a playlist that makes way belongs to it still.
      await edits.flush();
      // A lookup that fails counts as no local copy, and the playlist is pulled as a new one.
      const local = await api.cloudSync.findLocal({ serverPlaylistId }).catch(() => null);
      isAsking = false;
      if (local) cloud.setState({ choice: { serverId: serverPlaylistId, local } });
      else await pull({ serverPlaylistId, mode: 'new' }, cloudTitle(playlist));
    },
    answerChoice(answer) {
      const { choice } = cloud.getState();
      // Cleared before anything is decided, so the question closes for null as well and a second
      // answer finds nothing to act on.
      cloud.setState({ choice: null });
      if (!choice || !answer) return;
      const { serverId: serverPlaylistId, local } = choice;
      if (answer === 'replace') {
        if (data.getState().onAir?.playlistId === local.id) return void showToast('info', NOTICES.replaceOnAir);
        void pull({ serverPlaylistId, mode: 'replace' }, local.title);
        return;
      }
      does.openDialog({
        heading: 'New Playlist',
        confirmLabel: 'Create',
        title: `${local.title} (Copy)`,
        description: local.description ?? '',
        async submit(details) {
          void pull({ serverPlaylistId, mode: 'duplicate', ...details }, details.title);
          return true;
        },
      });
    },
  };
}
