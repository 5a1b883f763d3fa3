import type { PreparedTransition } from '../playback/prepared-slide';
import type { FinalAction } from '../playback/session-records';
import { choiceOf } from '../values/choice';

// How a playlist ends, and how a slide is left. Another version's word reads as the plainest of them, and stays stored
// until the operator makes another choice.

export const FINAL_ACTIONS = ['pause', 'exit', 'loop'] as const satisfies readonly FinalAction[];
const readFinalAction = choiceOf(FINAL_ACTIONS, 'pause');

/** Earlier releases had a word of their own for "exit". */
export const normaliseFinalAction = (stored: unknown): FinalAction =>
  readFinalAction(stored === 'stop' ? 'exit' : stored);

export const CONNECTOR_TYPES = [
  'cut',
  'crossfade',
  'pause_until_advanced',
  'auto_pad',
] as const satisfies readonly PreparedTransition['type'][];

export const connectorTypeOf = choiceOf(CONNECTOR_TYPES, 'cut');
