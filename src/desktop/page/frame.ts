import type { Transport } from './transport';

const EDGE = 5;
const DRAG_STARTS_AT = 4;

/**
 * Gives a window without a frame what frames do: parts styled `app-region: drag` move it, a double click there
 * maximises it, and its edges resize it.
 */
export function actAsFrame(transport: Transport, smallest: { minWidth: number; minHeight: number }): void {
  const root = () => document.documentElement;

  addEventListener(
    'pointerdown',
    (pressed) => {
      if (pressed.button !== 0) return;
      const edges = edgesAt(pressed);
      if (edges) follow(pressed, resizer(pressed, edges, smallest));
      else if (isHandle(pressed)) follow(pressed, mover(pressed, transport));
    },
    true,
  );
  addEventListener('dblclick', (event) => {
    if (isHandle(event)) transport.send('desktop:toggle-maximized');
  });
  addEventListener('pointermove', (event) => {
    if (event.buttons !== 0) return;
    const edges = edgesAt(event);
    const cursor = edges ? cursorOf(edges) : '';
    if (root().style.cursor !== cursor) root().style.cursor = cursor;
  });

  function follow(pressed: PointerEvent, move: (event: PointerEvent) => void): void {
    const following = new AbortController();
    const { signal } = following;
    root().setPointerCapture(pressed.pointerId);
    addEventListener('pointermove', move, { signal, capture: true });
    for (const end of ['pointerup', 'pointercancel'] as const) {
      addEventListener(end, () => following.abort(), { signal, capture: true });
    }
  }
}

/** Moves the window so that the pressed point stays under the pointer, in a maximised one once it has shrunk. */
function mover(pressed: PointerEvent, transport: Transport): (event: PointerEvent) => void {
  const across = pressed.clientX / innerWidth;
  const below = pressed.screenY - screenY;
  let moving = false;
  return (event) => {
    const distance = Math.hypot(event.screenX - pressed.screenX, event.screenY - pressed.screenY);
    if (!moving && distance < DRAG_STARTS_AT) return;
    if (!moving) transport.send('desktop:unmaximize');
    moving = true;
    moveTo(event.screenX - across * outerWidth, event.screenY - below);
  };
}

interface Edges {
  readonly left: boolean;
  readonly right: boolean;
  readonly top: boolean;
  readonly bottom: boolean;
}

function edgesAt({ clientX, clientY }: PointerEvent): Edges | null {
  const fillsScreen = outerWidth >= screen.availWidth && outerHeight >= screen.availHeight;
  const edges = {
    left: clientX < EDGE,
    right: clientX >= innerWidth - EDGE,
    top: clientY < EDGE,
    bottom: clientY >= innerHeight - EDGE,
  };
  return !fillsScreen && Object.values(edges).includes(true) ? edges : null;
}

function cursorOf({ left, right, top, bottom }: Edges): string {
  if ((left && top) || (right && bottom)) return 'nwse-resize';
  if ((right && top) || (left && bottom)) return 'nesw-resize';
  return left || right ? 'ew-resize' : 'ns-resize';
}

function resizer(
  pressed: PointerEvent,
  { left, right, top, bottom }: Edges,
  { minWidth, minHeight }: { minWidth: number; minHeight: number },
): (event: PointerEvent) => void {
  pressed.preventDefault();
  pressed.stopImmediatePropagation();
  const start = { x: screenX, y: screenY, width: outerWidth, height: outerHeight };
  return (event) => {
    const byX = event.screenX - pressed.screenX;
    const byY = event.screenY - pressed.screenY;
    const width = Math.max(minWidth, start.width + (right ? byX : left ? -byX : 0));
    const height = Math.max(minHeight, start.height + (bottom ? byY : top ? -byY : 0));
    if (left || top) {
      moveTo(left ? start.x + start.width - width : start.x, top ? start.y + start.height - height : start.y);
    }
    resizeTo(width, height);
  };
}

/** Whether the pointer is on a part that moves the window, and not on a control within it. */
function isHandle({ clientX, clientY }: MouseEvent): boolean {
  // Not the event's target: that is the whole document while the pointer is followed.
  for (let part = document.elementFromPoint(clientX, clientY); part; part = part.parentElement) {
    const region = getComputedStyle(part).getPropertyValue('app-region');
    if (region === 'drag') return true;
    if (region === 'no-drag') return false;
  }
  return false;
}
