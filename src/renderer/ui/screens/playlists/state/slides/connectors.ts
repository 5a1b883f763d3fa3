import type { StoreContext } from '../context';
import { tellNotSaved } from '../pending-edits';
import type { PlaylistsActions } from '../state';

export interface ConnectorParts {
  /** The stored playlist differs from what it was. */
  readonly changed: () => void;
}

export type ConnectorActions = Pick<PlaylistsActions, 'saveTransition' | 'setFinalAction'>;

/** How slides are left. What is shown is what is stored: a refused write changes nothing on screen but says so. */
export function createConnectors({ api, data, rows }: StoreContext, { changed }: ConnectorParts): ConnectorActions {
  return {
    async saveTransition(slideId, columns) {
      const transition = await api.playlists.setTransition({ slideId, data: columns }).catch(() => null);
      if (!transition) {
        tellNotSaved();
        return null;
      }
      rows.patch((row) => (row.id === slideId ? { ...row, transition } : row));
      changed();
      return transition;
    },
    async setFinalAction(action) {
      const { playlist } = data.getState();
      if (!playlist) return;
      const stored = await api.playlists.update({ id: playlist.id, data: { final_action: action } }).catch(() => null);
      if (!stored) return void tellNotSaved();
      if (data.getState().playlist?.id !== playlist.id) return;
      rows.patchPlaylist({ final_action: stored.final_action });
      changed();
    },
  };
}
