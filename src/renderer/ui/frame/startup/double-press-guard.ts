import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import type { ShellStore } from '../../window/state/shell-store';

const PRESSED = 'button, a, input, textarea, select, option, label, dialog, [role], [tabindex]';

/**
 * The second press of a double one counts only on what had the first. Where that has put another screen, a dialog, the next
 * row of a list or another slide's panel under the pointer, it was never meant for what lies there now. Nor does it close what
 * the first has opened.
 */
export function guardDoublePresses(shell: ShellStore): Unsubscribe {
  const pressOn = (target: EventTarget | null) => {
    const element = pressedAt(target);
    return {
      view: shell.getState().view,
      element,
      list: element?.parentElement,
      others: [...(element?.parentElement?.children ?? [])],
      isOpen: element?.closest('select')?.matches(':open') ?? element?.closest('[aria-expanded]')?.ariaExpanded,
    };
  };
  let last = pressOn(null);

  function isSame({ view, element, list, isOpen }: typeof last): boolean {
    if (view !== last.view || isOpen !== last.isOpen) return false;
    if (element === last.element) return true;
    // Drawn anew, with another face, it stands where the former one was; the next row of a list was there before.
    return !last.element?.isConnected && list === last.list && !last.others.some((other) => other === element);
  }

  function pressed(event: MouseEvent): void {
    const now = pressOn(event.target);
    if (event.detail > 1 && !isSame(now)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
    // Before it does anything: a select opens where the press goes down.
    else if (event.type === 'mousedown') last = now;
  }

  const leave = new AbortController();
  window.addEventListener('click', pressed, { capture: true, signal: leave.signal });
  // Where it goes down it would mark a word.
  window.addEventListener('mousedown', pressed, { capture: true, signal: leave.signal });
  return () => leave.abort();
}

/** A label is pressed for its field. */
function pressedAt(target: EventTarget | null): Element | null {
  const element = target instanceof Element ? target.closest(PRESSED) : null;
  return element instanceof HTMLLabelElement ? (element.control ?? element) : element;
}
