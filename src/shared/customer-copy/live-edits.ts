/*
 * Builds the operator's message from the counts of a live diff: fixed sentences are put in a list,
 * those whose condition is false drop out, and the rest are joined with spaces. The sentence on
 * upcoming slides has no condition, so it stays even at zero.
 */
import type { LiveDiffCounts } from '../playback/session-records';
import { counted } from '../words/counted';

/** What an Apply has done with the edits of a running playlist, and what still waits. */
export function appliedEdits({ total, upcoming, current, past }: LiveDiffCounts, currentDeleted: boolean): string {
  if (total === 0) return 'No changes to apply.';
  // One edit reads "was" and "it", two read "were" and "them".
  const [were, them] = current === 1 ? ['was', 'it'] : ['were', 'them'];
  return [
    `Applied ${changes(upcoming)}.`,
    current > 0 &&
      `${changes(current)} to the currently-playing slide ${were} not applied — stop and restart the playlist to use ${them}, or revert in the editor.`,
    past > 0 && `${changes(past)} to already-played slide${past === 1 ? '' : 's'} will apply on the next play.`,
    currentDeleted && 'The currently-playing slide was removed from disk; playback will finish it, then move on.',
  ]
    .filter((sentence) => sentence !== false)
    .join(' ');
}

const changes = (count: number) => counted(count, 'change');
