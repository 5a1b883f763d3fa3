import { type JsonRecord, numberOrNull, parseJson, recordOf } from '../values/json';
import { PAD_PURPOSE_COPY, padPurposeOf } from './pad-purpose';

/** What a label says of the pad that a connector brings, from the connector's settings as stored. */
export interface PadLabel {
  readonly name: string;
  /** Null where the settings don't read: nothing is claimed of them. */
  readonly mode: { readonly kind: 'hold' } | { readonly kind: 'timed'; readonly seconds: number } | null;
}

const SHORTEST_SEC = 10;
const LONGEST_SEC = 600;
const USUAL_SEC = 30;

export function padLabelOf(stored: unknown): PadLabel {
  const settings = readPadSettings(stored);
  if (!settings) return { name: 'Pad', mode: null };
  const total = numberOrNull(settings.totalTime) || USUAL_SEC;
  return {
    name: PAD_PURPOSE_COPY[padPurposeOf(settings)].title,
    mode:
      settings.mode === 'timed'
        ? { kind: 'timed', seconds: Math.min(LONGEST_SEC, Math.max(SHORTEST_SEC, total)) }
        : { kind: 'hold' },
  };
}

/** A connector without settings has empty ones; null is a text that holds none. */
export function readPadSettings(stored: unknown): JsonRecord | null {
  if (typeof stored !== 'string' || stored === '') return recordOf(stored);
  const settings = parseJson(stored);
  return typeof settings === 'object' && settings !== null ? recordOf(settings) : null;
}
