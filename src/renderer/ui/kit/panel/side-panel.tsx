import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react';
import { useSpell } from '../../window/spelling/spelling';
import { isOpenedByKey } from '../../window/top/keyboard-place';
import { parts } from '../../window/top/parts';

/**
 * What was opened beside the rest. Who opened it by Enter or the space bar goes on in it, however much lies between, and so
 * does who opened it from another panel, in whose place it comes. Whoever looks through a list by arrow stays in the list.
 */
export function SidePanel({
  label,
  ref,
  children,
}: {
  readonly label: string;
  readonly ref?: RefObject<HTMLElement | null>;
  readonly children?: ReactNode;
}) {
  const own = useRef<HTMLElement>(null);
  const panel = ref ?? own;
  const name = useSpell()(label);
  useLayoutEffect(() => {
    const isPressed = document.activeElement?.matches('button, [role="button"], body');
    if (isPressed && isOpenedByKey()) panel.current?.focus({ preventScroll: true });
  }, [panel]);

  return (
    <aside ref={panel} className="qx-side-panel" data-part="panel" aria-label={name} tabIndex={-1}>
      {children}
    </aside>
  );
}

/** For who has looked through a list by arrow, and presses the row whose panel is open. */
export const enterSidePanel = (row: Element) =>
  row
    .closest(`:has(${parts('panel')})`)
    ?.querySelector<HTMLElement>(parts('panel'))
    ?.focus();
