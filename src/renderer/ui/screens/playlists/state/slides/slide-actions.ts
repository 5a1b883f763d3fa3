/*
 * Carries out what is done to whole slides and cards: removing, moving, copying, pasting and
 * making slideshows. An action takes what it needs from the state before its first await, sends
 * the change over the bridge, and then usually has the playlist read again before it selects the
 * result. That order matters, because selecting looks the slide up in the rows just read. Where
 * selectAfter is used, it is called before the await, so that a selection made meanwhile is left
 * alone.
 */
import type { Columns } from '../../../../../../shared/ipc/playlists';
import { moveCard, runningOrder, slideNoun } from '../../../../../../shared/playlists/editor/running-order';
import { showToast } from '../../../../window/toasts/toasts';
import { NOTICES, removeSlide } from '../../copy';
import { insertTarget } from '../../facts/insert-place';
import type { StoreContext } from '../context';
import { tellNotSaved } from '../pending-edits';
import type { PlaylistsActions } from '../state';

export type SlideParts = Pick<
  PlaylistsActions,
  'selectAfter' | 'closePanel' | 'refreshEditor' | 'startDownloadBatch' | 'markSlideshowFullView'
>;

export type SlideActions = Pick<
  PlaylistsActions,
  | 'confirmDeleteSlide'
  | 'removeSlideshowChild'
  | 'moveSlideshowChild'
  | 'duplicateSlide'
  | 'copySlide'
  | 'pasteSlide'
  | 'moveCard'
  | 'createSlideshow'
>;

/** Slides come, go and change places. Each ends with what is stored on screen, whether it went well or not. */
export function createSlideActions({ api, data, edits, question }: StoreContext, does: SlideParts): SlideActions {
  const { playlists } = api;
  const { getState, setState } = data;
  const nounOf = (slideId: string) => {
    const { slides } = getState();
    return slideNoun(slides, runningOrder(slides).row(slideId));
  };

  async function remove(slideId: string): Promise<boolean> {
    // They would be written to a slide that has gone, and refused.
    for (const { id } of runningOrder(getState().slides).childrenOf(slideId)) edits.drop(id);
    edits.drop(slideId);
    // A rejection becomes false, so callers branch on the result and need no catch.
    const isRemoved = await playlists.deleteSlide(slideId).then(
      () => true,
      () => false,
    );
    if (!isRemoved) showToast('error', NOTICES.removeFailed);
    return isRemoved;
  }

  return {
    async confirmDeleteSlide(slideId) {
      if (!(await question.ask(removeSlide(runningOrder(getState().slides).childrenOf(slideId))))) return;
      if (!(await remove(slideId))) return;
      // Checked after the delete, as another slide may have been opened by then; that one's panel
      // stays.
      if (getState().selection?.id === slideId) does.closePanel();
      await does.refreshEditor();
    },
    async removeSlideshowChild(childId, slideshowId) {
      const show = does.selectAfter();
      if (!(await remove(childId))) return;
      await does.refreshEditor();
      show(slideshowId);
    },
    async moveSlideshowChild(childId, slideshowId, index) {
      const slideshow = runningOrder(getState().slides).row(slideshowId);
      if (!slideshow) return;
      const show = does.selectAfter();
      // A slideshow's slides follow it directly, so with the slideshow at position 1, index 0
      // means position 2 and index 1 means position 3.
      const move = { slideId: childId, newPosition: slideshow.position + 1 + index };
      await playlists.moveSlide(move).catch(tellNotSaved);
      await does.refreshEditor();
      show(slideshowId);
    },
    async moveCard(slideId, cardIndex) {
      const { slides } = getState();
      const from = runningOrder(slides).cards.findIndex(({ id }) => id === slideId);
      // An unknown slide, or a card dropped on its own place, needs no write.
      if (from < 0 || from === cardIndex) return;
      const moved = moveCard(slides, slideId, cardIndex);
      // It lies where it was dropped while that is being stored.
      setState({ slides: moved.rows });
      // cardIndex counts cards, while newPosition counts rows, with the slides inside slideshows
      // included. After a refusal the reading below puts the card back.
      await playlists.moveSlide({ slideId, newPosition: moved.index }).catch(tellNotSaved);
      await does.refreshEditor();
    },
    async duplicateSlide(slideId) {
      const show = does.selectAfter();
      const noun = nounOf(slideId);
      // The bridge gets only the id, so typed edits must be stored first to be part of the copy.
      await edits.flush();
      const copy = await playlists.duplicateSlide(slideId).catch(() => null);
      // The copy has to be among the rows before it is shown: select finds no row otherwise and
      // asks for neither preview nor key.
      await does.refreshEditor();
      if (!copy) return void showToast('error', NOTICES.slideDuplicateFailed);
      show(copy.id);
      showToast('success', `${noun} duplicated`);
    },
    async copySlide(slideId) {
      const noun = nounOf(slideId);
      await edits.flush();
      const clipboard = await playlists.getSlideClipboardData(slideId).catch(() => null);
      if (!clipboard) return void showToast('error', NOTICES.copyFailed);
      setState({ clipboard });
      showToast('success', `${noun} copied`);
    },
    async pasteSlide(place) {
      const { clipboard, playlist, slides } = getState();
      if (!clipboard || !playlist) return;
      const show = does.selectAfter();
      // The place is worked out in rows: behind a slideshow at position 1 with two slides, it is
      // position 4.
      const { position, serviceRole } = insertTarget(slides, place);
      // A copy pastes once, whatever comes of it.
      setState({ clipboard: null });
      const pasted = await playlists
        .pasteSlide({
          targetPlaylistId: playlist.id,
          clipboardSlide: clipboard,
          ...(position !== null && { position }),
          options: { serviceRole },
        })
        .catch(() => null);
      if (!pasted) return void showToast('error', NOTICES.pasteFailed);
      await does.refreshEditor();
      const noun = pastedNoun(clipboard);
      // While files are missing, a download batch is started and the pasted slide is not selected.
      if (pasted.needsDownload && pasted.fileIds.length > 0) {
        showToast('info', `${noun} pasted — downloading media…`);
        await does.startDownloadBatch(playlist.id, pasted.fileIds);
        return;
      }
      show(pasted.slide.id);
      showToast('success', `${noun} pasted`);
    },
    async createSlideshow(title) {
      const { playlist, slides, picker } = getState();
      if (!playlist) return;
      const show = does.selectAfter();
      // The picker's place is read before the await, since the picker may be closed by the time
      // the slideshow is made; without a picker it goes to the end.
      const { position, serviceRole } = insertTarget(slides, picker?.place ?? { kind: 'end' });
      const made = await playlists
        .addSlideshow({ playlistId: playlist.id, data: { title, position }, options: { serviceRole } })
        .catch(() => null);
      if (!made) return void showToast('error', NOTICES.slideshowFailed);
      await does.refreshEditor();
      // Set between the reading and show: select keeps this mark only if it is already there and
      // the new row can be found.
      setState({ freshlyCreatedId: made.id });
      does.markSlideshowFullView(made.id);
      show(made.id);
    },
  };
}

/**
 * A group without children is called a slide, like everything that is not a group.
 */
const pastedNoun = ({ slide_type, children }: Columns): string =>
  slide_type === 'group' && Array.isArray(children) && children.length > 0 ? 'Slideshow' : 'Slide';
