import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { isInFlight } from '../../../../../shared/files/file-status';
import {
  BACKGROUND_NONE,
  type BackgroundValue,
  colourBackground,
  fileBackground,
  normaliseHex,
} from '../../../../../shared/slides/look/background-value';
import type { TextOverlay } from '../../../../../shared/slides/look/text-overlay';
import { fileArrival } from '../../../window/downloads/requests/file-arrival';
import { showToast } from '../../../window/toasts/toasts';
import type { PickedItem, SlotWaits } from '../../playlists/editor';
import { NOTICES } from '../copy';

/** What lies behind a slide, or is seen while a pad plays, is exchanged. */
export interface BackdropPicks<Place> {
  set(place: Place, value: BackgroundValue): void;
  /** A chosen file shows at once, while it comes; one that can't come gives way to what was there before. */
  take(place: Place, item: PickedItem, before: BackgroundValue): Promise<void>;
}

type Api = Pick<CorvaneAPI, 'downloadManager' | 'files' | 'on'>;

export interface BackdropPickPorts<Place extends { readonly id: string }> {
  readonly api: Api;
  readonly waits: SlotWaits;
  /** Words come with a colour that they were written on. */
  readonly put: (place: Place, value: BackgroundValue, words?: TextOverlay | null) => void;
}

export function createBackdropPicks<Place extends { readonly id: string }>({
  api,
  waits,
  put,
}: BackdropPickPorts<Place>): BackdropPicks<Place> {
  function set(place: Place, value: BackgroundValue, words?: TextOverlay | null): void {
    waits.supersede(place.id);
    put(place, value, words);
  }

  return {
    set,
    async take(place, item, before) {
      if (item.type === 'color') {
        const colour = normaliseHex(item.colour);
        set(place, colour ? colourBackground(colour) : BACKGROUND_NONE, item.text);
        return;
      }
      if (item.type === 'audio') return;
      set(place, fileBackground(item.type, item.fileId, before));
      const settle = waits.arm(place.id, item);
      const hasFailed = await fails(api, item);
      if (!settle() || !hasFailed) return;
      set(place, before);
      showToast('error', NOTICES.backgroundFailed);
    },
  };
}

/** Waits until a file is here, or isn't coming; answers whether it has failed. A network that is away is no failure. */
async function fails(
  { downloadManager, files, on }: Api,
  { fileId, download }: { readonly fileId: string; readonly download?: () => Promise<void> },
): Promise<boolean> {
  try {
    await fileArrival(on, fileId, async () => {
      await download?.();
      const known = await downloadManager.checkFilesStatus([fileId]).catch(() => null);
      return !isInFlight(known?.[fileId]?.status);
    });
    return (await files.getById(fileId).catch(() => null))?.status === 'failed';
  } catch {
    // It couldn't even be asked for.
    return true;
  }
}
