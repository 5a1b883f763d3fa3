/*
 * Tells slides that Pause at End fades out at once from those it leaves to run. A finite length
 * settles the matter before the flags are read, so the last row is false though its flags equal
 * those of the bridge's pad.
 */
import { expect, it } from 'vitest';
import { pauseAtEndFadesNow, type SlideEndFacts } from './fade-to-pause';

it.each<[what: string, seconds: number, slide: SlideEndFacts | null, fades: boolean]>([
  ['a picture held until advanced', Number.POSITIVE_INFINITY, { loop: false }, true],
  ['an endless slide nothing is known of', Number.POSITIVE_INFINITY, null, true],
  ["a bridge's last pad", Number.POSITIVE_INFINITY, { loop: true, isPseudo: true }, true],
  ['a stored loop', Number.POSITIVE_INFINITY, { loop: true, isPseudo: false }, false],
  ['a song holding on its pad', Number.POSITIVE_INFINITY, { loop: false, song: {} }, false],
  ['a slide with an end', 30, { loop: false }, false],
  ['a loop cut short', 30, { loop: true, isPseudo: true }, false],
])('%s', (_, seconds, slide, fades) => expect(pauseAtEndFadesNow(seconds, slide)).toBe(fades));
