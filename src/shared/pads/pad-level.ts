import type { PadPurpose } from '../playback/prepared-slide';
import { readPercent } from '../settings/percent';

/** A pad to speak over stays well below the voice; one that bridges two songs plays as recorded. */
export const PAD_PURPOSE_DEFAULT_PERCENT: Readonly<Record<PadPurpose, number>> = { talk: 25, link: 100 };

/** The level stored for a purpose; null leaves it to the purpose's default. */
export const readPadLevelPercent = readPercent;

function padLevelPercent(purpose: PadPurpose, stored: unknown): number {
  return readPadLevelPercent(stored) ?? PAD_PURPOSE_DEFAULT_PERCENT[purpose];
}

/** The gain a pad of the purpose plays at. */
export function padGain(purpose: PadPurpose, stored: unknown): number {
  return padLevelPercent(purpose, stored) / 100;
}
