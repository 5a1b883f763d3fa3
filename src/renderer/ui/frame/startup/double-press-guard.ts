import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import type { ShellStore } from '../../window/state/shell-store';

/** What comes and goes as a whole. */
const PLACES = 'dialog, [role="dialog"], [role="menu"], .qx-panel-body, .qx-side-panel, .content-view';

/**
 * Where the first press of a double one has led to another screen, or put a dialog or another slide's panel under the
 * pointer, the second does nothing: it was never meant for what lies there now. Nor does it close what the first has opened.
 */
export function guardDoublePresses(shell: ShellStore): Unsubscribe {
  function placeOf({ target }: MouseEvent) {
    const pressed = target instanceof Element ? target : null;
    return {
      view: shell.getState().view,
      element: pressed?.closest(PLACES),
      isOpen: pressed?.closest('select')?.matches(':open') ?? pressed?.closest('[aria-expanded]')?.ariaExpanded,
    };
  }
  let first: ReturnType<typeof placeOf> | null = null;

  function pressed(event: MouseEvent): void {
    const now = placeOf(event);
    if (event.detail < 2) {
      // Before it does anything: a select opens where the press goes down.
      if (event.type === 'mousedown') first = now;
    } else if (now.view !== first?.view || now.element !== first.element || now.isOpen !== first.isOpen) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  }

  const leave = new AbortController();
  window.addEventListener('click', pressed, { capture: true, signal: leave.signal });
  // Where it goes down it would mark a word.
  window.addEventListener('mousedown', pressed, { capture: true, signal: leave.signal });
  return () => leave.abort();
}
