import { ownMember } from '../values/json';
import { capitalised } from '../values/texts/capitalised';

/** How the signed-in account reads English; null while no customer is known, which is neither of the two. */
export type SpellLocale = 'uk' | 'us' | null;

/** British words with their American spelling, both in lower case. */
export type SpellingTable = Readonly<Record<string, string>>;

/** The locale of an account by its country; the computer's own region plays no part. */
export function localeForCountry(countryCode: unknown): 'uk' | 'us' {
  return typeof countryCode === 'string' && countryCode.toUpperCase() === 'GB' ? 'uk' : 'us';
}

/** Swaps the table's words, each for one word in the same case, and keeps every other character. */
export function respell(text: string, table: SpellingTable): string {
  return text.replace(/[A-Za-z]+/g, (word) => {
    const key = word.toLowerCase();
    const swap = ownMember(table, key);
    if (!swap) return word;
    if (word === word.toUpperCase()) return swap.toUpperCase();
    return /^[A-Z]/.test(word) ? capitalised(swap) : swap;
  });
}
