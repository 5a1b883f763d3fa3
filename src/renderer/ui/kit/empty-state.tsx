import type { ReactNode } from 'react';
import { Spell } from '../window/spelling/spelling';
import { Icon } from './controls/icon';

/** Stands where nothing is: why, and what to do about it. */
export function EmptyState({
  icon,
  title,
  text,
  struck = false,
  children,
}: {
  readonly icon: string;
  readonly title: string;
  readonly text: string;
  /** There is none of what the glyph shows. */
  readonly struck?: boolean;
  /** The way out. */
  readonly children?: ReactNode;
}) {
  return (
    <div className="qx-empty">
      <Icon name={icon} className={struck ? 'qx-struck' : ''} />
      <h2 className="qx-title">
        <Spell>{title}</Spell>
      </h2>
      <p>
        <Spell>{text}</Spell>
      </p>
      {children && <div className="qx-actions">{children}</div>}
    </div>
  );
}
