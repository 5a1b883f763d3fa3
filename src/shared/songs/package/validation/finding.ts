import type { Issue } from '../issue';

/** An error refuses the package; a warning, which only tells of doubtful timing, never does. */
export interface Finding {
  level: 'error' | 'warning';
  issue: Issue;
}

export const error = (field: string, message: string): Finding => ({ level: 'error', issue: { field, message } });
export const warning = (field: string, message: string): Finding => ({ level: 'warning', issue: { field, message } });
