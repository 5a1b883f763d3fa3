import { choiceOf } from '../values/choice';

/** How the band is counted in before a song, in the order that Audio Setup offers. */
export const COUNT_INS = ['off', 'oneBar', 'twoBars'] as const;
export type CountIn = (typeof COUNT_INS)[number];

const DEFAULT_COUNT_IN: CountIn = 'twoBars';
export const COUNT_IN_BARS: Readonly<Record<CountIn, number>> = { off: 0, oneBar: 1, twoBars: 2 };

export const readCountIn = choiceOf(COUNT_INS, DEFAULT_COUNT_IN);
