import { choiceOf } from '../values/choice';

/** What the space bar does while a playlist plays, in the order that the settings offer. */
export const SPACE_BAR_CHOICES = ['advance', 'pause', 'nothing'] as const;
/** What the up and down arrows do meanwhile. */
export const UP_DOWN_ARROW_CHOICES = ['volume', 'navigate'] as const;

export const readSpaceBar = choiceOf(SPACE_BAR_CHOICES, 'advance');
export const readUpDownArrows = choiceOf(UP_DOWN_ARROW_CHOICES, 'volume');
