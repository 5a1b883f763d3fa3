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
      const transition = await storedOrTold(api.playlists.setTransition({ slideId, data: columns }));
      if (!transition) return null;
      rows.patch((row) => (row.id === slideId ? { ...row, transition } : row));
      changed();
      return transition;
    },
    async setFinalAction(action) {
      const { playlist } = data.getState();
      if (!playlist) return;
      const change = { id: playlist.id, data: { final_action: action } };
      const stored = await storedOrTold(api.playlists.update(change));
      if (!stored || data.getState().playlist?.id !== playlist.id) return;
      rows.patchPlaylist({ final_action: stored.final_action });
      changed();
    },
  };
}

/** What was stored; null once it is told that nothing was, and why. */
async function storedOrTold<Row>(write: Promise<Row | null>): Promise<Row | null> {
  try {
    const row = await write;
    if (!row) tellNotSaved();
    return row;
  } catch (failure) {
    tellNotSaved(failure);
    return null;
  }
}
