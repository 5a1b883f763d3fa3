/*
 * Draws rows of short choices, as buttons that act at once or as radio inputs behind labels.
 * `PillChoice` joins the parts for a setting: it turns a list of options into a radiogroup, gives
 * each input its value as text, and hands the option's own value back when it is selected. None of
 * the pills keeps the choice, so the chosen one changes only when the caller passes new props. The
 * exported lists hold options in the shape `PillChoice` takes.
 */
import type { ReactNode } from 'react';
import { Spell, useSpell } from '../../../window/spelling/spelling';
import { Icon } from '../icon';
import { LabelledRadio, type RadioChoice } from './labelled-radio';

type DataAttributes = Readonly<Record<`data-${string}`, string | undefined>>;

/** One of a few, each a word or two. Its pills belong inside it. */
export function TabPills({
  fill = false,
  wrap = false,
  ariaLabel,
  className,
  id,
  role = 'group',
  children,
}: {
  /** The pills share the whole width. */
  readonly fill?: boolean;
  readonly wrap?: boolean;
  readonly ariaLabel?: string | undefined;
  readonly className?: string;
  readonly id?: string;
  readonly role?: 'group' | 'radiogroup' | 'tablist';
  readonly children?: ReactNode;
}) {
  // Switches that are off and a missing class drop out before the join, so `fill` alone gives
  // `qx-pills qx-pills-fill`.
  const look = ['qx-pills', fill && 'qx-pills-fill', wrap && 'qx-pills-wrap', className].filter(Boolean).join(' ');
  return (
    <div id={id} className={look} role={role} aria-label={ariaLabel}>
      {children}
    </div>
  );
}

/** A pill that acts at once; the caller says which one is chosen. */
export function TabPill({
  active = false,
  onClick,
  disabled,
  className = '',
  role,
  ariaLabel,
  ariaPressed,
  ariaChecked,
  dataAttrs,
  children,
}: {
  /**
   * Sets the class only. Screen readers learn of the choice from `ariaPressed` or `ariaChecked`,
   * which the caller must pass beside it and keep in step.
   */
  readonly active?: boolean;
  readonly onClick?: () => void;
  readonly disabled?: boolean;
  readonly className?: string;
  readonly role?: 'radio' | 'tab';
  readonly ariaLabel?: string;
  readonly ariaPressed?: boolean;
  readonly ariaChecked?: boolean;
  readonly dataAttrs?: DataAttributes;
  readonly children?: ReactNode;
}) {
  return (
    <button
      type="button"
      className={`qx-pill ${active ? 'active' : ''} ${className}`.replace(/ +/g, ' ').trimEnd()}
      role={role}
      aria-label={ariaLabel}
      aria-pressed={ariaPressed}
      aria-checked={ariaChecked}
      disabled={disabled}
      onClick={onClick}
      {...dataAttrs}
    >
      {children}
    </button>
  );
}

/** A pill that is a form's value: the arrow keys move between those of one `name`. */
export const TabPillRadio = (choice: RadioChoice & { readonly children?: ReactNode }) => (
  <LabelledRadio {...choice} className="qx-pill" />
);

export interface PillOption<Value extends string | number> {
  readonly value: Value;
  readonly label: string;
  /** A glyph in the label's place; the label is then its tooltip. */
  readonly icon?: string | ReactNode;
}

/**
 * `as const` keeps the values as the literals 4 and 2, while `satisfies` checks the shape without
 * widening them to `number`; a caller's `onSelect` can so be typed as 4 or 2.
 */
export const LINES_PER_PAGE_OPTIONS = [
  { value: 4, label: '4' },
  { value: 2, label: '2' },
] as const satisfies readonly PillOption<number>[];

export const CHORD_MODE_OPTIONS = [
  { value: 'off', label: 'Off' },
  { value: 'inline', label: 'Above words' },
  { value: 'corner', label: 'Corner' },
] as const satisfies readonly PillOption<string>[];

export const SONG_DOWNLOADS_OPTIONS = [
  { value: 'light', label: 'Simple' },
  { value: 'full', label: 'Full multitrack' },
] as const satisfies readonly PillOption<string>[];

export const MUSICIANS_VIEW_OPTIONS = [
  { value: 'pages', label: 'Pages' },
  { value: 'pageTurn', label: 'Page turn' },
  { value: 'scrolling', label: 'Scroll' },
] as const satisfies readonly PillOption<string>[];

/** Pills for a setting with a name. */
export function PillChoice<Value extends string | number>({
  name,
  label,
  options,
  value,
  disabled = false,
  onSelect,
}: {
  /**
   * The browser ties radio inputs of one `name` together, within a form or outside any, so two
   * settings on one screen need different names.
   */
  readonly name: string;
  readonly label: string;
  readonly options: readonly PillOption<Value>[];
  /**
   * Null, or a value that no option has, leaves all pills unchecked. It is compared strictly: the
   * number 4 matches the first of `LINES_PER_PAGE_OPTIONS`, the text `4` doesn't.
   */
  readonly value: Value | null;
  readonly disabled?: boolean;
  /**
   * Gets the value from the option, not from the input: choosing 2 lines gives the number 2,
   * though the input holds the text `2`.
   */
  readonly onSelect: (value: Value) => void;
}) {
  const spell = useSpell();
  return (
    <TabPills role="radiogroup" ariaLabel={spell(label)}>
      {options.map((option) => (
        <TabPillRadio
          key={option.value}
          name={name}
          value={String(option.value)}
          checked={option.value === value}
          disabled={disabled}
          onSelect={() => onSelect(option.value)}
        >
          {option.icon ? (
            <span title={spell(option.label)}>
              {typeof option.icon === 'string' ? <Icon name={option.icon} /> : option.icon}
              <span className="visually-hidden">{spell(option.label)}</span>
            </span>
          ) : (
            <Spell>{option.label}</Spell>
          )}
        </TabPillRadio>
      ))}
    </TabPills>
  );
}
