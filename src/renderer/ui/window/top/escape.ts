import type { Unsubscribe } from '../../../../shared/ipc/surfaces';

const takers: (() => void)[] = [];

// Before any other that is added there: what a library closes by itself is still the topmost then.
document.addEventListener('keydown', tellTopmost);

/**
 * Escape goes to whatever opened last: a menu before the dialog under it. A field or a drag that has its own use for the
 * key takes it first, by `preventDefault` or by stopping the event.
 */
export function takeEscape(taker: () => void): Unsubscribe {
  takers.push(taker);
  return () => {
    const place = takers.lastIndexOf(taker);
    if (place >= 0) takers.splice(place, 1);
  };
}

function tellTopmost(event: KeyboardEvent): void {
  const taker = takers.at(-1);
  // A select's open list closes by itself.
  if (event.key !== 'Escape' || event.defaultPrevented || event.target instanceof HTMLOptionElement || !taker) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  taker();
}
