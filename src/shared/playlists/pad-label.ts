import { isObject, numberOrNull, parseJson } from '../values/json';

/** What a label says of the pad that a connector brings, from the connector's settings as stored. */
export interface PadLabel {
  readonly name: 'Talk pad' | 'Link pad' | 'Pad';
  /** Null where the settings don't read: nothing is claimed of them. */
  readonly mode: { readonly kind: 'hold' } | { readonly kind: 'timed'; readonly seconds: number } | null;
}

const SHORTEST_SEC = 10;
const LONGEST_SEC = 600;
const USUAL_SEC = 30;

export function padLabelOf(stored: string | null): PadLabel {
  const settings = stored ? parseJson(stored) : {};
  if (Array.isArray(settings)) return { name: 'Talk pad', mode: { kind: 'hold' } };
  if (!isObject(settings)) return { name: 'Pad', mode: null };
  const { mode, purpose, totalTime } = settings;
  const isTimed = mode === 'timed';
  const isLink = purpose === 'link' || (purpose !== 'talk' && isTimed);
  return {
    name: isLink ? 'Link pad' : 'Talk pad',
    mode: isTimed ? { kind: 'timed', seconds: clampTotal(numberOrNull(totalTime) || USUAL_SEC) } : { kind: 'hold' },
  };
}

function clampTotal(seconds: number): number {
  return Math.min(LONGEST_SEC, Math.max(SHORTEST_SEC, seconds));
}
