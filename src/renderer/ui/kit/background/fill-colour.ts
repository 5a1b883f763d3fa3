import {
  type BackgroundValue,
  colourBackground,
  DEFAULT_FILL_COLOUR,
  normaliseHex,
} from '../../../../shared/slides/look/background-value';

/** The fill that the operator has worked with last, on any slide, while the window is open. */
let lastFill = DEFAULT_FILL_COLOUR;

/** The given colour, else the one that the value had, else the last one anywhere. */
export function toColour(value: BackgroundValue, colour: string | null = null): BackgroundValue {
  lastFill = normaliseHex(colour) ?? normaliseHex(value.colour) ?? lastFill;
  return colourBackground(lastFill);
}
