import type { KeyboardEvent } from 'react';
import { Spell, useSpell } from '../../window/spelling/spelling';

export interface NumberOptionProps {
  readonly label: string;
  readonly help?: string;
  /** As it is typed. */
  readonly value: string;
  readonly onChange: (text: string) => void;
  /** What the arrow keys move it by, and within. */
  readonly step?: number;
  readonly min?: number;
  readonly max?: number;
  /** What counts while nothing is typed. */
  readonly placeholder?: string;
}

/** A number with its name. Whoever reads it decides what a half-typed one means. */
export function NumberOption({
  label,
  help,
  value,
  onChange,
  step = 1,
  min = 0,
  max = Number.POSITIVE_INFINITY,
  placeholder,
}: NumberOptionProps) {
  const spell = useSpell();

  function stepByKey(event: KeyboardEvent) {
    const direction = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (!direction) return;
    event.preventDefault();
    const from = Number.parseFloat(value || placeholder || '') || 0;
    // By whole steps, since 0.1 and 0.2 don't make 0.3.
    const next = (Math.round(from / step) + direction) * step;
    onChange(String(Math.min(max, Math.max(min, next))));
  }

  /** What is left there is what counts. */
  function settle() {
    const typed = Number.parseFloat(value);
    const held = Number.isFinite(typed) ? String(Math.min(max, Math.max(min, typed))) : '';
    if (held !== value) onChange(held);
  }

  return (
    <>
      <label className="qx-option">
        <span>
          <Spell>{label}</Spell>
        </span>
        <input
          className="form-control"
          inputMode={step < 1 ? 'decimal' : 'numeric'}
          placeholder={placeholder && spell(placeholder)}
          value={value}
          // Half the world writes a half with a comma.
          onChange={({ currentTarget }) => onChange(currentTarget.value.replace(',', '.'))}
          onKeyDown={stepByKey}
          onBlur={settle}
        />
      </label>
      {help && (
        <p className="qx-detail">
          <Spell>{help}</Spell>
        </p>
      )}
    </>
  );
}
