export interface ColourPreset {
  /** `#` and six upper-case hexadecimal digits. */
  readonly color: string;
  readonly name: string;
}

/** The colours offered as swatches, in the order of the swatch row. */
export const COLOR_PRESETS: readonly ColourPreset[] = [
  { color: '#000000', name: 'Black' },
  { color: '#FFFFFF', name: 'White' },
  { color: '#1A1A2E', name: 'Midnight' },
  { color: '#4A5568', name: 'Slate' },
  { color: '#E8F4F8', name: 'Ice Blue' },
  { color: '#F0E6EF', name: 'Lavender' },
  { color: '#E6F2E6', name: 'Mint' },
  { color: '#FEF3E2', name: 'Cream' },
  { color: '#7C9CB4', name: 'Steel Blue' },
  { color: '#9B8AA6', name: 'Dusty Purple' },
  { color: '#8FBC8F', name: 'Sage' },
  { color: '#D4A574', name: 'Warm Sand' },
];

/** What a swatch outside the table is called. */
export const FALLBACK_NAME = 'Colour';

/** The preset's name; null for any other colour, for which each caller has its own word. */
export function presetName(hex: unknown): string | null {
  if (typeof hex !== 'string') return null;
  const color = hex.toUpperCase();
  return COLOR_PRESETS.find((preset) => preset.color === color)?.name ?? null;
}

/** The title of a colour slide: its preset's name, else the colour as stored. */
export function backgroundColourTitle(hex: unknown, emptyFallback = 'Background'): string {
  if (typeof hex !== 'string' || hex === '') return emptyFallback;
  return `Background: ${presetName(hex) ?? hex}`;
}

/** A colour as the operator knows it again: its preset's name, or the colour itself. */
export const editorColourName = (hex: string): string => presetName(hex) ?? `Custom ${hex.toUpperCase()}`;
