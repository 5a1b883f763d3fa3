import { type ButtonHTMLAttributes, createContext, useContext } from 'react';
import { Icon } from '../controls/icon';

/** Closes the menu round an item, whose button may get the focus back. */
export type Close = (refocus: boolean) => void;
export const CloseMenu = createContext<Close | null>(null);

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
