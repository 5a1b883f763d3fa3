import { counted } from '../../../../../shared/words/counted';
import type { PlaylistsState } from '../state/state';

/** What stands over a playlist on air. */
export interface LiveLine {
  readonly message: string;
  readonly tone: 'info' | 'success' | 'warning';
  readonly isWaiting: boolean;
}

/** What has become of the last Apply or Revert; else what it would have to do. */
export function liveLine({
  liveResult,
  applyInFlight,
  liveDiff,
}: Pick<PlaylistsState, 'liveResult' | 'applyInFlight' | 'liveDiff'>): LiveLine {
  if (liveResult) return { message: liveResult.message, tone: liveResult.variant, isWaiting: false };
  const tone = 'info';
  if (applyInFlight) return { message: 'Applying after crossfade…', tone, isWaiting: true };
  const { total = 0, notApplicable = 0 } = liveDiff?.counts ?? {};
  if (total === 0) {
    return { message: 'Playing now — edits to upcoming slides can be applied live', tone, isWaiting: false };
  }
  const rest = notApplicable > 0 ? ` (${notApplicable} won't affect current playback)` : '';
  return { message: `Playing — ${counted(total, 'change')} pending${rest}`, tone, isWaiting: false };
}
