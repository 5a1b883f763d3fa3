import { useEffect, useRef } from 'react';

export interface CacheRecovery {
  readonly fileId: string | null | undefined;
  /** Has the broken clip deleted, and answers a new address for it. */
  readonly recover?: ((fileId: string) => Promise<string | null>) | undefined;
  readonly onRecovered?: ((address: string) => void) | undefined;
}

/**
 * What to do when a preview from the cache on this disk can't be played: once for each address, the clip is made anew. A
 * streamed preview has no such clip, so it has no such remedy. `src` is the address as it was set.
 */
export function useCorruptCacheRecovery(
  src: string | null | undefined,
  { fileId, recover, onRecovered }: CacheRecovery,
): (() => void) | undefined {
  const tried = useRef<string | null>(null);
  useEffect(() => {
    if (!src) tried.current = null;
  }, [src]);
  if (!src?.startsWith('file:') || !recover || !fileId) return undefined;
  return () => {
    if (tried.current === src) return;
    tried.current = src;
    recover(fileId).then(
      (address) => address && onRecovered?.(address),
      () => undefined,
    );
  };
}
