import { useEffect } from 'react';
import { topmostDialog } from '../../../window/top/open-dialogs';
import { pressKey } from '../state/keys';
import type { PlaybackStore } from '../state/playback-store';
import { isFullPlaybackActive } from '../state/selectors';

const TYPED_INTO = 'input, textarea, select, [contenteditable="true"]';
const PRESENTER = '.playback-presenter, .qx-mini-player';

/**
 * Gives a running service the keys. A dialog, and whatever takes the whole window, keeps its own; More controls alone lets the
 * service go on under it. It listens last of all: what another view has taken is no longer the service's.
 */
export function useKeys(store: PlaybackStore): void {
  useEffect(() => {
    function pressed(event: KeyboardEvent): void {
      const { key, target, defaultPrevented } = event;
      const dialog = topmostDialog();
      if (defaultPrevented || event.metaKey || event.ctrlKey || event.altKey || event.shiftKey) return;
      if (dialog && !dialog.matches('.qx-more-controls')) return;
      const focused = target instanceof Element ? target : document.body;
      if (focused.closest(TYPED_INTO) || focused.closest('.qx-owns-keys')) return;
      if ((key === ' ' || key === 'Enter') && focused.closest('button, [role="button"]')) return;
      if (pressKey(store, key, event.repeat)) event.preventDefault();
    }

    window.addEventListener('keydown', pressed);
    return () => window.removeEventListener('keydown', pressed);
  }, [store]);
}

/**
 * Keeps the focus off the presenter's controls: a clicker's next press would work the one that the mouse was last on. What is
 * reached by keyboard keeps it, and so does everything that lies over the presenter.
 */
export function useFocusGuard(store: PlaybackStore): void {
  useEffect(() => {
    let isByMouse = false;
    const ownControl = (target: EventTarget | null) => {
      if (!(target instanceof HTMLElement) || target.closest('dialog, .qx-owns-keys')) return null;
      return target.closest(PRESENTER) && target;
    };

    function pointerDown(event: PointerEvent): void {
      isByMouse = true;
      const control = ownControl(event.target);
      // The press itself still happens.
      if (control && !control.closest('input, select, label, .qx-mini-title')) event.preventDefault();
    }

    /** Once it has taken the press's value. */
    function giveUpFocus({ target }: Event): void {
      const control = ownControl(target);
      if (isByMouse && control?.closest('input, select')) setTimeout(() => control.blur());
    }

    function keyDown(event: KeyboardEvent): void {
      isByMouse = false;
      if (event.key !== 'Tab' || !isFullPlaybackActive(store.getState()) || topmostDialog()) return;
      const { activeElement } = document;
      if (!activeElement?.closest(`${TYPED_INTO}, .qx-owns-keys`)) event.preventDefault();
    }

    function focusIn({ target }: FocusEvent): void {
      const control = ownControl(target);
      if (control && isFullPlaybackActive(store.getState()) && !control.matches(TYPED_INTO)) control.blur();
    }

    const ending = new AbortController();
    const { signal } = ending;
    // The focus moves on the mouse's own event, and is kept by it.
    document.addEventListener('mousedown', pointerDown as (event: MouseEvent) => void, { signal });
    document.addEventListener('mouseup', giveUpFocus, { signal });
    document.addEventListener('change', giveUpFocus, { signal });
    document.addEventListener('keydown', keyDown, { signal });
    document.addEventListener('focusin', focusIn, { signal });
    return () => ending.abort();
  }, [store]);
}
