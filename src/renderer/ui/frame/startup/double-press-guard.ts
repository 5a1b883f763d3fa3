import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import type { ShellStore } from '../../window/state/shell-store';
import { topmostDialog } from '../../window/top/open-dialogs';

/**
 * Where the first press of a double one has opened another screen or a dialog, or closed one, the second does nothing: it was
 * never meant for what lies there now, such as another slide of the service.
 */
export function guardDoublePresses(shell: ShellStore): Unsubscribe {
  let first = { view: shell.getState().view, dialog: topmostDialog() };

  function pressed(event: MouseEvent): void {
    const now = { view: shell.getState().view, dialog: topmostDialog() };
    if (event.detail < 2) first = now;
    else if (now.view !== first.view || now.dialog !== first.dialog) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  }

  window.addEventListener('click', pressed, true);
  return () => window.removeEventListener('click', pressed, true);
}
