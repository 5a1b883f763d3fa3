import { type ReactNode, useState } from 'react';
import { Icon } from '../../../../kit/controls/icon';
import { useRevealWhenOpen } from '../../../../kit/reveal';
import { Spell } from '../../../../window/spelling/spelling';

/** One thing that can be changed: how it stands, and its controls once it is opened. */
export function OptionCard({
  icon,
  title,
  subtitle,
  isChanged = false,
  opening,
  children,
}: {
  readonly icon: string;
  readonly title: string;
  readonly subtitle: string;
  readonly isChanged?: boolean;
  /** For a host that has to know whether it is open. */
  readonly opening?: { readonly isOpen: boolean; readonly onChange: (isOpen: boolean) => void };
  readonly children?: ReactNode;
}) {
  const [own, setOwn] = useState(false);
  const { isOpen, onChange } = opening ?? { isOpen: own, onChange: setOwn };
  const card = useRevealWhenOpen(isOpen);
  return (
    <div ref={card}>
      <button type="button" className="qx-fold" aria-expanded={isOpen} onClick={() => onChange(!isOpen)}>
        <Icon name={icon} />
        <span>
          <Spell>{title}</Spell>{' '}
          {isChanged && (
            <small>
              <Spell>Changed</Spell>
            </small>
          )}
          <span className="qx-detail qx-line">{subtitle}</span>
        </span>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} />
      </button>
      {isOpen && <div className="qx-option-body qx-panel-section">{children}</div>}
    </div>
  );
}
