/*
 * Turns the callbacks of an errand into the host that takes the picker's choices. Files, stock and
 * colours all end in onSelect, while songs, service music and a slideshow get a method only where
 * the errand brings a callback for them. What the errand leaves open becomes null or false here.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { type Log, reasonOf } from '../../../../../shared/log';
import { showToast } from '../../../window/toasts/toasts';
import type { PickerErrand } from '../../playlists/editor';
import { NOTICES } from '../copy';
import { endDraft } from './drafts';
import type { PickerHost } from './host';
import type { ServiceMusic } from './service-music';

export interface ErrandPorts {
  readonly api: Pick<CorvaneAPI, 'downloadManager'>;
  readonly music: Pick<ServiceMusic, 'download'>;
  readonly title: string | null;
  readonly errand: PickerErrand;
  readonly mediaChanged: () => void;
  readonly close: () => void;
  readonly log: Pick<Log, 'warn'>;
}

/** A choice for something that is there already. Whoever has asked is told at once: its file may still be on its way. */
export function createErrandHost({ api, music, title, errand, mediaChanged, close, log }: ErrandPorts): PickerHost {
  const { types, onSelect, onSong, onServiceMusic, onSlideshow } = errand;
  return {
    title,
    types,
    sources: errand.sources ?? null,
    opensDownloads: errand.opensDownloads ?? false,
    addsSlides: false,
    allowText: errand.allowText ?? false,
    inSlideshow: false,
    serviceMusicSelection: errand.serviceMusicSelection ?? null,
    // Of several files only the first is handed over; an empty list does nothing.
    async takeFiles([file]) {
      if (file) onSelect(file);
    },
    async takeStock({ type, fileId, title: name, told }) {
      try {
        // This is awaited before the choice is told: if the queue rejects, the errand hears of no
        // file and the toast is all that happens.
        await api.downloadManager.queueStockDownload(told);
      } catch (error) {
        log.warn('playlists.picker.add-failed', { message: NOTICES.stockFailed, reason: reasonOf(error) });
        return void showToast('error', NOTICES.stockFailed);
      }
      onSelect({ type, fileId, title: name });
    },
    async takeColour({ colour, text, draft }) {
      onSelect({ type: 'color', colour, text });
      // Words that were handed over are done with as a draft; a colour without words leaves the
      // stored ones alone.
      if (text) endDraft(draft);
    },
    ...(onSong && { takeSong: async (fileId, arrangementId) => onSong(fileId, arrangementId) }),
    ...(onServiceMusic && {
      async takeMusic(selection) {
        // Not awaited, so the errand has its selection while tracks are still coming.
        void music.download(selection);
        onServiceMusic(selection);
      },
    }),
    ...(onSlideshow && { takeSlideshow: async () => onSlideshow() }),
    mediaChanged,
    close,
  };
}
