import { useEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useStore } from 'zustand';
import { useSpell } from '../../shell/spelling/spelling';
import { dismissToast, pauseToast, resumeToast, type ToastKind, toasts } from '../../shell/toasts/toasts';
import { useTopmostDialog } from '../../shell/top/open-dialogs';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';

const ICONS: Readonly<Record<ToastKind, string>> = {
  success: 'circle-check',
  error: 'circle-exclamation',
  warning: 'triangle-exclamation',
  info: 'circle-info',
};

/** Draws the window's toasts over everything, and inside the topmost dialog, where they can still be pressed. */
export function ToastHost() {
  const shown = useStore(toasts);
  const dialog = useTopmostDialog();
  const host = useRef<HTMLDivElement>(null);
  const spell = useSpell();

  // What is shown last lies on top: over a dialog that opened meanwhile, too.
  useEffect(() => {
    const element = host.current;
    if (element?.matches(':popover-open')) element.hidePopover();
    element?.showPopover();
  });

  if (shown.length === 0) return null;
  return createPortal(
    <div ref={host} id="toastContainer" className="qx-toast-container" popover="manual">
      {shown.map(({ id, kind, message, raw }) => (
        <div
          key={id}
          id={id}
          role="alert"
          className={`qx-toast qx-toast-${kind}`}
          onPointerEnter={() => pauseToast(id)}
          onPointerLeave={() => resumeToast(id)}
          onFocus={() => pauseToast(id)}
          onBlur={() => resumeToast(id)}
        >
          <Icon name={ICONS[kind]} />
          <span>{raw ? message : spell(message)}</span>
          <Button
            variant="icon"
            className="qx-toast-close"
            aria-label={spell('Close')}
            onClick={() => dismissToast(id)}
          >
            <Icon name="xmark" />
          </Button>
        </div>
      ))}
    </div>,
    dialog ?? document.body,
  );
}
