import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { parts } from './parts';

/** What the keyboard goes on in where something in it has gone: a panel, or a list that a press has changed. */
const AREA = '[tabindex="-1"], dialog, [role="menu"]';
const ROW = parts('row');
const PRESSED = 'button:enabled, [tabindex="0"]';

interface Place {
  readonly element: HTMLElement;
  readonly row: Element | null;
  readonly rowsBeside: readonly (Element | null | undefined)[];
}

/** Where the focus has been and can be again, the latest last, and before each place the area round it. */
let way: readonly Place[] = [];
let lastKey: string | null = null;

/** Whether what opens now was opened by a key press. The arrow keys only look through a list. */
export const isOpenedByKey = (): boolean => lastKey === 'Enter' || lastKey === ' ';

/** Whether no key was pressed since the last press of the mouse. */
export const isMouseInHand = (): boolean => lastKey === null;

/**
 * Whoever works by keyboard keeps their place. What has the focus may go: an item with its menu, a panel with its way out, a
 * folder's row with the list that it stood in. The keyboard then goes on in the row that comes after a removed one, in the
 * area round it, or else where it was before on the same screen. After a press of the mouse it does so only once it is
 * wanted: until then the space bar is a service's.
 */
export function keepKeyboardPlace(): Unsubscribe {
  const leave = new AbortController();
  const listen = <Kind extends keyof DocumentEventMap>(kind: Kind, listener: (event: DocumentEventMap[Kind]) => void) =>
    document.addEventListener(kind, listener, { capture: true, signal: leave.signal });
  let goBack: (() => void) | null = null;

  listen('pointerdown', () => {
    lastKey = null;
    goBack = null;
  });
  listen('keydown', ({ key }) => {
    lastKey = key;
    if (key === 'Tab' || key === 'Escape') goBack?.();
  });
  listen('focusin', ({ target }) => {
    goBack = null;
    // Nobody goes on at the window's own buttons: the next press would close it.
    if (!(target instanceof HTMLElement) || target.closest(parts('window-buttons'))) return;
    // Opened by the mouse, a list has the focus before its field had it.
    const control = target.closest('select') ?? target;
    const area = control.parentElement?.closest<HTMLElement>(AREA);
    const now = area ? [area, control] : [control];
    way = [...way.filter(({ element }) => element.isConnected && !now.includes(element)), ...now.map(placeOf)];
  });
  listen('focusout', ({ target }) => {
    if (!(target instanceof HTMLElement)) return;
    const screen = target.closest(parts('screen'));
    queueMicrotask(() => {
      if (document.activeElement !== document.body || isThere(target)) return;
      goBack = () => focusLast(way.flatMap(standing).filter((place) => !screen || screen.contains(place)));
      if (lastKey !== null) goBack();
    });
  });
  return () => leave.abort();
}

function placeOf(element: HTMLElement): Place {
  const row = element.closest(ROW);
  return { element, row, rowsBeside: [row?.previousElementSibling, row?.nextElementSibling] };
}

/** What is there of a place: of a row that was removed, the ones before and after it, or what is pressed in them. */
function standing({ element, row, rowsBeside }: Place): readonly HTMLElement[] {
  if (!row || row.isConnected) return [element];
  return rowsBeside
    .flatMap((beside) => (beside?.matches(ROW) ? [beside.querySelector(PRESSED), beside] : []))
    .filter((found) => found instanceof HTMLElement);
}

function focusLast(places: readonly HTMLElement[]): void {
  for (const place of places.toReversed()) {
    place.focus({ preventScroll: true });
    if (document.activeElement === place) return;
  }
}

const isThere = (element: Element): boolean =>
  element.checkVisibility({ visibilityProperty: true }) && !element.closest(':disabled, [inert]');
