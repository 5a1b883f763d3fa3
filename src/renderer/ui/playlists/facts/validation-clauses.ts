/*
 * Turns the open playlist's lists of problems into short clauses in a fixed order, leaving out
 * each kind that counts zero; without problems the result is empty.
 */
import { counted } from '../../../../shared/customer-copy/counted';
import { runningOrder } from '../../../../shared/playlists/editor/running-order';
import type { PlaylistsState } from '../store/state';

/** What is wrong with the open playlist, counted as the operator finds it there: a slideshow stands for its slides. */
export function validationClauses(
  {
    slides,
    issues,
    transitionIssueIds,
    padCoverageIssueIds,
    backgroundIssues,
  }: Pick<PlaylistsState, 'slides' | 'issues' | 'transitionIssueIds' | 'padCoverageIssueIds' | 'backgroundIssues'>,
  slideshowIds: readonly string[],
): readonly string[] {
  const { row } = runningOrder(slides);
  // Issues inside a group are dropped: of five, three of them in a slideshow, two count as slides.
  // An issue whose row isn't found still counts.
  const withCards = issues.filter(({ slideId }) => !row(slideId)?.group_id);
  // Returns a list so that a zero count spreads to nothing. `more` is given only where the plural
  // reads differently.
  const clause = (count: number, noun: string, one: string, more = one) =>
    count > 0 ? [`${counted(count, noun)} ${count === 1 ? one : more}`] : [];
  return [
    ...clause(withCards.length, 'slide', 'has issues', 'have issues'),
    ...clause(transitionIssueIds.length, 'transition', 'has missing audio', 'have missing audio'),
    ...clause(backgroundIssues?.missingBgFileIds.length ?? 0, 'background', 'missing'),
    ...clause(slideshowIds.length, 'slideshow', 'has issues', 'have issues'),
    ...clause(padCoverageIssueIds.length, 'song', 'missing pad-at-end coverage'),
  ];
}
