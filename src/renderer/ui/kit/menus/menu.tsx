import {
  type ButtonHTMLAttributes,
  createContext,
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useContext,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useLatest } from '../../shell/tools/use-latest';
import { takeEscape } from '../../shell/top/escape';
import { Icon } from '../controls/icon';

type Close = (refocus: boolean) => void;
const CloseMenu = createContext<Close | null>(null);

/** A button that opens a list, or a panel, under itself. */
export function Menu({
  trigger,
  triggerClassName,
  triggerId,
  triggerLabel,
  triggerTitle,
  className = '',
  listClassName,
  align = 'start',
  isPanel = false,
  children,
}: {
  readonly trigger: ReactNode;
  readonly triggerClassName?: string;
  readonly triggerId?: string;
  readonly triggerLabel: string;
  readonly triggerTitle?: string;
  readonly className?: string;
  readonly listClassName?: string;
  /** The edge of the trigger that the list stands on. */
  readonly align?: 'start' | 'end';
  /** It holds other things than items: nothing in it takes the focus as it opens, and none closes it. */
  readonly isPanel?: boolean;
  readonly children?: ReactNode;
}) {
  const [isOpen, setIsOpen] = useState(false);
  const root = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const listId = useId();
  function close(refocus: boolean) {
    setIsOpen(false);
    if (refocus) button.current?.focus();
  }
  return (
    <div ref={root} className={`qx-menu ${className}`.trimEnd()}>
      <button
        ref={button}
        type="button"
        id={triggerId}
        className={triggerClassName}
        aria-haspopup={isPanel ? 'dialog' : 'menu'}
        aria-expanded={isOpen}
        aria-controls={isOpen ? listId : undefined}
        aria-label={triggerLabel}
        title={triggerTitle ?? triggerLabel}
        onClick={() => setIsOpen(!isOpen)}
      >
        {trigger}
      </button>
      {isOpen && (
        <MenuList
          id={listId}
          label={triggerLabel}
          area={root}
          close={close}
          isPanel={isPanel}
          className={[align === 'end' && 'qx-menu-list-end', listClassName].filter(Boolean).join(' ')}
        >
          {children}
        </MenuList>
      )}
    </div>
  );
}

/** What else can be done here, behind three dots. */
export const OptionsMenu = ({
  label,
  align = 'start',
  children,
}: {
  readonly label: string;
  readonly align?: 'start' | 'end';
  readonly children?: ReactNode;
}) => (
  <Menu align={align} trigger={<Icon name="ellipsis" />} triggerClassName="qx-btn btn-theme-icon" triggerLabel={label}>
    {children}
  </Menu>
);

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
  const [cameFrom] = useState(() => document.activeElement);
  const [place, setPlace] = useState(at);
  const close = useLatest(onClose);

  useLayoutEffect(() => {
    const { width = 0, height = 0 } = area.current?.getBoundingClientRect() ?? {};
    const inside = (wanted: number, room: number) => Math.max(0, Math.min(wanted, room));
    setPlace({ x: inside(at.x, innerWidth - width), y: inside(at.y, innerHeight - height) });
  }, [at]);

  // It would stand over another row.
  useEffect(() => {
    const leave = new AbortController();
    const listen = (event: string, listener: (event: Event) => void) =>
      window.addEventListener(event, listener, { capture: true, signal: leave.signal });
    listen('scroll', ({ target }) => isWithin(area, target) || close.current());
    listen('resize', () => close.current());
    listen('blur', ({ target }) => target === window && close.current());
    return () => leave.abort();
  }, [close]);

  return (
    <div ref={area} className="qx-context-menu" style={{ left: place.x, top: place.y }}>
      <MenuList
        label={label}
        area={area}
        close={(refocus) => {
          if (refocus && cameFrom instanceof HTMLElement) cameFrom.focus();
          onClose();
        }}
      >
        {children}
      </MenuList>
    </div>
  );
}

function MenuList({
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
  /** A press outside it closes the menu. */
  readonly area: RefObject<HTMLElement | null>;
  readonly close: Close;
  readonly isPanel?: boolean;
  readonly className?: string;
  readonly children?: ReactNode;
}) {
  const list = useRef<HTMLUListElement>(null);
  const latestClose = useLatest(close);

  useEffect(() => {
    itemsOf(list.current)[0]?.focus({ focusVisible: false } as FocusOptions);
    const releaseEscape = takeEscape(() => latestClose.current(true));
    const pressed = ({ target }: Event) => isWithin(area, target) || latestClose.current(false);
    document.addEventListener('pointerdown', pressed, true);
    return () => {
      releaseEscape();
      document.removeEventListener('pointerdown', pressed, true);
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

export interface MenuItemProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  readonly danger?: boolean;
  readonly icon?: string;
}

/** The menu has gone before `onClick` runs, which may open a dialog or another screen. */
export function MenuItem({ danger = false, icon, className, onClick, children, ...rest }: MenuItemProps) {
  const close = useContext(CloseMenu);
  const look = ['qx-menu-item', danger && 'qx-menu-item-danger qx-text-danger', className].filter(Boolean).join(' ');
  return (
    <li role="none">
      <button
        type="button"
        role="menuitem"
        {...rest}
        className={look}
        onClick={(event) => {
          close?.(false);
          onClick?.(event);
        }}
      >
        {icon && <Icon name={icon} className="qx-menu-item-icon" />}
        {children}
      </button>
    </li>
  );
}

export function MenuDivider() {
  return (
    <li role="none">
      <hr className="qx-menu-divider" />
    </li>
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

const isWithin = (area: RefObject<HTMLElement | null>, target: EventTarget | null): boolean =>
  target instanceof Node && area.current?.contains(target) === true;
