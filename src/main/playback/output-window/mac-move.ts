import type { Timers } from '../session/ports/session-ports';
import type { Bounds, DisplayRecord } from './displays/display';
import type { NativeOutputWindow } from './output-window';

export interface MacMove {
  readonly window: NativeOutputWindow;
  /** Asked at every try: the display may change its place meanwhile. */
  readonly target: () => DisplayRecord;
  readonly displayIdOf: (bounds: Bounds) => number;
  readonly timers: Pick<Timers, 'after'>;
  /** The window fills a display again: the target, or after all tries the one it is on. */
  readonly onSettled: (arrived: boolean) => void;
}

const MAC_LEAVE_FULLSCREEN_FAILSAFE_MS = 1500;
export const MAC_MOVE_TRIES = 15;
const RETRY_MS = 100;

/**
 * Places a window that is about to leave full screen: macOS pins it to its display until then, and may not move it at
 * the first try. Answers how to stop.
 */
export function placeOnMac({ window, target, displayIdOf, timers, onSettled }: MacMove): () => void {
  let tries = 0;
  let stopWaiting = timers.after(MAC_LEAVE_FULLSCREEN_FAILSAFE_MS, begin);
  const stopListening = window.on('leave-full-screen', begin);

  function stop(): void {
    stopWaiting();
    stopListening();
  }

  function begin(): void {
    stop();
    place();
  }

  function place(): void {
    tries += 1;
    const { id, bounds } = target();
    window.setBounds(bounds);
    const arrived = displayIdOf(window.getBounds()) === id;
    if (!arrived && tries < MAC_MOVE_TRIES) {
      stopWaiting = timers.after(RETRY_MS, place);
      return;
    }
    window.setFullScreen(true);
    onSettled(arrived);
  }

  return stop;
}
