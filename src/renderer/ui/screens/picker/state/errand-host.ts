import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import type { PickerErrand } from '../../playlists/editor';
import type { PickerHost } from './host';
import type { ServiceMusic } from './service-music';

export interface ErrandPorts {
  readonly api: Pick<CorvaneAPI, 'downloadManager'>;
  readonly music: Pick<ServiceMusic, 'download'>;
  readonly title: string | null;
  readonly errand: PickerErrand;
  readonly mediaChanged: () => void;
  readonly close: () => void;
}

/** A choice for something that is there already: whoever has asked is told, and may have to wait for a file. */
export function createErrandHost({ api, music, title, errand, mediaChanged, close }: ErrandPorts): PickerHost {
  const { types, onSelect, onSong, onServiceMusic, onSlideshow } = errand;
  return {
    title,
    types,
    sources: errand.sources ?? null,
    opensDownloads: errand.opensDownloads ?? false,
    addsSlides: false,
    allowsText: errand.allowText ?? false,
    inSlideshow: false,
    musicSelection: errand.serviceMusicSelection ?? null,
    async takeFiles([file]) {
      if (file) onSelect({ type: file.kind, fileId: file.fileId, title: file.title });
    },
    async takeStock({ type, fileId, title: name, told }) {
      onSelect({
        type,
        fileId,
        title: name,
        download: async () => void (await api.downloadManager.queueStockDownload(told)),
      });
    },
    takeColour: async ({ colour, text }) => onSelect({ type: 'color', colour, text }),
    ...(onSong && { takeSong: async (fileId, arrangementId) => onSong(fileId, arrangementId) }),
    ...(onServiceMusic && {
      async takeMusic(selection) {
        void music.download(selection);
        onServiceMusic(selection);
      },
    }),
    ...(onSlideshow && { takeSlideshow: async () => onSlideshow() }),
    mediaChanged,
    close,
  };
}
