import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';

/** How a download ended that brought nothing. */
export type PendingEnding = 'failed' | 'content-removed' | 'cancelled';

/** What is to be done with a file once its download has ended: any number of slots may wait for one file. */
export interface PendingSlideTracker<Slot> {
  /** Answers what takes this slot back, which in turn answers whether it still waited. */
  register(fileId: string, slot: Slot): () => boolean;
  has(fileId: string): boolean;
  subscribe(): Unsubscribe;
}

export function createPendingSlideTracker<Slot>({
  on,
  add,
  drop,
}: {
  readonly on: CorvaneAPI['on'];
  readonly add: (fileId: string, slot: Slot) => void;
  readonly drop: (fileId: string, slot: Slot, ending: PendingEnding) => void;
}): PendingSlideTracker<Slot> {
  const waiting = new Set<{ readonly fileId: string; readonly slot: Slot }>();
  const of = (wanted: string) => [...waiting].filter(({ fileId }) => fileId === wanted);

  /** They are out before anything is done with them: told twice, a download adds once. */
  function take(fileId: string): readonly Slot[] {
    const taken = of(fileId);
    for (const one of taken) waiting.delete(one);
    return taken.map(({ slot }) => slot);
  }

  function dropAll(fileId: string, ending: PendingEnding): void {
    for (const slot of take(fileId)) drop(fileId, slot, ending);
  }

  return {
    register(fileId, slot) {
      const one = { fileId, slot };
      waiting.add(one);
      return () => waiting.delete(one);
    },
    has: (fileId) => of(fileId).length > 0,
    subscribe() {
      const stops = [
        on('download-manager:download-complete', ({ fileId }) => {
          for (const slot of take(fileId)) add(fileId, slot);
        }),
        on('download-manager:download-failed', ({ fileId, willRetry, contentRemoved }) => {
          if (!willRetry) dropAll(fileId, contentRemoved ? 'content-removed' : 'failed');
        }),
        on('download-manager:download-cancelled', ({ fileId }) => dropAll(fileId, 'cancelled')),
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
