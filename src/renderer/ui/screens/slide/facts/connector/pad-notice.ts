/*
 * Picks at most one message about the pad between two slides from facts worked out elsewhere. The
 * checks run in order of precedence: a held pad, then a key known only at runtime, then a dormant
 * pad, then an unavailable one, and null if none applies. Titles in the facts are fallbacks in the
 * first and third cases, where the slide's display title is preferred.
 */
import {
  AUTO_PAD_RUNTIME_NOTICE,
  autoPadDormantNotice,
  autoPadHoldsNotice,
  autoPadLeadsNotice,
  autoPadUnavailableNotice,
} from '../../../../../../shared/customer-copy/running-order';
import {
  autoPadConnectorEnds,
  isKeylessOutgoingPadEnd,
} from '../../../../../../shared/playlists/editor/connectors/connector-keys';
import type { TransitionFacts } from '../../../../../../shared/playlists/editor/connectors/transition-facts';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { slideDisplayTitle } from '../../../../../../shared/playlists/editor/slide-title';

export interface PadNotice {
  readonly tone: 'info' | 'warning';
  readonly text: string;
}

/** Why a pad between these two slides has nothing to be told; null where it bridges their keys. */
export function padNotice(facts: TransitionFacts, row: SlideRow, next: SlideRow | null): PadNotice | null {
  const { holdTitle, dormantTitle, unavailableTitle, outgoingKey, incomingKey } = facts;
  // This comes first, so a hold hides every later warning. The title is the next slide's, and
  // holdTitle serves when there is no next slide or it has no display title.
  if (holdTitle) return { tone: 'info', text: autoPadHoldsNotice(endTitle(next, holdTitle), outgoingKey) };
  const hasOutgoing = outgoingKey !== null || facts.outgoingBinding === 'runtime';
  // An outgoing end with neither a key nor a runtime binding falls through to the checks below.
  if (facts.incomingBinding === 'runtime' && incomingKey === null && hasOutgoing) {
    return { tone: 'warning', text: AUTO_PAD_RUNTIME_NOTICE };
  }
  if (dormantTitle) {
    // The dormant title belongs to the end without a key: this slide if its outgoing end is
    // keyless, otherwise the next one.
    const title = endTitle(isKeylessOutgoingPadEnd(row) ? row : next, dormantTitle);
    const ends = autoPadConnectorEnds(row, next);
    if (next && ends.plays === 'leads-in') {
      return { tone: 'info', text: autoPadLeadsNotice(title, endTitle(next, 'next slide'), ends.incoming) };
    }
    return { tone: 'warning', text: autoPadDormantNotice(title) };
  }
  return unavailableTitle ? { tone: 'warning', text: autoPadUnavailableNotice(unavailableTitle) } : null;
}

/** The main process doesn't know what the editor calls a colour. */
const endTitle = (row: SlideRow | null, otherwise: string): string => (row && slideDisplayTitle(row, '')) || otherwise;
