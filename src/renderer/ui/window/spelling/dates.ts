/*
 * Turns Unix seconds into text for a locale, through formatters that differ only in the parts they
 * show.
 */
import type { SpellLocale } from '../../../../shared/words/spelling';

type Stamp = number | null | undefined;

/** "21 September 2026", or "September 21, 2026"; empty without a usable moment, in Unix seconds. */
export const formatLongDate = formatter({ day: 'numeric', month: 'long', year: 'numeric' });

/** "21 Sept 2026, 14:05" */
export const formatDateTime = formatter({
  day: 'numeric',
  month: 'short',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});

/** "21 Sept, 14:05:09" */
export const formatRecentTime = formatter({
  month: 'short',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  second: '2-digit',
});

/**
 * Must stay a hoisted declaration: the constants above call it while the module loads.
 */
function formatter(options: Intl.DateTimeFormatOptions) {
  return (seconds: Stamp, locale: SpellLocale): string => {
    // Date counts milliseconds. Null must become NaN here, as null * 1000 is 0 and would read as
    // 1970.
    const moment = new Date(typeof seconds === 'number' ? seconds * 1000 : Number.NaN);
    if (Number.isNaN(moment.getTime())) return '';
    // A null locale reads British.
    return moment.toLocaleString(locale === 'us' ? 'en-US' : 'en-GB', options);
  };
}
