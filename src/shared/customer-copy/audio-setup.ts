/*
 * Gives the short labels for sound layouts and count-ins; the record types make a forgotten or
 * misspelt key a type error.
 */
import type { CountIn } from '../settings/count-in';
import type { AudioRig } from '../settings/rigs';

/** What is plugged into this computer. */
export const RIG_LAYOUT_SHORT: Readonly<Record<AudioRig['layout'], string>> = {
  standard: 'Speakers only',
  split: 'Split cable',
  interface: 'Audio interface',
};

export const COUNT_IN_TITLE: Readonly<Record<CountIn, string>> = {
  off: 'Off',
  oneBar: '1 bar',
  twoBars: '2 bars',
};
