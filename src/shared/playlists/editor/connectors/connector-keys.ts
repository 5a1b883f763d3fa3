import { computeEffectivePadKey, PUBLISHED_PAD_KEYS } from '../../../pads/pad-key';
import {
  bindsPadKeyAtRuntime,
  isKeylessByType,
  padKeyOffset,
  padOriginalKey,
  slideshowBedKey,
} from '../../../slides/pad-key/stored-slide-key';
import type { SlideRow } from '../slide-row';
import type { TransitionFacts } from './transition-facts';

/** What an automatic pad between two cards does with their keys. */
export type ConnectorEnds =
  /** Neither has one: nothing plays. */
  | { readonly plays: 'paused' }
  /** The first one's pad waits for the operator, since the next has none. */
  | { readonly plays: 'holds'; readonly outgoing: string }
  /** The next one's pad leads into it. */
  | { readonly plays: 'leads-in'; readonly incoming: string }
  /** Null is a key that nobody has looked up yet. */
  | { readonly plays: 'bridge'; readonly outgoing: string | null; readonly incoming: string | null };

/** Stands for a key that is known only as the slide plays. */
const AUTO = 'Auto';

/** Facts of the main process win over the rows, unless they say that a slide is in the way. */
export function autoPadConnectorEnds(
  row: SlideRow,
  next: SlideRow | null,
  facts: TransitionFacts | null = null,
): ConnectorEnds {
  if (facts && !facts.dormantTitle && !facts.unavailableTitle) {
    const { incomingKey, outgoingBinding, holdTitle } = facts;
    const outgoing = facts.outgoingKey || (outgoingBinding === 'runtime' ? AUTO : null);
    if (holdTitle) return { plays: 'holds', outgoing: outgoing ?? AUTO };
    if (!outgoing && incomingKey) return { plays: 'leads-in', incoming: incomingKey };
    return { plays: 'bridge', outgoing, incoming: incomingKey };
  }
  const outgoing = outgoingPadKey(row);
  const incoming = next && incomingPadKey(next);
  if (outgoing && next && !incoming) return { plays: 'holds', outgoing };
  if (!outgoing && incoming) return { plays: 'leads-in', incoming };
  if (!outgoing && (next || isKeylessOutgoingPadEnd(row))) return { plays: 'paused' };
  return { plays: 'bridge', outgoing, incoming };
}

/** Whether a pad here has nothing to play, so that another connector is the better choice. */
export function isKeylessConnector(row: SlideRow, next: SlideRow | null): boolean {
  if (isKeylessOutgoingPadEnd(row)) return true;
  return !outgoingPadKey(row) && next !== null && isKeylessByType(next) && !slideshowBedKey(next);
}

/** The pad that the row's own key plays, by its published name. */
const effectiveSlideKey = (row: SlideRow): string | null =>
  computeEffectivePadKey(padOriginalKey(row), padKeyOffset(row), PUBLISHED_PAD_KEYS);

function outgoingPadKey(row: SlideRow): string | null {
  if (isKeylessOutgoingPadEnd(row)) return null;
  return effectiveSlideKey(row) ?? slideshowBedKey(row) ?? (bindsPadKeyAtRuntime(row) ? AUTO : null);
}

/** Whether a card of this kind can give the pad no key; a slideshow lends its music's. */
export const isKeylessOutgoingPadEnd = (row: SlideRow): boolean =>
  isKeylessByType(row) && !bindsPadKeyAtRuntime(row) && !slideshowBedKey(row);

const incomingPadKey = (row: SlideRow): string | null =>
  isKeylessByType(row) ? slideshowBedKey(row) : effectiveSlideKey(row);
