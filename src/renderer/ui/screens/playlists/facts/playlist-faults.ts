/*
 * Sums up what keeps the open playlist from playing as set: short counted clauses, and whether a
 * download can mend part of it. Validation results held in the store give the single slides,
 * transitions, backgrounds and pad coverage, while a pass over the group cards finds the faulty
 * slideshows. A slide inside a group is left out of the slide count, because its group is judged
 * in its place.
 */
import { canBeDownloaded } from '../../../../../shared/files/file-sources';
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import { computeSlideshowIssues, unplayableSlides } from '../../../../../shared/playlists/editor/slideshow-issues';
import { showsAsEntry, slideshowConfig } from '../../../../../shared/slides/slideshow/healed-settings';
import { counted } from '../../../../../shared/words/counted';
import type { ServiceMusicFacts } from '../service-music';
import type { PlaylistsState } from '../state/state';

/** What the open playlist's faults are told from. */
export type ValidatedPlaylist = Pick<
  PlaylistsState,
  | 'slides'
  | 'issues'
  | 'transitionIssueIds'
  | 'padCoverageIssueIds'
  | 'backgroundIssues'
  | 'freshlyCreatedId'
  | 'fullViewIds'
>;

export interface PlaylistFaults {
  /** Counted as the operator finds them in the running order: a slideshow stands for its slides. */
  readonly clauses: readonly string[];
  /** A download mends at least one. */
  readonly canDownload: boolean;
}

export function playlistFaults(playlist: ValidatedPlaylist, music: ServiceMusicFacts | null): PlaylistFaults {
  const { issues, transitionIssueIds, padCoverageIssueIds, backgroundIssues } = playlist;
  const { row, cards } = runningOrder(playlist.slides);
  const { entryIds, slideshowIds, canDownload } = slideshowFaults(playlist, music);
  // An issue whose id has no row in the running order passes the filter and still counts. The same
  // slide can come from both lists; the Set below counts it once.
  const slideIds = [
    ...issues.map(({ slideId }) => slideId).filter((id) => !row(id)?.group_id),
    ...cards.filter(({ playback_fault }) => playback_fault).map(({ id }) => id),
  ];
  const backgrounds = backgroundIssues?.missingBgFileIds.length ?? 0;
  // Zero gives an empty array, so its spread adds no clause. A count of 1 takes "has issues", 2
  // takes "have issues"; without a second wording both take the first.
  const clause = (count: number, noun: string, one: string, more = one) =>
    count > 0 ? [`${counted(count, noun)} ${count === 1 ? one : more}`] : [];
  // The download flag looks through the unfiltered issues, so a slide in a group can set it
  // although no slide clause counts that slide.
  return {
    clauses: [
      ...clause(new Set([...slideIds, ...entryIds]).size, 'slide', 'has issues', 'have issues'),
      ...clause(transitionIssueIds.length, 'transition', 'has missing audio', 'have missing audio'),
      ...clause(backgrounds, 'background', 'missing'),
      ...clause(slideshowIds.length, 'slideshow', 'has issues', 'have issues'),
      ...clause(padCoverageIssueIds.length, 'song', 'missing pad-at-end coverage'),
    ],
    canDownload:
      canDownload ||
      backgroundIssues?.canDownload === true ||
      transitionIssueIds.length + padCoverageIssueIds.length > 0 ||
      issues.some(canBeDownloaded),
  };
}

/** Slideshows that won't play as they are set; an entry is one that reads as a slide. */
function slideshowFaults(
  { slides, backgroundIssues, freshlyCreatedId, fullViewIds }: ValidatedPlaylist,
  music: ServiceMusicFacts | null,
) {
  const { cards, childrenOf } = runningOrder(slides);
  // The group just created is passed over, whatever it lacks.
  const faulty = cards.filter((card) => {
    if (card.slide_type !== 'group' || card.id === freshlyCreatedId) return false;
    const clause = music?.issueOf(card)?.text ?? null;
    const children = childrenOf(card.id);
    return (
      [...computeSlideshowIssues(card, children, backgroundIssues, clause), ...unplayableSlides(children)].length > 0
    );
  });
  // The two calls split the faulty cards by the same test, so none is counted under both nouns.
  const idsWhere = (isEntry: boolean) =>
    faulty
      .filter((card) => showsAsEntry(slideshowConfig(card), childrenOf(card.id), fullViewIds.has(card.id)) === isEntry)
      .map(({ id }) => id);
  return {
    entryIds: idsWhere(true),
    slideshowIds: idsWhere(false),
    canDownload: faulty.some((card) => music?.issueOf(card)?.queueable),
  };
}
