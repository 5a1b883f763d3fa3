import { mapTexts } from '../../shared/values/texts/map-texts';

/** Where a web address points: its scheme, host and port as written; null for any other text. */
export function originOf(text: string): string | null {
  return /^https?:\/\/[^/?#]*/.exec(text)?.[0] ?? null;
}

/** The value with every web address on one of the origins moved to the replacement; path and query stay. */
export function rewriteOrigins(value: unknown, origins: readonly string[], replacement: string): unknown {
  return mapTexts(value, (text) => {
    const origin = originOf(text);
    return origin !== null && origins.includes(origin) ? replacement + text.slice(origin.length) : text;
  });
}
