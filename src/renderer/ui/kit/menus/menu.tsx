import { type ReactNode, useId, useLayoutEffect, useRef, useState } from 'react';
import { Icon } from '../controls/icon';
import { scrollWithin } from '../scroll-within';
import { MenuList } from './menu-list';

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
  const listId = useId();
  // At the end of a column it would open under the column's edge.
  useLayoutEffect(() => {
    const column = root.current?.closest('.qx-scroll');
    const list = root.current?.querySelector('.qx-menu-list');
    if (isOpen && column && list) scrollWithin(column, list);
  }, [isOpen]);

  return (
    <div ref={root} className={`qx-menu ${className}`.trimEnd()}>
      <button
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
          close={() => setIsOpen(false)}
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
