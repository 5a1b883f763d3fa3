/*
 * Puts one thing at a time beside the running order, a selected item or a picker. Both select and
 * openPicker start a flush of held edits without waiting for it, drop a preview request under way
 * and reset the shared fields before setting their own. Stepping and selecting after an await also
 * end in select, so preview and key lookup hang on one path.
 */
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import { latest } from '../../../window/tools/latest';
import type { StoreContext } from './context';
import type { PlaylistsActions, PlaylistsState, Selection } from './state';

export const NOTHING_SELECTED = {
  selection: null,
  picker: null,
  previewSlide: null,
  freshlyCreatedId: null,
} as const satisfies Partial<PlaylistsState>;

export interface SelectionParts {
  /** A slide was opened whose key may not be known yet. */
  readonly ensureKey: (slideId: string) => void;
}

export type SelectionActions = Pick<
  PlaylistsActions,
  'select' | 'selectAfter' | 'selectAdjacent' | 'closePanel' | 'openPicker' | 'closePicker'
>;

/** What stands beside the running order. A form hands over its edits before it goes, so that no press waits for them. */
export function createSelection(
  { api, shell, data, edits }: StoreContext,
  { ensureKey }: SelectionParts,
): SelectionActions {
  const { getState, setState } = data;
  const askPreview = latest();

  function select(selection: Selection | null): void {
    void edits.flush();
    askPreview.close();
    const { slides, freshlyCreatedId } = getState();
    const row = selection?.kind === 'slide' ? runningOrder(slides).row(selection.id) : null;
    // The mark outlives a step into the new slideshow's own slides, whose group_id is its id;
    // another selection clears it.
    const isFresh = row !== null && freshlyCreatedId === (row.group_id ?? row.id);
    setState({ ...NOTHING_SELECTED, selection, freshlyCreatedId: isFresh ? freshlyCreatedId : null });
    if (selection) shell.showOffcanvas();
    else shell.hideOffcanvas();
    if (!row) return;
    ensureKey(row.id);
    const isOpen = askPreview();
    api.playback.prepareSlide(row.id).then(
      (previewSlide) => isOpen() && setState({ previewSlide }),
      // The panel says of itself that there is nothing to see.
      () => undefined,
    );
  }

  return {
    select,
    selectAfter() {
      const { selection, picker } = getState();
      return (slideId) => {
        const now = getState();
        // Compared by reference, so whatever was opened during the caller's await wins over the
        // late result.
        if (now.selection === selection && now.picker === picker) select({ kind: 'slide', id: slideId });
      };
    },
    selectAdjacent(step, focused) {
      const { slides, selection } = getState();
      const { cards, row } = runningOrder(slides);
      // A slide of a slideshow lies in that one's card.
      const from = selection?.kind === 'slide' ? (row(selection.id)?.group_id ?? selection.id) : focused;
      const at = cards.findIndex(({ id }) => id === from);
      // With three cards, 2 + 1 wraps to 0 and 0 - 1 gives -1, which at() reads as the last.
      // Without a starting card, step 1 gives 0 and step -1 the last; an empty list gives
      // undefined.
      const next = cards.at(at < 0 && step < 0 ? -1 : (at + step) % cards.length);
      if (next) select({ kind: 'slide', id: next.id });
    },
    closePanel: () => select(null),
    openPicker(picker) {
      void edits.flush();
      askPreview.close();
      setState({ ...NOTHING_SELECTED, picker });
      shell.showOffcanvas();
    },
    closePicker() {
      const { picker } = getState();
      setState({ picker: null, freshlyCreatedId: null });
      picker?.errand?.onClose?.();
      // Read afresh, because onClose may have selected something that needs the panel.
      if (!getState().selection) shell.hideOffcanvas();
    },
  };
}
