import { latest } from '../../../../window/tools/latest';
import type { PlaylistsApi } from '../ports';
import { isLive, type PlaylistsData } from '../state';

/** Asks how the stored playlist differs from the one on air, after whatever may have changed either. */
export function createLiveDiff({ playback }: PlaylistsApi, { getState, setState }: PlaylistsData): () => Promise<void> {
  const ask = latest();
  return async () => {
    const isOpen = ask();
    const answer = isLive(getState()) ? await playback.diffAgainstSnapshot().catch(() => null) : null;
    const liveDiff = answer?.success ? answer : null;
    if (isOpen() && liveDiff !== getState().liveDiff) setState({ liveDiff });
  };
}
