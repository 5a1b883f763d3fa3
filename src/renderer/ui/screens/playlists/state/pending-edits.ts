import { notSavedSentence } from '../../../../../shared/customer-copy/not-saved';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import { askToLose, type Keeper } from '../../../window/leaving/leaving';
import { showToast } from '../../../window/toasts/toasts';
import type { EditHolder } from './state';

/** Everybody who holds edits that aren't stored yet. */
export interface PendingEdits extends Keeper {
  hold(holder: EditHolder): Unsubscribe;
  /** One that fails keeps none of the others back, and whoever asked goes on: the operator has been told. */
  flush(): Promise<void>;
  drop(slideId: string): void;
}

export function createPendingEdits(): PendingEdits {
  const holders = new Set<EditHolder>();
  async function flush(): Promise<void> {
    const written = await Promise.allSettled([...holders].map((holder) => holder.flush()));
    const failed = written.find((one) => one.status === 'rejected');
    if (failed) tellNotSaved(failed.reason);
  }
  const holds = () => [...holders].some((holder) => holder.holds());

  return {
    hold(holder) {
      holders.add(holder);
      return () => void holders.delete(holder);
    },
    flush,
    holds,
    async settle() {
      await flush();
      return !holds() || askToLose();
    },
    drop(slideId) {
      for (const holder of holders) holder.drop(slideId);
    },
  };
}

/** Once, however many writes were refused together. */
export const tellNotSaved = (failure?: unknown) =>
  showToast('error', notSavedSentence(failure), { id: 'change-not-saved' });
