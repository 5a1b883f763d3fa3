import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react';
import { useSpell } from '../../window/spelling/spelling';
import { isOpenedByKey } from '../../window/top/keyboard-place';

/**
 * What was opened beside the rest. Who opened it by Enter or the space bar goes on in it, however much lies between. Whoever
 * looks through a list by arrow stays in the list.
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
    const { activeElement: opener } = document;
    if (isOpenedByKey() && opener?.matches('button, [role="button"]')) panel.current?.focus({ preventScroll: true });
  }, [panel]);

  return (
    <aside ref={panel} className="qx-side-panel" aria-label={name} tabIndex={-1}>
      {children}
    </aside>
  );
}
