/*
 * Writes the question put to the operator when some slides can’t be played, in one sentence if all
 * share a reason and as a bulleted list if they differ.
 */
import type { ValidationIssue } from '../../../../../shared/ipc/playlists';
import { counted } from '../../../../../shared/words/counted';

const MOST = 5;

/** What the operator decides about before a playlist plays without some of its slides. */
export function buildIssuesMessage(issues: readonly Pick<ValidationIssue, 'reason'>[]): string {
  const reasons = issues.map(({ reason }) => reason);
  const [first = ''] = reasons;
  if (reasons.every((reason) => reason === first)) {
    return `${counted(issues.length, 'slide')} in this playlist cannot be played: ${first.toLowerCase()}.\n\nThese slides will be skipped during playback. Do you want to continue?`;
  }
  // Seven differing reasons show five and “… and 2 more”; five or fewer get no such line.
  const rest = reasons.length - MOST;
  return [
    `This playlist has ${issues.length} unavailable slides:`,
    ...reasons.slice(0, MOST).map((reason) => `• ${reason}`),
    ...(rest > 0 ? [`… and ${rest} more`] : []),
    '',
    'Do you want to continue playback and skip them?',
  ].join('\n');
}
