import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { useSpell } from '../../window/spelling/spelling';

/**
 * What was opened beside the rest. Who opened it by Enter or the space bar goes on in it, however much lies between, and is
 * back where they were when it closes. Whoever looks through a list by arrow stays in the list.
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
    const element = panel.current;
    const { activeElement: opener } = document;
    const isPressed = opener instanceof HTMLElement && opener.matches('button, [role="button"]');
    if (!element || !isPressed || !isByKey || element.contains(opener)) return;
    element.focus({ preventScroll: true });
    return () => {
      const { activeElement } = document;
      if (activeElement === document.body || element.contains(activeElement)) opener.focus({ preventScroll: true });
    };
  }, [panel]);

  useEffect(() => {
    const element = panel.current;
    if (!element) return;
    let held: EventTarget | null = null;
    const hold = ({ target }: FocusEvent) => {
      held = target;
    };
    // A pressed button may go with its page, or give way to a progress bar: the keyboard goes on here.
    const keeper = new MutationObserver(() => {
      if (!isByKey || !(held instanceof Node) || held.isConnected || document.activeElement !== document.body) return;
      element.focus({ preventScroll: true });
    });
    element.addEventListener('focusin', hold);
    keeper.observe(element, { childList: true, subtree: true });
    return () => {
      element.removeEventListener('focusin', hold);
      keeper.disconnect();
    };
  }, [panel]);

  return (
    <aside ref={panel} className="qx-side-panel" aria-label={name} tabIndex={-1}>
      {children}
    </aside>
  );
}

let isByKey = false;
const note = (event: Event) => {
  isByKey = event instanceof KeyboardEvent && (event.key === 'Enter' || event.key === ' ');
};
for (const kind of ['keydown', 'pointerdown']) document.addEventListener(kind, note, { capture: true });
