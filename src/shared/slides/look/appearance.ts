import { num } from '../../values/json';

/**
 * What a slide's stored look may become in a window. Every answer ends up in an inline style, so a value outside
 * these lists is replaced, never escaped or repaired.
 */

/** The faces of a text overlay, in the order of the font picker; each window registers the two script faces itself. */
export const TEXT_FONT_FAMILIES = [
  'Inter',
  'Georgia',
  'Courier New',
  'Arial Black',
  'Dancing Script',
  'Alex Brush',
] as const;
export type TextFontFamily = (typeof TEXT_FONT_FAMILIES)[number];
const DEFAULT_TEXT_FONT_FAMILY: TextFontFamily = 'Inter';

/** Text sizes are pixels of a frame this wide, so that words take the same share of every surface. */
const TEXT_FONT_REFERENCE_WIDTH = 1920;
const MIN_TEXT_FONT_PX = 12;
export const MAX_TEXT_FONT_PX = 200;
const DEFAULT_TEXT_FONT_PX = 64;

/** How a picture or video fills its box, as the style's own keywords. */
export const IMAGE_FITS = ['contain', 'cover', 'fill'] as const;
export type ImageFit = (typeof IMAGE_FITS)[number];

function isTextFontFamily(value: unknown): value is TextFontFamily {
  return TEXT_FONT_FAMILIES.some((family) => family === value);
}

export function resolveTextFontFamily(value: unknown): TextFontFamily {
  return isTextFontFamily(value) ? value : DEFAULT_TEXT_FONT_FAMILY;
}

/** The size to draw, in reference pixels. A stored 0 means that none was set. */
export function resolveTextFontSize(value: unknown): number {
  const size = typeof value === 'number' ? value : num(value);
  if (!size) return DEFAULT_TEXT_FONT_PX;
  return Math.min(MAX_TEXT_FONT_PX, Math.max(MIN_TEXT_FONT_PX, size));
}

/** The size to draw as a style length: hundredths of the width of the box around the words. */
export function textFontSizeInBox(value: unknown): string {
  return `${((resolveTextFontSize(value) / TEXT_FONT_REFERENCE_WIDTH) * 100).toFixed(3)}cqw`;
}

/** The stored fit, else the fallback; a null fallback tells the caller that none is stored. */
export function resolveImageFit(value: unknown, fallback?: ImageFit): ImageFit;
export function resolveImageFit(value: unknown, fallback: ImageFit | null): ImageFit | null;
export function resolveImageFit(value: unknown, fallback: ImageFit | null = 'contain'): ImageFit | null {
  return IMAGE_FITS.find((fit) => fit === value) ?? fallback;
}
