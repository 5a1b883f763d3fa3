import { Button, type ButtonLook } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell } from '../../../../window/spelling/spelling';
import { useSettings } from '../../state/settings';

/** Opens an address outside the application; a brand may have none. */
export function LinkButton({
  icon,
  link,
  isName = false,
  children,
  ...look
}: ButtonLook & {
  readonly icon: string;
  readonly link: string;
  /** The words are an address or a name, and stay as they are. */
  readonly isName?: boolean;
  readonly children: string;
}) {
  const { support } = useSettings();
  return (
    <Button {...look} disabled={!link} onClick={() => void support.openLink(link)}>
      <Icon name={icon} />
      <span>{isName ? children : <Spell>{children}</Spell>}</span>
    </Button>
  );
}
