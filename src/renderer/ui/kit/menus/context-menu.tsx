/*
 * Opens a menu at a point and keeps it inside the window. The caller holds the point: null means
 * closed, and onClose asks the caller to set it back to null. MenuList handles focus, Escape and
 * presses outside; this code adds the placing, and closing when the window changes under the menu.
 */
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useLatest } from '../../window/tools/use-latest';
import { isWithin, MenuList } from './menu-list';

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** The list that a right-click opens where it was pressed. */
export function ContextMenu({
  at,
  label,
  onClose,
  children,
}: {
  readonly at: Point | null;
  readonly label: string;
  readonly onClose: () => void;
  readonly children?: ReactNode;
}) {
  return at && <OpenContextMenu {...{ at, label, onClose, children }} />;
}

function OpenContextMenu({
  at,
  label,
  onClose,
  children,
}: {
  readonly at: Point;
  readonly label: string;
  readonly onClose: () => void;
  readonly children?: ReactNode;
}) {
  const area = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState(at);
  const close = useLatest(onClose);

  // Runs before the browser paints, so the menu isn't seen to jump. In a window 1000 wide, a menu
  // 200 wide asked for at 950 lands at min(950, 800) = 800. One larger than the window lands at 0,
  // which keeps its start in sight.
  useLayoutEffect(() => {
    const { width = 0, height = 0 } = area.current?.getBoundingClientRect() ?? {};
    const inside = (wanted: number, room: number) => Math.max(0, Math.min(wanted, room));
    setPlace({ x: inside(at.x, innerWidth - width), y: inside(at.y, innerHeight - height) });
  }, [at]);

  // It would stand over another row.
  useEffect(() => {
    const leave = new AbortController();
    // Scroll and blur don't bubble, so only capture lets the window hear them from elements
    // inside. Hence the checks of the target: scrolling within the menu, or focus moving between
    // items, must not close it.
    const listen = (event: string, listener: (event: Event) => void) =>
      window.addEventListener(event, listener, { capture: true, signal: leave.signal });
    listen('scroll', ({ target }) => isWithin(area, target) || close.current());
    listen('resize', () => close.current());
    listen('blur', ({ target }) => target === window && close.current());
    return () => leave.abort();
  }, [close]);

  return (
    <div ref={area} className="qx-context-menu" style={{ left: place.x, top: place.y }}>
      <MenuList label={label} area={area} close={onClose}>
        {children}
      </MenuList>
    </div>
  );
}
