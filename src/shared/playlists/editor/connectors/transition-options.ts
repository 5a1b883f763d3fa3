import { TRANSITION_COPY } from '../../../customer-copy/running-order';
import { isStaticSlide } from '../../../slides/pad-key/stored-slide-key';
import type { LegacyTransitionRow } from '../../playlist-rows';
import type { SlideRow } from '../slide-row';
import { isKeylessConnector } from './connector-keys';
import { isHeldStill } from './connector-label';

/** A way to leave a card, as it is offered. */
export interface TransitionOption {
  readonly value: LegacyTransitionRow['type'];
  readonly icon: string;
  readonly title: string;
  readonly description: string;
}

/** A still decides by its own setting whether it waits; a pad that has nothing to play is offered only where it is chosen. */
export function transitionOptionsFor(row: SlideRow, next: SlideRow | null): readonly TransitionOption[] {
  const cut = isHeldStill(row) ? TRANSITION_COPY.cutWhenHeld : TRANSITION_COPY.cut;
  const offersPad = row.transition?.type === 'auto_pad' || !isKeylessConnector(row, next);
  return [
    { value: 'cut', icon: 'forward', ...cut },
    { value: 'crossfade', icon: 'shuffle', ...TRANSITION_COPY.crossfade },
    ...(isStaticSlide(row)
      ? []
      : [{ value: 'pause_until_advanced', icon: 'pause', ...TRANSITION_COPY.pause } as const]),
    ...(offersPad ? [{ value: 'auto_pad', icon: 'music', ...TRANSITION_COPY.pad } as const] : []),
  ];
}
