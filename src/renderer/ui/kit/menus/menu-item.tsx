/*
 * Draws the entries of a menu, and holds the context through which an entry closes the menu round
 * it.
 */
import { type ButtonHTMLAttributes, createContext, useContext } from 'react';
import { Icon } from '../controls/icon';

/** Closes the menu round an item. */
export const CloseMenu = createContext<(() => void) | null>(null);

export interface MenuItemProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  readonly danger?: boolean;
  readonly icon?: string;
}

/** The menu has gone before `onClick` runs, which may open a dialog or another screen. */
export function MenuItem({ danger = false, icon, className, onClick, children, ...rest }: MenuItemProps) {
  // Null where no CloseMenu stands round the item, as in a MenuList that is a panel; a press then
  // only runs onClick.
  const close = useContext(CloseMenu);
  const look = ['qx-menu-item', danger && 'qx-menu-item-danger qx-text-danger', className].filter(Boolean).join(' ');
  // The rest is spread before className and onClick, so a caller may replace the type or role but
  // can't lose the look or the closing.
  return (
    <li role="none">
      <button
        type="button"
        role="menuitem"
        {...rest}
        className={look}
        onClick={(event) => {
          close?.();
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
