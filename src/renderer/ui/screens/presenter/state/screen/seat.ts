import type { Unsubscribe } from '../../../../../../shared/ipc/surfaces';
import type { PlaybackStore } from '../playback-store';
import { isFullPlaybackActive } from '../selectors';

/** What is kept in this storage outlives the page, and the browser. */
const KEY = 'presenter';

/**
 * A page that has crashed comes back while its service goes on, and so does the presenter, if it was open, or the picture
 * that filled the screen: in the mini player a clicker would do nothing, and the room might see another screen.
 */
export function keepSeat(store: PlaybackStore, storage: Pick<Storage, 'getItem' | 'setItem'>): Unsubscribe {
  let kept = storage.getItem(KEY);
  let isBack = false;

  function follow(): void {
    const { snapshot, mode } = store.getState();
    if (!snapshot) return;
    const seat = (inMode: typeof mode) => `${snapshot.sessionId} ${inMode}`;
    if (!isBack) {
      isBack = true;
      const wasPresenting = kept === seat('presentation');
      if (wasPresenting || kept === seat('controller')) store.returnToFull();
      if (wasPresenting) store.enterPresentation();
    }
    const now = isFullPlaybackActive(store.getState()) ? seat(store.getState().mode) : '';
    if (now !== kept) storage.setItem(KEY, now);
    kept = now;
  }

  return store.subscribe(follow);
}
