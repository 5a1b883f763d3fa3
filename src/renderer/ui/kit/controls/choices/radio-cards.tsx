/*
 * Draws choices as cards with a glyph, a title and perhaps a sentence, in a list that only groups
 * them. A card is either a button, which tells its state by `aria-pressed`, or a radio input
 * behind a label. Both wear the same classes and share one face, and neither remembers the choice:
 * the caller passes `active` or `checked` anew after a press.
 */
import type { ReactNode } from 'react';
import { Spell } from '../../../window/spelling/spelling';
import { Icon } from '../icon';
import { LabelledRadio, type RadioChoice } from './labelled-radio';

interface CardWords {
  readonly icon: string;
  /** Put into the account's spelling, unless it is more than a text. */
  readonly title: ReactNode;
  readonly description?: ReactNode;
  readonly disabled?: boolean | undefined;
  readonly className?: string | undefined;
}

/** One of a few, each with a sentence. Its cards belong inside it. */
export function RadioCardList({
  ariaLabel,
  role = 'group',
  className = '',
  id,
  children,
}: {
  readonly ariaLabel?: string | undefined;
  readonly role?: 'group' | 'radiogroup';
  readonly className?: string;
  readonly id?: string;
  readonly children?: ReactNode;
}) {
  return (
    <div id={id} className={`qx-rows qx-choices ${className}`.trimEnd()} role={role} aria-label={ariaLabel}>
      {children}
    </div>
  );
}

export function RadioCard({
  active = false,
  onClick,
  dataAttrs,
  disabled,
  className = '',
  ...words
}: CardWords & {
  readonly active?: boolean;
  readonly onClick: () => void;
  readonly dataAttrs?: Readonly<Record<`data-${string}`, string>>;
}) {
  return (
    <button
      type="button"
      className={`qx-choice ${active ? 'active' : ''} ${className}`.replace(/ +/g, ' ').trimEnd()}
      aria-pressed={active}
      disabled={disabled}
      onClick={onClick}
      {...dataAttrs}
    >
      <CardFace {...words} />
    </button>
  );
}

/** A card that is a form's value: the arrow keys move between those of one `name`. */
export function RadioCardRadio({
  name,
  value,
  checked,
  onSelect,
  disabled,
  id,
  className = '',
  ...words
}: CardWords & RadioChoice) {
  // An unchecked card without a class of its own gives `qx-choice` and two spaces; they shrink to
  // one, which is then trimmed off.
  const look = `qx-choice ${checked ? 'active' : ''} ${className}`.replace(/ +/g, ' ').trimEnd();
  return (
    <LabelledRadio {...{ name, value, checked, onSelect, disabled, id }} className={look}>
      <CardFace {...words} />
    </LabelledRadio>
  );
}

/**
 * The face isn't told whether its card is chosen. The check glyph is in each card, and only the
 * `active` class round it tells them apart.
 */
function CardFace({ icon, title, description }: Pick<CardWords, 'icon' | 'title' | 'description'>) {
  return (
    <>
      <Icon name={icon} />
      <span className="qx-row-words">
        <div>{spelled(title)}</div>
        {description && <div>{spelled(description)}</div>}
      </span>
      <Icon name="check" />
    </>
  );
}

/**
 * Only a plain string can be respelled; an element is passed through as it is, and has to see to
 * its own words.
 */
const spelled = (words: ReactNode): ReactNode => (typeof words === 'string' ? <Spell>{words}</Spell> : words);
