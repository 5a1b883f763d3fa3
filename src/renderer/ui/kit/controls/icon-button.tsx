import { useSpell } from '../../window/spelling/spelling';
import { Button, type ButtonProps } from './button';
import { Icon } from './icon';

export interface IconButtonProps extends Omit<ButtonProps, 'variant' | 'children'> {
  readonly icon: string;
  /** Its tooltip, and its name for screen readers. */
  readonly label: string;
}

/** A button that is only a glyph. */
export function IconButton({ icon, label, ...rest }: IconButtonProps) {
  const word = useSpell()(label);
  return (
    <Button variant="icon" title={word} aria-label={word} {...rest}>
      <Icon name={icon} />
    </Button>
  );
}
