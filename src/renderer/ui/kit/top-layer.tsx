import type { HTMLAttributes } from 'react';
import { createPortal } from 'react-dom';
import { useTopmostDialog } from '../window/top/open-dialogs';

/** Draws over everything, and inside the topmost dialog: the browser makes all outside it inert. */
export function TopLayer({ className = '', ...rest }: HTMLAttributes<HTMLDivElement>) {
  const dialog = useTopmostDialog();
  return createPortal(
    <div {...rest} ref={raise} popover="manual" className={`qx-top-layer ${className}`.trimEnd()} />,
    dialog ?? document.body,
  );
}

/** A dialog that goes as this comes takes it along: it is drawn again at once, in what is the topmost then. */
function raise(element: HTMLElement | null): void {
  if (element?.isConnected && !element.matches(':popover-open')) element.showPopover();
}
