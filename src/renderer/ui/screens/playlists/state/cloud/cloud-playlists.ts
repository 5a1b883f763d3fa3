/*
 * Lists and deletes the playlists in the account, and joins the downloading, saving and stub
 * actions from three other factories into one object. They share one store, created here, in which
 * the dialogs find what to show. Calls go out through the bridge, and their answers come back as
 * state, as a toast, or as a question to sign in again. What changes the account also ends in a
 * reload of the local list.
 */
import type { CloudFailure, CloudPlaylistSummary } from '../../../../../../shared/ipc/cloud-sync';
import { reasonOf } from '../../../../../../shared/log';
import { showToast } from '../../../../window/toasts/toasts';
import { latest } from '../../../../window/tools/latest';
import { deleteFromCloud, NOTICES, PERMISSIONS_REQUIRED } from '../../copy';
import { cloudTitle } from '../../facts/cloud-progress';
import type { StoreContext } from '../context';
import type { PlaylistsActions } from '../state';
import type { CloudContext } from './cloud-context';
import { type CloudDownloads, createCloudDownloads } from './cloud-downloads';
import { type CloudSaves, createCloudSaves } from './cloud-saves';
import { type CloudData, createCloudState } from './cloud-state';
import { createStubs, type Stubs } from './stubs';

/** The playlists in the operator's account. */
export interface CloudPlaylists extends CloudDownloads, CloudSaves, Stubs {
  readonly state: CloudData;
  /** Opens their list, read anew. */
  openList(): Promise<void>;
  closeList(): void;
  /** Deletes one there, once the operator agrees; what is on this computer stays. */
  remove(playlist: CloudPlaylistSummary): Promise<void>;
}

export type CloudParts = Pick<
  PlaylistsActions,
  'load' | 'openEditor' | 'showEmptyState' | 'openDialog' | 'startDownloadBatch'
>;

export function createCloudPlaylists(shared: StoreContext, does: CloudParts): CloudPlaylists {
  const { api, data, shell, question } = shared;
  const { load, showEmptyState, openEditor, openDialog, startDownloadBatch } = does;
  const cloud = createCloudState();
  // Guards the list against late answers: openList takes a check from it before reading, and
  // closeList closes it, so a reading nobody waits for writes nothing.
  const ask = latest();

  async function signInAgain(): Promise<void> {
    if (await question.ask(PERMISSIONS_REQUIRED)) shell.requestSignIn();
  }

  // True means the refusal is dealt with here and the caller shows no error of its own. The
  // question isn't awaited, so the caller goes on at once, as openList does by closing its dialog.
  function lacksPermission({ code }: CloudFailure): boolean {
    if (code !== 'insufficient_scope') return false;
    void signInAgain();
    return true;
  }

  async function openList(): Promise<void> {
    const isOpen = ask();
    cloud.setState({ list: { is: 'loading' } });
    // A call that throws becomes null, which is shown as a missing connection; a refusal that was
    // answered keeps its own error text.
    const answer = await api.cloudSync.list().catch(() => null);
    if (!isOpen()) return;
    if (answer?.success) cloud.setState({ list: { is: 'read', playlists: answer.playlists } });
    else if (!answer) cloud.setState({ list: { is: 'failed', failure: NOTICES.noConnection } });
    else if (lacksPermission(answer)) closeList();
    else cloud.setState({ list: { is: 'failed', failure: answer.error || NOTICES.cloudListFailed } });
  }

  function closeList(): void {
    ask.close();
    cloud.setState({ list: null });
  }

  const context: CloudContext = { ...shared, cloud, lacksPermission };
  return {
    state: cloud,
    openList,
    closeList,
    async remove(playlist) {
      if (!(await question.ask(deleteFromCloud(cloudTitle(playlist))))) return;
      // A thrown call takes the shape of a refusal without a code, so lacksPermission lets it
      // through to the toast.
      const answer = await api.cloudSync
        .delete({ serverPlaylistId: playlist.id })
        .catch((failure): CloudFailure => ({ success: false, error: reasonOf(failure) }));
      if (!answer.success) {
        if (!lacksPermission(answer))
          showToast('error', `${NOTICES.cloudDeleteFailed}${answer.error || 'Unknown error'}`);
        return;
      }
      showToast('success', NOTICES.cloudDeleted);
      // Read after the awaits, since another playlist may be on show by now.
      if (data.getState().currentStub?.server_id === playlist.id) showEmptyState();
      // The account's list is read again only while its dialog is open; otherwise openList would
      // open it.
      if (cloud.getState().list) await openList();
      await load();
    },
    ...createCloudDownloads(context, { closeList, load, openEditor, openDialog, startDownloadBatch }),
    ...createCloudSaves(context, { load }),
    ...createStubs(context, { load, showEmptyState }),
  };
}
