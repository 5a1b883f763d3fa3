/*
 * Holds the building blocks of the side panels: titled sections, a head with its way out, switch
 * rows, and the buttons that run across a panel or lead back to earlier settings. They keep no
 * state; values and handlers come in as props. Plain string labels are spelled here, while content
 * passed as nodes is drawn as it comes, so its caller spells it.
 */
import type { ReactNode, Ref } from 'react';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { Button, type ButtonProps } from '../controls/button';
import { Icon } from '../controls/icon';

/** What a panel says about one thing, under its name. */
export function PanelSection({
  title,
  titleFor,
  className = '',
  id,
  dataAttrs,
  children,
}: {
  /**
   * Without a title, or with an empty one, the section has its children alone and titleFor does
   * nothing.
   */
  readonly title?: string | undefined;
  /** The control that the title names. */
  readonly titleFor?: string;
  readonly className?: string;
  readonly id?: string;
  /**
   * Spread last on the section. The type admits only data- names, so id and className can't be
   * overwritten by it.
   */
  readonly dataAttrs?: Readonly<Record<`data-${string}`, string>>;
  readonly children?: ReactNode;
}) {
  return (
    <section id={id} className={`qx-panel-section ${className}`.trimEnd()} {...dataAttrs}>
      {title && (
        <PanelSectionTitle htmlFor={titleFor}>
          <Spell>{title}</Spell>
        </PanelSectionTitle>
      )}
      {children}
    </section>
  );
}

/**
 * Becomes a label where there is a control to name, and a heading where there is none.
 */
export function PanelSectionTitle({
  id,
  htmlFor,
  className = '',
  ref,
  children,
}: {
  readonly id?: string;
  readonly htmlFor?: string | undefined;
  readonly className?: string;
  /**
   * Reaches the heading only: with htmlFor set, the label is drawn without it and the ref stays
   * unset.
   */
  readonly ref?: Ref<HTMLHeadingElement>;
  readonly children?: ReactNode;
}) {
  const look = `qx-caption ${className}`.trimEnd();
  return htmlFor ? (
    <label id={id} className={look} htmlFor={htmlFor}>
      {children}
    </label>
  ) : (
    <h3 ref={ref} id={id} className={look}>
      {children}
    </h3>
  );
}

/** A setting that is on or off: a press anywhere on its row flips it. */
export function SwitchField({
  label,
  help,
  checked,
  onChange,
  disabled = false,
  className = '',
}: {
  readonly label: string;
  readonly help?: string | undefined;
  readonly checked: boolean;
  /**
   * Gets the state the switch is going to, not the one it had. The box follows checked, so it
   * flips only once the parent passes the new value.
   */
  readonly onChange: (checked: boolean) => void;
  readonly disabled?: boolean;
  readonly className?: string;
}) {
  // The help stands outside the label, so a press on it doesn't flip the switch.
  return (
    <>
      <label className={`qx-option ${className}`.trimEnd()}>
        <span>
          <Spell>{label}</Spell>
        </span>
        <input
          type="checkbox"
          role="switch"
          className="qx-switch"
          checked={checked}
          disabled={disabled}
          onChange={(event) => onChange(event.currentTarget.checked)}
        />
      </label>
      {help && <Help>{help}</Help>}
    </>
  );
}

const Help = ({ children }: { readonly children: string }) => (
  <p className="qx-detail">
    <Spell>{children}</Spell>
  </p>
);

/** The top of a side panel: what is open, and the way out of it. */
export function PanelHead({
  icon,
  picture,
  title,
  summary,
  onClose,
}: {
  readonly icon?: string | undefined;
  /** In the glyph's place. */
  readonly picture?: ReactNode;
  /**
   * Drawn as it is, unlike PanelSection's title, so the caller passes words already spelled.
   */
  readonly title: ReactNode;
  readonly summary?: ReactNode;
  /** Absent where another way leads out. */
  readonly onClose?: (() => void) | undefined;
}) {
  // The picture wins unless it is null or undefined. With neither picture nor icon the head begins
  // at the title.
  return (
    <header className="qx-panel-head">
      {picture ?? (icon && <Icon name={icon} />)}
      <div>
        <h2 className="qx-title">{title}</h2>
        {summary && <div className="qx-detail">{summary}</div>}
      </div>
      {onClose && <PanelCloseButton onClose={onClose} />}
    </header>
  );
}

function PanelCloseButton({
  onClose,
  label = 'Close',
  className = '',
}: {
  readonly onClose: () => void;
  readonly label?: string;
  readonly className?: string;
}) {
  // The button shows only a glyph, so the spelled label serves both as its tooltip and as its name
  // for a screen reader.
  const name = useSpell()(label);
  return (
    <Button
      variant="icon"
      className={`qx-close ${className}`.trimEnd()}
      title={name}
      aria-label={name}
      onClick={onClose}
    >
      <Icon name="xmark" />
    </Button>
  );
}

/** A button across the panel. */
export function PanelActionButton({ className = '', ...rest }: ButtonProps) {
  // The class name is taken out of the rest and joined after the panel's own classes, so a caller
  // adds to the look and doesn't replace it. Everything else goes to Button untouched.
  return <Button {...rest} className={`qx-panel-action qx-w-100 ${className}`.trimEnd()} />;
}

export function SettingsActionButton({
  icon,
  className,
  onClick,
  children,
}: {
  readonly icon: string;
  readonly className?: string;
  readonly onClick: () => void;
  readonly children?: ReactNode;
}) {
  // An absent className arrives as undefined, which the default in PanelActionButton turns into an
  // empty string.
  return (
    <PanelActionButton variant="tinted" className={className} onClick={onClick}>
      <Icon name={icon} />
      <span>{children}</span>
    </PanelActionButton>
  );
}

/**
 * The title is spelled here, so it is passed as the plain English words.
 */
export function DashedAddButton({ title, onClick }: { readonly title: string; readonly onClick: () => void }) {
  return (
    <button type="button" className="qx-dashed-add" onClick={onClick}>
      <Icon name="plus" /> <Spell>{title}</Spell>
    </button>
  );
}

/** The ways back of a song's settings: to how they were when they were opened, and to how they came. */
export function SongWaysBackRow({
  undo = null,
  reset = null,
  place = 'card',
}: {
  readonly undo?: (() => void) | null;
  /**
   * The title is always the button's accessible name, but it is the visible text only when there
   * is no undo beside it.
   */
  readonly reset?: { readonly title: string; readonly action: () => void; readonly disabled?: boolean } | null;
  readonly place?: 'card' | 'column';
}) {
  const spell = useSpell();
  // Null for both, which is also the default, draws no empty row.
  if (!undo && !reset) return null;
  // With undo present the second button reads just "Reset", while its aria-label keeps the full
  // title. Alone, it shows the title itself. In a column it is tinted, in a card it is a ghost
  // like Undo.
  return (
    <div className="qx-ways-back">
      {undo && (
        <Button variant="ghost" className="qx-way-back" onClick={undo}>
          <Icon name="rotate-left" />
          <span>{spell('Undo')}</span>
        </Button>
      )}
      {reset && (
        <Button
          variant={place === 'column' ? 'tinted' : 'ghost'}
          className="qx-way-back"
          aria-label={spell(reset.title)}
          disabled={reset.disabled}
          onClick={reset.action}
        >
          <Icon name="rotate-right" />
          <span>{spell(undo ? 'Reset' : reset.title)}</span>
        </Button>
      )}
    </div>
  );
}
