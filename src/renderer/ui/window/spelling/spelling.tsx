import { createContext, type ReactNode, useCallback, useContext } from 'react';
import { spelledLine } from '../../../../shared/songs/lyrics/lyric-spelling';
import { respell, type SpellLocale } from '../../../../shared/words/spelling';
import { formatDateTime, formatLongDate, formatRecentTime } from './dates';
import { SPELLING_UK_TO_US } from './spelling-table';

const SpellLocaleContext = createContext<SpellLocale>(null);

/** Gives the signed-in account's spelling to every view below. Copy is written in British English everywhere. */
export function SpellLocaleProvider({
  locale,
  children,
}: {
  readonly locale: SpellLocale;
  readonly children?: ReactNode;
}) {
  return <SpellLocaleContext value={locale}>{children}</SpellLocaleContext>;
}

/** A text must be answered, so an unknown account reads American; `Spell` holds back until it is known. */
const spell = (text: string, locale: SpellLocale): string =>
  locale === 'uk' ? text : respell(text, SPELLING_UK_TO_US);

const useSpellLocale = (): SpellLocale => useContext(SpellLocaleContext);

/** For copy that is built in code: titles, names for screen readers, toasts. */
export const useSpell = () => useBound(spell);

/** For sung words outside the lyrics: they have a table of their own. */
export const useLyricSpelling = () => useBound(spelledLine);

export const useFormatLongDate = () => useBound(formatLongDate);
export const useFormatDateTime = () => useBound(formatDateTime);
export const useFormatRecentTime = () => useBound(formatRecentTime);

/** Draws one text in the account's spelling, and as it was written until the account is known. */
export function Spell({ children }: { readonly children: string }) {
  const locale = useSpellLocale();
  return locale === null ? children : spell(children, locale);
}

function useBound<Value, Answer>(write: (value: Value, locale: SpellLocale) => Answer): (value: Value) => Answer {
  const locale = useSpellLocale();
  return useCallback((value: Value) => write(value, locale), [write, locale]);
}
