import { useEffect } from 'react';
import { isMouseInHand } from '../../../window/top/keyboard-place';
import { topmostDialog } from '../../../window/top/open-dialogs';
import { isTypedInto, parts } from '../../../window/top/parts';
import { pressKey } from '../state/keys';
import type { PlaybackStore } from '../state/playback-store';
import { isFullPlaybackActive, isSessionActive, selectPadHolds } from '../state/selectors';

/** What a press works, and the space bar after it. A field that can only be read opens something. */
const PRESSED = 'button, [role="button"], select, [type="checkbox"], [type="radio"], [readonly]';
/** What has a use of its own for any key. */
const OWN_KEYS = `input:not([readonly]), select, ${parts('own-keys')}`;
/** A key that is held down comes some thirty times a second: nobody could stop such seeks at a place. */
const SEEK_EVERY_MS = 250;

/**
 * Gives a running service the keys. A dialog, and whatever takes the whole window, keeps its own; More controls alone lets the
 * service go on under it. It listens last of all: what another view has taken is no longer the service's.
 */
export function useKeys(store: PlaybackStore): void {
  useEffect(() => {
    let soughtAt = 0;

    function pressed(event: KeyboardEvent): void {
      const { key, target, defaultPrevented } = event;
      const dialog = topmostDialog();
      if (defaultPrevented || event.metaKey || event.ctrlKey || event.altKey || event.shiftKey) return;
      if (dialog && !dialog.matches(parts('service-keys'))) return;
      const focused = target instanceof Element ? target : document.body;
      if (isTypedInto(focused) || focused.closest(OWN_KEYS)) return;
      if ((key === ' ' || key === 'Enter') && focused.closest(PRESSED)) return;
      // A press that leads out of a pad does only that.
      if (!event.repeat) soughtAt = selectPadHolds(store.getState()) ? Number.POSITIVE_INFINITY : event.timeStamp;
      const maySeek = event.timeStamp - soughtAt >= SEEK_EVERY_MS;
      if (maySeek) soughtAt = event.timeStamp;
      if (pressKey(store, key, event.repeat, maySeek)) event.preventDefault();
    }

    window.addEventListener('keydown', pressed);
    return () => window.removeEventListener('keydown', pressed);
  }, [store]);
}

/**
 * While a service runs, the mouse never leaves the focus behind: a clicker's next press, or the space bar, would work the
 * control that it was last on. A list keeps it until it has closed. What is reached by keyboard on another screen or in the
 * mini player keeps it; in the presenter, no key leads to a control.
 */
export function useFocusGuard(store: PlaybackStore): void {
  useEffect(() => {
    const isFull = () => isFullPlaybackActive(store.getState());

    function focusIn({ target: control, relatedTarget: before }: FocusEvent): void {
      if (!(control instanceof HTMLElement) || !isSessionActive(store.getState())) return;
      // The rows of an open list; it gives the focus back itself.
      if (control instanceof HTMLOptionElement) return;
      const place = control.closest(`dialog, ${parts('presenter', 'mini-player', 'own-keys')}`);
      if (place?.matches(parts('presenter'))) isFull() && giveBack(control, before);
      // A list has the focus anew once it has closed.
      else if (!isMouseInHand() || (control.matches('select') && !(before instanceof HTMLOptionElement))) return;
      else if (place?.matches(parts('mini-player'))) giveBack(control, before);
      // Another screen's field or slider is there to go on with by keyboard.
      else if (!place && control.matches(PRESSED)) giveBack(control, null);
    }

    function keyDown(event: KeyboardEvent): void {
      if (event.key !== 'Tab' || !isFull() || topmostDialog()) return;
      if (!document.activeElement?.closest(parts('own-keys'))) event.preventDefault();
    }

    document.addEventListener('focusin', focusIn);
    document.addEventListener('keydown', keyDown);
    return () => {
      document.removeEventListener('focusin', focusIn);
      document.removeEventListener('keydown', keyDown);
    };
  }, [store]);
}

function giveBack(control: HTMLElement, before: EventTarget | null): void {
  // A list tells nobody that it has closed.
  if (control.matches(':active, :open')) requestAnimationFrame(() => giveBack(control, before));
  else if (document.activeElement === control) {
    control.blur();
    if (before instanceof HTMLElement) before.focus({ preventScroll: true });
  }
}
