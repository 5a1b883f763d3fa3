/*
 * Exchanges what a slide plays, and turns slides into group entries and back. A chosen file passes
 * through a wait for its slide first, and only a choice that still stands when the file is there
 * goes on to be written. The writes share one path: typed edits are stored, the main process makes
 * the change, and the open playlist is read again. The waits live outside this closure, so they
 * are shared by whoever else uses the same slot.
 */
import { SLIDE_AUDIO_COPY } from '../../../../../../shared/customer-copy/playlists';
import { isInFlight } from '../../../../../../shared/files/file-status';
import { reasonOf } from '../../../../../../shared/log';
import { showToast } from '../../../../window/toasts/toasts';
import { NOTICES } from '../../copy';
import type { PickedFile } from '../picker-request';
import type { PlaylistsApi } from '../ports';
import type { PlaylistsActions } from '../state';
import { bedWaits, mediaWaits, type SlotWaits } from './slot-waits';

export interface MediaPickPorts extends Pick<PlaylistsActions, 'flushSlideEdits' | 'refreshEditor'> {
  readonly api: PlaylistsApi;
}

export type MediaPicks = Pick<
  PlaylistsActions,
  | 'addAudio'
  | 'changeMedia'
  | 'awaitSlideshowBed'
  | 'removeAudioFromSlide'
  | 'convertSlideToGroupEntry'
  | 'convertGroupEntryToSlide'
>;

const WAIT_MS = 120_000;

/**
 * What a slide plays is exchanged, and a slide becomes another kind. A chosen file may still have to come: it is waited for,
 * also while the operator works elsewhere, until another one is chosen for the same place.
 */
export function createMediaPicks({ api, flushSlideEdits, refreshEditor }: MediaPickPorts): MediaPicks {
  const { playlists, downloadManager } = api;

  // False means that there is nothing to wait for: the file is downloaded, or its status is
  // unknown or couldn't be read, and the choice goes on at once. A file that isn't in flight is
  // waited for only if the choice brings a download to start it.
  async function isOnItsWay({ fileId, download }: PickedFile): Promise<boolean> {
    const statuses = await downloadManager.checkFilesStatus([fileId]).catch(() => null);
    const file = statuses?.[fileId];
    if (!file || file.isDownloaded) return false;
    return isInFlight(file.status) || download !== undefined;
  }

  /** Whether the file is here, or is as good as here, and still the one that is wanted. */
  async function arrives(waits: SlotWaits, slideId: string, file: PickedFile, failure: string): Promise<boolean> {
    // Armed before the first await, so that the order of the choices decides and not the order in
    // which their files land.
    const settle = waits.arm(slideId, file);
    try {
      if (await isOnItsWay(file)) {
        await file.download?.();
        await downloadManager.waitForDownload(file.fileId, WAIT_MS);
      }
      return settle();
    } catch {
      // A choice that was superseded fails in silence: the operator has already chosen something
      // else.
      if (settle()) showToast('error', failure);
      return false;
    }
  }

  /** Typed settings are stored first: the change reads the slide as it is stored. */
  async function change(run: () => Promise<unknown>): Promise<void> {
    await flushSlideEdits();
    await run();
    // Not reached when the change is refused: the failure goes to the caller, and the rows stay as
    // they were.
    await refreshEditor();
  }

  return {
    async addAudio(slideId, file) {
      if (!(await arrives(mediaWaits, slideId, file, NOTICES.audioDownloadFailed))) return;
      await change(() => playlists.rearrangeSlideToAudio({ slideId, audioFileId: file.fileId })).catch(() =>
        showToast('error', SLIDE_AUDIO_COPY.addFailed),
      );
    },
    async changeMedia(slideId, pick) {
      // Nothing has to come for a colour, but a file chosen earlier would replace it on landing.
      if ('colour' in pick) mediaWaits.supersede(slideId);
      else if (!(await arrives(mediaWaits, slideId, pick, NOTICES.mediaDownloadFailed))) return;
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
    // Only waits and answers; storing the bed is left to the caller. Its slot is separate, so it
    // doesn't end a wait for the slide's own media.
    awaitSlideshowBed: (slideId, file) => arrives(bedWaits, slideId, file, SLIDE_AUDIO_COPY.addFailed),
    async removeAudioFromSlide(slideId) {
      // Audio that is still on its way would otherwise be added again after the removal.
      mediaWaits.supersede(slideId);
      await change(() => playlists.removeAudioFromSlide(slideId)).then(
        () => showToast('success', SLIDE_AUDIO_COPY.removed),
        () => showToast('error', SLIDE_AUDIO_COPY.removeFailed),
      );
    },
    // Unlike the changes above, these two show no toast: a refusal rejects, and the caller has to
    // handle it.
    convertSlideToGroupEntry: (slideId, audioSlot) =>
      change(() => playlists.convertSlideToGroupEntry({ slideId, audioSlot })),
    convertGroupEntryToSlide: (slideId) => change(() => playlists.convertGroupEntryToSlide(slideId)),
  };
}
