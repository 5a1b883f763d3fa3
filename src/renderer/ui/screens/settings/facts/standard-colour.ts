import { COLOR_PRESETS, presetName } from '../../../../../shared/slides/look/colour-presets';
import { standardColour, storedStandardColour } from '../../../../../shared/songs/look/standard-look';

/** The colour that songs in the Standard look start on, as its control shows it. */
export interface StandardColour {
  /** In capitals, as all colours are shown. */
  readonly colour: string;
  readonly name: string;
  readonly isBrands: boolean;
}

/** Null where the brand has no such look. */
export function shownStandardColour(chosen: string | null, brand: string | null): StandardColour | null {
  const colour = standardColour(chosen, brand)?.toUpperCase();
  if (!colour) return null;
  const isBrands = storedStandardColour(colour, brand) === null;
  return { colour, isBrands, name: isBrands ? 'Default' : (presetName(colour) ?? colour) };
}

/** The brand's own first. */
export function standardSwatches(brand: string | null): readonly string[] {
  const own = brand?.toUpperCase();
  return [...(own ? [own] : []), ...COLOR_PRESETS.map(({ color }) => color).filter((color) => color !== own)];
}
