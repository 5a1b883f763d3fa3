import { useStore } from 'zustand';
import { useSpell } from '../../window/spelling/spelling';
import { dismissToast, pauseToast, resumeToast, type ToastKind, toasts } from '../../window/toasts/toasts';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';
import { TopLayer } from '../top-layer';

const ICONS: Readonly<Record<ToastKind, string>> = {
  success: 'circle-check',
  error: 'circle-exclamation',
  warning: 'triangle-exclamation',
  info: 'circle-info',
};

/**
 * Draws the window's toasts, which can be pressed over an open dialog, too. Those that stand until they are closed would
 * cover what a service is run with: there, `onlyPassing` leaves them for later.
 */
export function ToastHost({ onlyPassing = false }: { readonly onlyPassing?: boolean }) {
  const shown = useStore(toasts).filter(({ duration }) => !onlyPassing || duration > 0);
  const spell = useSpell();
  if (shown.length === 0) return null;
  return (
    <TopLayer id="toastContainer" className="qx-toast-container">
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
    </TopLayer>
  );
}
