import { runningOrder } from '../../../../../../shared/playlists/editor/running-order';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { computeSlideshowIssues } from '../../../../../../shared/playlists/editor/slideshow-issues';
import { isItsOwnStill, tryFile } from '../../../../kit/stills/try-files';
import type { StoreContext } from '../context';
import type { PlaylistsActions } from '../state';
import type { PlaylistReading } from './read-playlist';

/** What each reading of a playlist mends on the way. Nobody waits for it, and what fails is tried at the next one. */
export function createAfterReading(
  { api, musicIssue, data: { getState }, rows }: StoreContext,
  { refreshEditor }: Pick<PlaylistsActions, 'refreshEditor'>,
) {
  const restamped = new Set<string>();

  /** From the first time that nothing is missing, the editor speaks of missing files, and no longer invites to download. */
  function markEngaged({ playlist, slides, issues, backgroundIssues }: PlaylistReading): void {
    const { cards, childrenOf } = runningOrder(slides);
    const isWhole =
      issues?.length === 0 &&
      backgroundIssues?.missingBgFileIds.length === 0 &&
      cards
        .filter(({ slide_type, id }) => slide_type === 'group' && id !== getState().freshlyCreatedId)
        .every((card) => !computeSlideshowIssues(card, childrenOf(card.id), backgroundIssues, musicIssue(card)).length);
    if (playlist.first_download_at || !isWhole) return;
    api.playlists.markEngaged(playlist.id).catch(() => undefined);
    rows.patchPlaylist({ first_download_at: new Date().toISOString() });
  }

  /** Store items that are still called by their product's code, asked about once for each playlist. */
  async function nameStoreItems({ playlist, slides }: PlaylistReading): Promise<void> {
    const fileIds = new Set(slides.filter(isUnnamed).flatMap(({ file_id }) => file_id ?? []));
    if (fileIds.size === 0 || restamped.has(playlist.id)) return;
    restamped.add(playlist.id);
    const answer = await api.catalogue.restampStubs([...fileIds]).catch(() => null);
    if (answer && answer.restamped > 0 && getState().playlist?.id === playlist.id) await refreshEditor();
  }

  /**
   * Also those that no card draws: without its length, nobody foresees when a film or sound gives way to the next slide.
   * What couldn't be played may be copied by now, and the browser newer.
   */
  function tryMedia({ slides }: PlaylistReading): void {
    for (const slide of slides) {
      const lacks = slide.media_type === 'image' ? slide.user_media && isItsOwnStill(slide) : !slide.duration_seconds;
      if (slide.file_status === 'completed' && (lacks || slide.playback_fault)) void tryFile(slide);
    }
  }

  return (reading: PlaylistReading): void => {
    tryMedia(reading);
    markEngaged(reading);
    void nameStoreItems(reading);
  };
}

/** Pictures that have just come from the account: one that was damaged before it got there draws in part, and looks whole. */
export function tryPictures(slides: readonly SlideRow[]): void {
  for (const slide of slides) if (slide.user_media && slide.media_type === 'image') void tryFile(slide);
}

const isUnnamed = ({ stock, user_media, product_id, product_title }: SlideRow): boolean =>
  !stock && !user_media && product_id !== null && product_title === product_id;
