import { latest } from '../../../../window/tools/latest';
import type { StoreContext } from '../context';
import { isLive } from '../state';

/** Asks how the stored playlist differs from the one on air, after whatever may have changed either. */
export function createLiveDiff({ api, data: { getState, setState } }: StoreContext): () => Promise<void> {
  const ask = latest();
  return async () => {
    const isOpen = ask();
    const answer = isLive(getState()) ? await api.playback.diffAgainstSnapshot().catch(() => null) : null;
    const liveDiff = answer?.success ? answer : null;
    if (isOpen() && liveDiff !== getState().liveDiff) setState({ liveDiff });
  };
}
