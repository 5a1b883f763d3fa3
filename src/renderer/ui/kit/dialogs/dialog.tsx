import {
  createContext,
  type HTMLAttributes,
  type PointerEvent,
  type ReactNode,
  type Ref,
  type RefObject,
  useContext,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { askToLose, keepWindow } from '../../window/leaving/leaving';
import { useSpell } from '../../window/spelling/spelling';
import { useLatest } from '../../window/tools/use-latest';
import { takeEscape } from '../../window/top/escape';
import { enterDialog } from '../../window/top/open-dialogs';
import type { WindowPart } from '../../window/top/parts';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';

export interface DialogProps {
  readonly open: boolean;
  /** Asked to close: the caller answers by `open`, or keeps the dialog. A wall is never asked. */
  readonly onClose?: () => void;
  /** Escape and a press beside the dialog ask to close it. */
  readonly dismissible?: boolean;
  /** It holds nothing that would be lost: whoever goes to another screen by the menu's keys closes it. */
  readonly harmless?: boolean;
  readonly showClose?: boolean;
  readonly className?: string;
  readonly part?: WindowPart;
  /** The element that names the dialog, where it isn't its `DialogTitle`. */
  readonly labelledBy?: string;
  /** Hidden for a while, its content kept. */
  readonly aside?: boolean;
  readonly children?: ReactNode;
}

/** A little more than the way out takes; for who has motion switched off, too. */
const WAY_OUT_MS = 350;

const TitleId = createContext<string | undefined>(undefined);
/** Whether a form in the dialog holds words that aren't stored. */
const Words = createContext<RefObject<boolean> | null>(null);

/** Every modal of the window, on the browser's own dialog element. It exists only while it is open, or on its way out. */
export function Dialog({
  open,
  onClose,
  dismissible = true,
  harmless = false,
  showClose = dismissible,
  className = 'qx-dialog',
  part,
  labelledBy,
  aside = false,
  children,
}: DialogProps) {
  const titleId = useId();
  const element = useRef<HTMLDialogElement>(null);
  const [present, setPresent] = useState(open);
  if (open && !present) setPresent(true);
  const leaves = present && !open;
  const shown = open && !aside;
  const ask = useLatest(onClose);

  useLayoutEffect(() => {
    const dialog = element.current;
    if (!dialog || !shown) return;
    dialog.showModal();
    const leaveRecord = enterDialog(dialog, harmless ? () => ask.current?.() : undefined);
    return () => {
      leaveRecord();
      // Gives the focus back to where it came from.
      dialog.close();
      queueMicrotask(() => dialog.isConnected || leaveGhost(dialog));
    };
  }, [shown, harmless, ask]);

  useEffect(() => (shown ? takeEscape(() => dismissible && ask.current?.()) : undefined), [shown, dismissible, ask]);

  useEffect(() => {
    if (!leaves) return;
    const timer = setTimeout(setPresent, WAY_OUT_MS, false);
    return () => clearTimeout(timer);
  }, [leaves]);

  const hasWords = useRef(false);
  const beside = usePressBeside(() => dismissible && !hasWords.current && onClose?.());
  const spell = useSpell();
  if (!present) return null;
  return (
    <dialog
      ref={element}
      className={className}
      data-part={part}
      aria-labelledby={labelledBy ?? titleId}
      // The browser would close it at the second Escape, whatever the first one was answered.
      {...{ closedby: 'none' }}
      {...(leaves && { 'data-closing': '', inert: true, 'aria-hidden': true })}
      {...beside}
    >
      <TitleId value={titleId}>
        <Words value={hasWords}>{children}</Words>
      </TitleId>
      {showClose && (
        <Button variant="icon" className="qx-close" aria-label={spell('Close')} onClick={onClose}>
          <Icon name="xmark" />
        </Button>
      )}
    </dialog>
  );
}

export function DialogTitle({
  id,
  className = '',
  ...rest
}: HTMLAttributes<HTMLHeadingElement> & { readonly ref?: Ref<HTMLHeadingElement> }) {
  const titleId = useContext(TitleId);
  return <h2 id={id ?? titleId} className={`qx-dialog-title ${className}`.trimEnd()} {...rest} />;
}

/** For a form in a dialog: what is written there is lost neither by a press beside it nor, unasked, with the window. */
export function useUnsavedWords(areUnsaved: boolean): void {
  const words = useContext(Words);
  useEffect(() => {
    if (!areUnsaved) return;
    if (words) words.current = true;
    const leave = keepWindow({ holds: () => true, settle: askToLose });
    return () => {
      if (words) words.current = false;
      leave();
    };
  }, [words, areUnsaved]);
}

/** Both the press and its release lie beside the dialog: a slider dragged too far doesn't close it. */
function usePressBeside(dismiss: () => void) {
  const pressedBeside = useRef(false);
  return {
    onPointerDown(event: PointerEvent<HTMLDialogElement>) {
      pressedBeside.current = isBeside(event);
    },
    onClick(event: React.MouseEvent<HTMLDialogElement>) {
      const began = pressedBeside.current;
      pressedBeside.current = false;
      if (began && isBeside(event)) dismiss();
    },
  };
}

/** What lies outside the dialog's box is its backdrop, which reports the dialog itself as its target. */
function isBeside({ target, currentTarget, clientX, clientY }: React.MouseEvent<HTMLDialogElement>): boolean {
  if (target !== currentTarget) return false;
  const { left, right, top, bottom } = currentTarget.getBoundingClientRect();
  return clientX < left || clientX > right || clientY < top || clientY > bottom;
}

/** A dialog that its caller stops drawing leaves like any other: as a picture of itself. */
function leaveGhost(dialog: HTMLDialogElement): void {
  const ghost = dialog.cloneNode(true);
  if (!(ghost instanceof HTMLElement)) return;
  ghost.removeAttribute('id');
  ghost.dataset.closing = '';
  ghost.inert = true;
  ghost.ariaHidden = 'true';
  document.body.append(ghost);
  setTimeout(() => ghost.remove(), WAY_OUT_MS);
}
