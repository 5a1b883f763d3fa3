/*
 * Turns a card's stored transition, and the keys on either side of it, into the short text on its
 * connector. Pads are sorted out first and get their keys from autoPadConnectorEnds; crossfades,
 * pauses and cuts look at neither the next row nor the facts. The test for a held still is shared
 * with the list of offered transitions, so the label and the list agree on which cards wait.
 */
import { TRANSITION_COPY } from '../../../customer-copy/running-order';
import { padLabelOf } from '../../../pads/pad-label';
import { isStaticSlide } from '../../../slides/pad-key/stored-slide-key';
import type { LegacyTransitionRow } from '../../playlist-rows';
import type { SlideRow } from '../slide-row';
import { autoPadConnectorEnds } from './connector-keys';
import type { TransitionFacts } from './transition-facts';

const DEFAULT_OVERLAP_SEC = 2;

/** What stands on a card's connector: "Crossfade: 2s", "Talk pad: G→A: Hold". */
export function transitionLabel(row: SlideRow, next: SlideRow | null, facts: TransitionFacts | null = null): string {
  const { transition } = row;
  if (transition?.type === 'auto_pad') return padLabel(transition, row, next, facts);
  const fade = transition?.type === 'crossfade' ? crossfadeLabel(transition) : null;
  // Only a crossfade gives fade a value, so a held still with a stored pause reads "Hold → Cut".
  if (isHeldStill(row)) return `Hold → ${fade ?? TRANSITION_COPY.cutWhenHeld.title}`;
  return fade ?? (transition?.type === 'pause_until_advanced' ? TRANSITION_COPY.pause : TRANSITION_COPY.cut).title;
}

/** A picture or a colour that stays until the operator goes on. */
export const isHeldStill = (row: SlideRow): boolean => isStaticSlide(row) && row.hold_until_advanced === 1;

type Fades = Pick<
  LegacyTransitionRow,
  'overlap_duration_seconds' | 'fade_out_duration_seconds' | 'fade_in_duration_seconds'
>;

function crossfadeLabel({ overlap_duration_seconds, fade_out_duration_seconds: out, fade_in_duration_seconds }: Fades) {
  const overlap = overlap_duration_seconds ?? DEFAULT_OVERLAP_SEC;
  // Only null counts as unset, so a fade of 0 is kept: out 0 and overlap 1.5 read "Crossfade:
  // 0s→1.5s".
  if (out === null && fade_in_duration_seconds === null) return `Crossfade: ${overlap}s`;
  return `Crossfade: ${out ?? overlap}s→${fade_in_duration_seconds ?? overlap}s`;
}

function padLabel(
  { auto_pad_config: settings }: LegacyTransitionRow,
  row: SlideRow,
  next: SlideRow | null,
  facts: TransitionFacts | null,
): string {
  const ends = autoPadConnectorEnds(row, next, facts);
  // Leaves before the settings are read, so a paused pad shows neither name nor mode.
  if (ends.plays === 'paused') return 'Pad — paused';
  const { name, mode } = padLabelOf(settings);
  const parts = [name];
  if (ends.plays === 'holds') parts.push(ends.outgoing);
  else if (ends.plays === 'leads-in') parts.push(ends.incoming);
  else if (ends.outgoing || ends.incoming) parts.push(`${ends.outgoing ?? '?'}→${ends.incoming ?? '?'}`);
  // A pad into a slide without a key waits for the operator, whatever its settings say.
  if (mode?.kind === 'timed' && ends.plays !== 'holds') parts.push(`${mode.seconds}s`);
  else if (mode) parts.push('Hold');
  return parts.join(': ');
}
