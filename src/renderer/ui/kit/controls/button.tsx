import { type ButtonHTMLAttributes, Children, Fragment, isValidElement, type ReactNode, type Ref } from 'react';
import { Icon } from './icon';

/** Solid is the one main action of a screen; each other variant says how much it asks for. */
export type ButtonVariant =
  'primary' | 'success' | 'warning' | 'ghost' | 'tinted' | 'text' | 'inline' | 'destructive' | 'icon';

export interface ButtonLook {
  readonly variant: ButtonVariant;
  readonly size?: 'sm' | 'lg' | undefined;
  readonly pill?: boolean | undefined;
  readonly className?: string | undefined;
}

export interface ButtonProps extends ButtonLook, ButtonHTMLAttributes<HTMLButtonElement> {
  readonly className?: string | undefined;
  /** Its work goes on: a spinner takes the label's place, and it can't be pressed. */
  readonly busy?: boolean;
  readonly ref?: Ref<HTMLButtonElement>;
}

export function Button({ variant, size, pill, className, busy = false, children, ...rest }: ButtonProps) {
  const look = buttonClassName({ variant, size, pill, className }, iconSideOf(children));
  return (
    <button type="button" {...rest} {...(busy && { 'aria-busy': true, onClick: undefined })} className={look}>
      {children}
    </button>
  );
}

type IconSide = 'first' | 'last' | 'both' | null;

function buttonClassName({ variant, size, pill, className }: ButtonLook, side: IconSide): string {
  return [
    'qx-btn',
    `btn-theme-${variant}`,
    (side === 'first' || side === 'both') && 'qx-btn-icon-first',
    (side === 'last' || side === 'both') && 'qx-btn-icon-last',
    pill && 'btn-pill',
    size && `btn-${size}`,
    className,
  ]
    .filter(Boolean)
    .join(' ');
}

/** Where a button's glyph stands beside its label; null when it has only one of the two. */
function iconSideOf(children: ReactNode): IconSide {
  const kinds = kindsOf(children);
  const firstLabel = kinds.indexOf('label');
  if (firstLabel < 0) return null;
  const first = kinds.indexOf('icon');
  const isFirst = first >= 0 && first < firstLabel;
  const isLast = kinds.lastIndexOf('icon') > kinds.lastIndexOf('label');
  if (isFirst && isLast) return 'both';
  return isFirst ? 'first' : isLast ? 'last' : null;
}

function kindsOf(children: ReactNode): ('icon' | 'label')[] {
  return Children.toArray(children).flatMap((child) => {
    if (typeof child === 'string' && child.trim() === '') return [];
    if (!isValidElement<{ children?: ReactNode }>(child)) return ['label'];
    if (child.type === Fragment) return kindsOf(child.props.children);
    return [child.type === Icon || child.type === 'i' ? 'icon' : 'label'];
  });
}
