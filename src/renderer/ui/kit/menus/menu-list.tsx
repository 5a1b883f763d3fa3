import { type KeyboardEvent, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import { useLatest } from '../../window/tools/use-latest';
import { takeEscape } from '../../window/top/escape';
import { CloseMenu } from './menu-item';

/** An open menu: it takes the focus, and closes by Escape, by a press outside it, or where the keyboard leaves it. */
export function MenuList({
  id,
  label,
  area,
  close,
  isPanel = false,
  className = '',
  children,
}: {
  readonly id?: string;
  readonly label: string;
  /** What happens outside it closes the menu. */
  readonly area: RefObject<HTMLElement | null>;
  readonly close: () => void;
  readonly isPanel?: boolean;
  readonly className?: string;
  readonly children?: ReactNode;
}) {
  const list = useRef<HTMLUListElement>(null);
  const latestClose = useLatest(close);

  useEffect(() => {
    itemsOf(list.current)[0]?.focus();
    const releaseEscape = takeEscape(() => latestClose.current());
    const leave = new AbortController();
    const beside = ({ target }: Event) => isWithin(area, target) || latestClose.current();
    // Else it would lie over what has the focus then.
    for (const event of ['pointerdown', 'focusin']) {
      document.addEventListener(event, beside, { capture: true, signal: leave.signal });
    }
    return () => {
      releaseEscape();
      leave.abort();
    };
  }, [area, latestClose]);

  const look = `qx-menu-list ${className}`.trimEnd();
  if (isPanel) {
    return (
      <div id={id} role="dialog" aria-label={label} className={look}>
        {children}
      </div>
    );
  }
  return (
    <ul ref={list} id={id} role="menu" aria-label={label} className={look} onKeyDown={moveFocus}>
      <CloseMenu value={close}>{children}</CloseMenu>
    </ul>
  );
}

/** Arrow keys go round the items that can be chosen. */
function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const items = itemsOf(event.currentTarget);
  const at = items.findIndex((item) => item.matches(':focus'));
  const next = { Home: 0, End: -1, ArrowDown: (at + 1) % items.length, ArrowUp: Math.max(at, 0) - 1 }[event.key];
  if (next === undefined || items.length === 0) return;
  event.preventDefault();
  items.at(next)?.focus();
}

const itemsOf = (list: HTMLElement | null): readonly HTMLElement[] => [
  ...(list?.querySelectorAll<HTMLElement>('.qx-menu-item:not(:disabled)') ?? []),
];

export const isWithin = (area: RefObject<HTMLElement | null>, target: EventTarget | null): boolean =>
  target instanceof Node && area.current?.contains(target) === true;
