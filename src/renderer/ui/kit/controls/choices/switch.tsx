import { Spell, useSpell } from '../../../window/spelling/spelling';

/** On or off. With an `id` its label stands beside it; without one it only names the switch for screen readers. */
export function Switch({
  checked,
  onChange,
  label,
  id,
  disabled,
  className = '',
}: {
  readonly checked: boolean;
  readonly onChange: (checked: boolean) => void;
  readonly label?: string;
  readonly id?: string;
  readonly disabled?: boolean;
  readonly className?: string;
}) {
  const spell = useSpell();
  const input = (
    <input
      type="checkbox"
      role="switch"
      className={`qx-switch ${className}`.trimEnd()}
      id={id}
      aria-label={id || !label ? undefined : spell(label)}
      checked={checked}
      disabled={disabled}
      onChange={(event) => onChange(event.currentTarget.checked)}
    />
  );
  if (!id || !label) return input;
  return (
    <span className="qx-option">
      <label htmlFor={id}>
        <Spell>{label}</Spell>
      </label>
      {input}
    </span>
  );
}
