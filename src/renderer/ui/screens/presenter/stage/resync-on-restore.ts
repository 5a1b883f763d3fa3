import type { LocalEngineClient } from '../../../../../engine/clients/local-engine-client';

/** Leaves the stage alone while its window is hidden, and puts it back in its place when it is seen again. */
export function resyncOnRestore(
  page: Pick<Document, 'hidden' | 'addEventListener' | 'removeEventListener'>,
  client: Pick<LocalEngineClient, 'suspendFollow' | 'resumeFollow' | 'resyncFromLastState'>,
): () => void {
  async function onChange() {
    if (page.hidden) {
      client.suspendFollow();
      return;
    }
    await client.resyncFromLastState();
    if (!page.hidden) client.resumeFollow();
  }

  if (page.hidden) client.suspendFollow();
  page.addEventListener('visibilitychange', onChange);
  return () => page.removeEventListener('visibilitychange', onChange);
}
