import type { SongBackground } from '../../slides/look/song-background';
import { isObject } from '../../values/json';

/**
 * A song is sold in two looks: the Motion look plays the song's own background, the Standard look a plain colour. That
 * is the brand's colour unless this computer's settings hold another, and a brand without one has no Standard look.
 */
export function standardColour(chosen: unknown, brand: unknown): string | null {
  const brandColour = readStandardColour(brand);
  return brandColour && (readStandardColour(chosen) ?? brandColour);
}

/** What the settings store for a chosen colour: nothing for the brand's own, so that it follows the brand. */
export function storedStandardColour(chosen: unknown, brand: unknown): string | null {
  const colour = readStandardColour(chosen);
  return colour === readStandardColour(brand) ? null : colour;
}

/** A colour of six hexadecimal digits, in lower case. */
export function readStandardColour(value: unknown): string | null {
  return typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value) ? value.toLowerCase() : null;
}

/** Whether a variant's specifications, as the store sends them, mark the Standard look. */
export function isStandardLook(specifications: unknown): boolean {
  return (
    Array.isArray(specifications) &&
    specifications.some((row) => isObject(row) && row.key === 'background' && row.value_key === 'standard')
  );
}

/** The background that a look gives a new arrangement; null is the song's own. */
export function lookBackground(isStandard: boolean, colour: string | null): SongBackground | null {
  return isStandard && colour !== null ? standardLook(colour) : null;
}

export function standardLook(colour: string): SongBackground {
  return { type: 'color', id: colour.toLowerCase() };
}

export function isStandardBackground(background: SongBackground | null, colour: string | null): boolean {
  return background !== null && colour !== null && sameBackground(background, standardLook(colour));
}

export function sameBackground(a: SongBackground, b: SongBackground): boolean {
  if (a.type !== b.type) return false;
  return a.id === b.id || (a.type === 'color' && a.id.toLowerCase() === b.id.toLowerCase());
}
