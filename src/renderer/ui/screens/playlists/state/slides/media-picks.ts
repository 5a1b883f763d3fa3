/*
 * Changes what a slide plays or what kind it is. Each action passes its bridge call to change,
 * which flushes held edits, runs the call and reads the playlist again, strictly in that order.
 * The actions differ in how they end: some turn a failure into a notice, others let it reach the
 * caller.
 */
import { SLIDE_AUDIO_COPY } from '../../../../../../shared/customer-copy/playlists';
import { reasonOf } from '../../../../../../shared/log';
import { showToast } from '../../../../window/toasts/toasts';
import { NOTICES } from '../../copy';
import type { StoreContext } from '../context';
import type { PlaylistsActions } from '../state';

export type MediaPicks = Pick<
  PlaylistsActions,
  'addAudio' | 'changeMedia' | 'removeAudioFromSlide' | 'convertSlideToGroupEntry' | 'convertGroupEntryToSlide'
>;

/** What a slide plays is exchanged, also for a file that is still on its way; and a slide becomes another kind. */
export function createMediaPicks(
  { api: { playlists }, edits, log }: StoreContext,
  { refreshEditor }: Pick<PlaylistsActions, 'refreshEditor'>,
): MediaPicks {
  /** Typed settings are stored first: the change reads the slide as it is stored. */
  async function change(run: () => Promise<unknown>): Promise<void> {
    await edits.flush();
    await run();
    // Reached only when the call went through; a rejection skips the reading and goes to the
    // action's own handler.
    await refreshEditor();
  }

  return {
    addAudio: (slideId, { fileId }) =>
      change(() => playlists.rearrangeSlideToAudio({ slideId, audioFileId: fileId })).catch(
        () => void showToast('error', SLIDE_AUDIO_COPY.addFailed),
      ),
    async changeMedia(slideId, pick) {
      // A pick with a colour becomes kind 'colour', otherwise only its fileId is passed on; a
      // title stays behind.
      const stored =
        'colour' in pick
          ? ({ kind: 'colour', colour: pick.colour } as const)
          : ({ kind: 'file', fileId: pick.fileId } as const);
      try {
        await change(() => playlists.changeSlideMedia({ slideId, pick: stored }));
        showToast('success', NOTICES.mediaChanged);
      } catch (failure) {
        showToast('error', `${NOTICES.mediaFailed}${reasonOf(failure)}`, { raw: true });
      }
    },
    removeAudioFromSlide: (slideId) =>
      change(() => playlists.removeAudioFromSlide(slideId)).then(
        () => void showToast('success', SLIDE_AUDIO_COPY.removed),
        (failure) => {
          log.warn('playlists.slide-audio.remove-failed', { slideId, reason: reasonOf(failure) });
          showToast('error', SLIDE_AUDIO_COPY.removeFailed);
        },
      ),
    // Nothing is caught in the two conversions, so their caller has to handle a rejection.
    convertSlideToGroupEntry: (slideId, audioSlot) =>
      change(() => playlists.convertSlideToGroupEntry({ slideId, audioSlot })),
    convertGroupEntryToSlide: (slideId) => change(() => playlists.convertGroupEntryToSlide(slideId)),
  };
}
