import { useEffect } from 'react';
import { useShellStore, useShellStoreApi } from '../../../../window/shell-store';
import { topmostDialog } from '../../../../window/top/open-dialogs';
import { isTypedInto, parts } from '../../../../window/top/parts';
import { type PlaylistsStore, usePlaylistsStore } from '../../editor';

/** What takes the arrows. */
const OWN_KEYS = `input:not([type="checkbox"], [readonly]), select, [role="slider"], [role="spinbutton"], ${parts('own-keys')}`;

/** The running order by keyboard: the arrows select, Delete asks to remove, Escape closes the panel. */
export function useEditorKeys(): void {
  const store = usePlaylistsStore();
  const shell = useShellStoreApi();
  const isOnView = useShellStore(({ view }) => view === 'playlists');
  useEffect(() => {
    if (!isOnView) return;
    const leave = new AbortController();
    /** Escape lays a card back. It is told before that happens: the key has done its work then. */
    function began(event: KeyboardEvent): void {
      if (event.key === 'Escape' && store.getState().reordering) event.preventDefault();
    }
    function pressed(event: KeyboardEvent): void {
      const { key, target, defaultPrevented, ctrlKey, metaKey, altKey } = event;
      if (defaultPrevented || ctrlKey || metaKey || altKey || topmostDialog()) return;
      if (isTypedInto(target) || (target instanceof Element && target.closest(OWN_KEYS))) return;
      const focused = target instanceof Element ? target.closest('[data-slide-id]') : null;
      if (!press(store, key, focused?.getAttribute('data-slide-id') ?? undefined)) return;
      event.preventDefault();
      // The focus goes along: the space bar lifts the card that is seen selected. A running service keeps that key.
      if (key.startsWith('Arrow') && !shell.getState().hasActivePlayback) requestAnimationFrame(focusSelected);
    }
    window.addEventListener('keydown', began, { capture: true, signal: leave.signal });
    window.addEventListener('keydown', pressed, leave);
    return () => leave.abort();
  }, [store, shell, isOnView]);
}

/** Answers whether the key means something here. */
function press(store: PlaylistsStore, key: string, focused?: string): boolean {
  const { playlist, reordering, selection, picker } = store.getState();
  // Whoever looks through songs by arrow stays in the picker.
  if (!playlist || reordering || picker) return false;
  if (key === 'ArrowUp' || key === 'ArrowLeft') store.selectAdjacent(-1, focused);
  else if (key === 'ArrowDown' || key === 'ArrowRight') store.selectAdjacent(1, focused);
  else if ((key === 'Delete' || key === 'Backspace') && selection?.kind === 'slide') {
    void store.confirmDeleteSlide(selection.id);
  } else if (key === 'Escape' && selection) store.closePanel();
  else return false;
  return true;
}

const focusSelected = () =>
  document.querySelector<HTMLElement>('[data-slide-id] > [aria-pressed="true"]')?.focus({ preventScroll: true });
