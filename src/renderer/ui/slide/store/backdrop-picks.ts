import type { CorvaneAPI } from '../../../../preload/corvane-api';
import { isInFlight } from '../../../../shared/files/file-status';
import type { SlideRow } from '../../../../shared/playlists/editor/slide-row';
import {
  BACKGROUND_NONE,
  type BackgroundValue,
  colourBackground,
  fileBackground,
  normaliseHex,
} from '../../../../shared/slides/look/background-value';
import { backdropWaits, type PickedItem } from '../../playlists/editor';
import { createPendingSlideTracker } from '../../shell/downloads/requests/pending-slides';
import { showToast } from '../../shell/toasts/toasts';
import { NOTICES } from '../copy';
import { backdropCells } from '../facts/backdrop';
import type { SlideForms } from './slide-forms';

/** What lies behind a slide is exchanged. */
export interface BackdropPicks {
  set(row: SlideRow, value: BackgroundValue): void;
  /** A chosen file shows at once, while it comes; one that can't come gives way to what was there before. */
  take(row: SlideRow, item: PickedItem, before: BackgroundValue): Promise<void>;
}

type Api = Pick<CorvaneAPI, 'downloadManager' | 'files' | 'on'>;

export function createBackdropPicks({ api, forms }: { readonly api: Api; readonly forms: SlideForms }): BackdropPicks {
  function set(row: SlideRow, value: BackgroundValue): void {
    backdropWaits.supersede(row.id);
    forms.change(row.id, backdropCells(value, row));
  }

  return {
    set,
    async take(row, item, before) {
      if (item.type === 'color') {
        const colour = normaliseHex(item.colour);
        set(row, colour ? colourBackground(colour) : BACKGROUND_NONE);
        if (item.text) forms.change(row.id, item.text);
        return;
      }
      if (item.type === 'audio') return;
      set(row, fileBackground(item.type, item.fileId, before));
      const settle = backdropWaits.arm(row.id, item);
      const hasFailed = await arrival(api, item);
      if (!settle() || !hasFailed) return;
      set(row, before);
      showToast('error', NOTICES.backgroundFailed);
    },
  };
}

/** Waits until a file is here, or isn't coming; answers whether it has failed. A network that is away is no failure. */
async function arrival(
  { downloadManager, files, on }: Api,
  { fileId, download }: { readonly fileId: string; readonly download?: () => Promise<void> },
): Promise<boolean> {
  let end: () => void = () => undefined;
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  const tracker = createPendingSlideTracker<null>({ on, add: () => end(), drop: () => end() });
  const stop = tracker.subscribe();
  tracker.register(fileId, null);
  try {
    await download?.();
    const known = await downloadManager.checkFilesStatus([fileId]).catch(() => null);
    if (isInFlight(known?.[fileId]?.status)) await ended;
    return (await files.getById(fileId).catch(() => null))?.status === 'failed';
  } catch {
    // It couldn't even be asked for.
    return true;
  } finally {
    stop();
  }
}
