/*
 * Lets the operator pick one of the preset colours or mix another, and reports either through the
 * same `onPick`. The value is normalised once, and both the pressed swatch and the picker go by
 * that result. Nothing is kept here, so the owner has to pass the picked colour back in.
 */
import { useId } from 'react';
import { normaliseHex } from '../../../../shared/slides/look/background-value';
import { COLOR_PRESETS, FALLBACK_NAME, presetName } from '../../../../shared/slides/look/colour-presets';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { ColorPickerField } from '../controls/color-picker-field';
import type { StyleValues } from '../controls/style-values';

/**
 * Both the row of swatches and the picker's own swatches use this list.
 */
const PRESETS = COLOR_PRESETS.map(({ color }) => color);

export interface ColourChoiceProps {
  /**
   * Null, or text that is no colour, leaves every swatch unpressed.
   */
  readonly value: string | null;
  /** `#RRGGBB`, in capitals. */
  readonly onPick: (colour: string) => void;
  /** What the colours are for, to a screen reader. */
  readonly presetsLabel: string;
  readonly customLabel: string;
  /** Shown where the value is no colour. */
  readonly otherwise: string;
}

/** A few colours that go together, and any other. */
export function ColourChoice({ value, onPick, presetsLabel, customLabel, otherwise }: ColourChoiceProps) {
  const spell = useSpell();
  // Ties the label to its field, with an id that stays unique when several of these are on one
  // page.
  const customId = useId();
  // Swatches are compared by exact text, so `#8fbc8f` has to become `#8FBC8F` before it can match
  // Sage.
  const chosen = normaliseHex(value);
  return (
    <div className="qx-colours">
      <div className="qx-swatches" role="group" aria-label={spell(presetsLabel)}>
        {PRESETS.map((colour) => (
          <Swatch key={colour} colour={colour} isChosen={colour === chosen} onPick={onPick} />
        ))}
      </div>
      <label htmlFor={customId}>
        <ColorPickerField
          id={customId}
          value={chosen ?? otherwise}
          swatches={PRESETS}
          title={spell('Choose colour')}
          ariaLabel={spell(customLabel)}
          onPick={(picked) => normaliseHex(picked) && onPick(picked)}
        />
        <Spell>Custom</Spell>
      </label>
    </div>
  );
}

/**
 * One preset as a toggle. It has no text, so its colour's name serves as tooltip and as label for
 * a screen reader.
 */
function Swatch({
  colour,
  isChosen,
  onPick,
}: {
  readonly colour: string;
  readonly isChosen: boolean;
  readonly onPick: (colour: string) => void;
}) {
  const name = useSpell()(presetName(colour) ?? FALLBACK_NAME);
  // Handed over as a CSS variable, which leaves it to the style sheet where the colour goes.
  const look: StyleValues = { '--colour': colour };
  return (
    <button
      type="button"
      className="qx-swatch"
      style={look}
      title={name}
      aria-label={name}
      aria-pressed={isChosen}
      onClick={() => onPick(colour)}
    />
  );
}
