import type { HTMLAttributes } from 'react';
import { Icon } from '../kit/controls/icon';

/** Something that concerns the whole application, across the window under the title bar. */
export function Banner({
  icon,
  tone,
  className = '',
  children,
  ...rest
}: HTMLAttributes<HTMLDivElement> & { readonly icon: string; readonly tone?: 'warning' | 'danger' | undefined }) {
  const look = ['qx-notice qx-banner', tone && `qx-tone-${tone}`, className].filter(Boolean).join(' ');
  return (
    <div {...rest} role="alert" className={look}>
      <Icon name={icon} />
      {children}
    </div>
  );
}
