import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { createPendingSlideTracker, type PendingEnding } from './pending-slides';

/**
 * Asks for a file and waits until its download has ended, however long the network is away meanwhile. `ask` answers whether the
 * file is here already; when it fails, so does the wait.
 */
export async function fileArrival(
  on: CorvaneAPI['on'],
  fileId: string,
  ask: () => Promise<boolean>,
): Promise<'here' | PendingEnding> {
  let end: (ending: 'here' | PendingEnding) => void = () => undefined;
  const ended = new Promise<'here' | PendingEnding>((resolve) => {
    end = resolve;
  });
  const tracker = createPendingSlideTracker<null>({
    on,
    add: () => end('here'),
    drop: (_, _slot, ending) => end(ending),
  });
  tracker.register(fileId, null);
  // Before anything is asked: a small file lands sooner than the answer.
  const stop = tracker.subscribe();
  try {
    return (await ask()) ? 'here' : await ended;
  } finally {
    stop();
  }
}
