/*
 * Fills the one dialog in which a playlist is named, and deletes the open playlist. Each opener
 * puts the texts and a submit function into the state; the dialog calls submit with what was typed
 * and learns from true or false whether it was stored. After a success the list is loaded again,
 * and the playlist concerned is opened or read again, without submit waiting for either.
 */
import { reasonOf } from '../../../../../shared/log';
import { showToast } from '../../../window/toasts/toasts';
import { DELETE_PLAYLIST, NOTICES } from '../copy';
import type { StoreContext } from './context';
import { isLive, type PlaylistDetails, type PlaylistsActions } from './state';

export type PlaylistDetailsParts = Pick<PlaylistsActions, 'load' | 'openEditor' | 'refreshEditor' | 'showEmptyState'>;

export type PlaylistDetailsActions = Pick<
  PlaylistsActions,
  | 'openNewPlaylistDialog'
  | 'openEditDialog'
  | 'openDuplicateDialog'
  | 'openDialog'
  | 'closeDialog'
  | 'confirmDeletePlaylist'
>;

/** Playlists are made, named, copied and deleted. A refusal keeps the dialog, with all that was typed in it. */
export function createPlaylistDetails(
  { api, data, edits, question }: StoreContext,
  does: PlaylistDetailsParts,
): PlaylistDetailsActions {
  const { playlists } = api;
  const { getState, setState } = data;

  /** Null when it was refused, which the operator has been told. */
  async function attempt<Row>(write: Promise<Row | null>, refusal: string): Promise<Row | null> {
    // A write can be refused in two ways: by answering null, which shows the bare refusal, or by
    // rejecting, which adds the reason. Both end as null, so callers have one case to check.
    try {
      const row = await write;
      if (!row) showToast('error', refusal);
      return row;
    } catch (failure) {
      showToast('error', `${refusal}: ${reasonOf(failure)}`);
      return null;
    }
  }

  // The playlist is looked up when the dialog is opened, not when this is built. Its id then stays
  // with submit, even if another playlist is opened before the dialog is confirmed.
  const whenOpen = (open: (playlist: NonNullable<ReturnType<typeof getState>['playlist']>) => void) => () => {
    const { playlist } = getState();
    if (playlist) open(playlist);
  };

  return {
    openDialog: (details) => setState({ details }),
    closeDialog: () => setState({ details: null }),
    openNewPlaylistDialog() {
      // A dialog that is already open stays, since a new one would replace what was typed in it.
      if (getState().details) return;
      const submit = async (details: PlaylistDetails) => {
        const made = await attempt(playlists.create(details), NOTICES.createFailed);
        if (!made) return false;
        void does.load();
        void does.openEditor(made.id);
        return true;
      };
      setState({
        details: { heading: 'New Playlist', confirmLabel: 'Create', title: '', description: '', submit },
      });
    },
    openEditDialog: whenOpen(({ id, title, description }) => {
      const submit = async (details: PlaylistDetails) => {
        if (!(await attempt(playlists.update({ id, data: { ...details } }), NOTICES.updateFailed))) return false;
        void does.load();
        void does.refreshEditor();
        return true;
      };
      setState({
        details: { heading: 'Edit Playlist', confirmLabel: 'Save', title, description: description ?? '', submit },
      });
    }),
    openDuplicateDialog: whenOpen(({ id, title, description }) => {
      const submit = async (details: PlaylistDetails) => {
        // The copy is made from what is stored, so edits that are still being typed have to be
        // written first or the copy lacks them.
        await edits.flush();
        const copy = await attempt(playlists.duplicate(id, details), NOTICES.duplicateFailed);
        if (!copy) return false;
        showToast('success', NOTICES.duplicated);
        void does.load();
        void does.openEditor(copy.id);
        return true;
      };
      // A playlist without a title is proposed as "Playlist (copy)", one called "Harvest" as
      // "Harvest (copy)".
      setState({
        details: {
          heading: 'Duplicate Playlist',
          confirmLabel: 'Duplicate',
          title: `${title || 'Playlist'} (copy)`,
          description: description ?? '',
          submit,
        },
      });
    }),
    async confirmDeletePlaylist() {
      const { playlist } = getState();
      if (!playlist) return;
      if (isLive(getState())) return void showToast('info', NOTICES.isOnAir);
      if (!(await question.ask(DELETE_PLAYLIST))) return;
      // It may have gone on air while the question stood.
      if (getState().onAir?.playlistId === playlist.id) return void showToast('info', NOTICES.isOnAir);
      // A deletion that throws is treated like one that was refused: the playlist stays open, and
      // the operator is told.
      const isDeleted = await playlists.delete(playlist.id).catch(() => false);
      if (!isDeleted) showToast('error', NOTICES.deleteFailed);
      else if (getState().playlist?.id === playlist.id) {
        // What is still typed in them would be refused.
        for (const { id } of getState().slides) edits.drop(id);
        // Reached only if the deleted playlist is still the open one; another that was opened
        // meanwhile is left alone.
        does.showEmptyState();
      }
      // Loaded after a refusal too, so that the list shows what is really stored.
      await does.load();
    },
  };
}
