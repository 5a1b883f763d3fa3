import { type JsonRecord, numberOrNull, parseJson, recordOf } from '../values/json';
import { PAD_PURPOSE_COPY, padPurposeOf } from './pad-purpose';

/** How a connector's stored pad settings read in a label; each surface writes it in its own form. */
export type PadLabelMode =
  { readonly kind: 'unreadable' } | { readonly kind: 'hold' } | { readonly kind: 'timed'; readonly seconds: number };

const SHORTEST_SEC = 10;
const LONGEST_SEC = 600;
const DEFAULT_SEC = 30;

/** A connector without settings has empty ones; null is a text that holds none. */
export function readPadSettings(stored: unknown): JsonRecord | null {
  if (typeof stored !== 'string' || stored === '') return recordOf(stored);
  const settings = parseJson(stored);
  return typeof settings === 'object' && settings !== null ? recordOf(settings) : null;
}

export function padLabelMode(stored: unknown): PadLabelMode {
  const settings = readPadSettings(stored);
  if (!settings) return { kind: 'unreadable' };
  if (settings.mode !== 'timed') return { kind: 'hold' };
  const total = numberOrNull(settings.totalTime) || DEFAULT_SEC;
  return { kind: 'timed', seconds: Math.min(LONGEST_SEC, Math.max(SHORTEST_SEC, total)) };
}

export function padLabelName(stored: unknown): string {
  const settings = readPadSettings(stored);
  return settings ? PAD_PURPOSE_COPY[padPurposeOf(settings)].title : 'Pad';
}
