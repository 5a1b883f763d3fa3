import type { Unsubscribe } from '../../../../../../shared/ipc/surfaces';
import { reasonOf } from '../../../../../../shared/log';
import { runningOrder } from '../../../../../../shared/playlists/editor/running-order';
import { storing } from '../../../../window/leaving/leaving';
import { type SlideSessionEnd, slideSessionEndPort } from '../../../../window/ports/slide-session-end-port';
import { slideSessionSaves } from '../../facts/slide-session-saves';
import type { StoreContext } from '../context';
import { tellNotSaved } from '../pending-edits';
import type { PlaylistsActions } from '../state';

/** The main process stores a level of its own as a slide leaves the air. */
const SETTLED_MS = 350;

/** Stores what was moved while a slide of the open playlist played on its own, until what it answers is called. */
export function followSlideSessions(
  { api, data, log }: StoreContext,
  { refreshEditor, slideColumnsWritten }: Pick<PlaylistsActions, 'refreshEditor' | 'slideColumnsWritten'>,
): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function save(end: SlideSessionEnd): Promise<void> {
    const { slideId } = end;
    const { columns, song } = slideSessionSaves(end);
    if (!columns && !song) return;
    try {
      if (song) await api.playlists.changeSong({ slideId, change: song });
      if (columns) await api.playlists.updateSlide({ slideId, data: { ...columns } });
    } catch (failure) {
      log.warn('playlists.slide-session.write-back-failed', { reason: reasonOf(failure) });
      return void tellNotSaved(failure);
    }
    if (columns) slideColumnsWritten(slideId, { ...columns });
    await refreshEditor();
  }

  const stop = slideSessionEndPort.register((end) => {
    if (!runningOrder(data.getState().slides).row(end.slideId)) return;
    clearTimeout(timer);
    timer = setTimeout(() => void refreshEditor(), SETTLED_MS);
    void storing(save(end));
  });
  return () => {
    stop();
    clearTimeout(timer);
  };
}
