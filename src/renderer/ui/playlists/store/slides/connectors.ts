import type { Columns } from '../../../../../shared/ipc/playlists';
import { createCoalescingWriter } from '../../../shell/tools/coalescing-writer';
import type { OpenRows } from '../open/open-rows';
import { type PendingEdits, tellNotSaved } from '../pending-edits';
import type { PlaylistsPorts } from '../ports';
import type { PlaylistsActions, PlaylistsData } from '../state';

export interface ConnectorPorts extends Pick<PlaylistsPorts, 'api'> {
  readonly data: PlaylistsData;
  readonly rows: OpenRows;
  readonly edits: PendingEdits;
  /** The stored playlist differs from what it was. */
  readonly changed: () => void;
}

export type ConnectorActions = Pick<PlaylistsActions, 'saveTransitionDebounced' | 'saveTransition' | 'setFinalAction'>;

/** How slides are left. What is shown is what is stored: a refused write changes nothing on screen but says so. */
export function createConnectors({ api, data, rows, edits, changed }: ConnectorPorts): ConnectorActions {
  const writer = createCoalescingWriter<Columns>(async ({ id, patch }) => {
    try {
      const transition = await api.playlists.setTransition({ slideId: id, data: patch });
      if (!transition) throw new Error('The slide has no connector');
      rows.patch((row) => (row.id === id ? { ...row, transition } : row));
      changed();
    } catch {
      tellNotSaved();
      // A record of its own, so that the field which was typed in shows the stored value again.
      rows.patch((row) => (row.id === id ? { ...row, transition: row.transition && { ...row.transition } } : row));
    }
  });
  edits.hold({
    flush: writer.flush,
    drop(slideId) {
      const edit = writer.take();
      if (edit && edit.id !== slideId) writer.schedule(edit.id, edit.patch);
    },
  });

  return {
    saveTransitionDebounced: writer.schedule,
    async saveTransition(slideId, patch) {
      writer.schedule(slideId, patch);
      await writer.flush();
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
