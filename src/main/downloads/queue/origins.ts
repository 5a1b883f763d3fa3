/** Who asked for the transfers under way: a failure of one that nobody asked for raises no dialog. */
export interface Origins {
  /** Whoever asks aloud counts. */
  claim(fileId: string, origin: Origin): void;
  isSilent(fileId: string): boolean;
  release(fileId: string): void;
  move(fromFileId: string, toFileId: string): void;
}

export type Origin = 'silent' | 'loud';

export function createOrigins(): Origins {
  const claims = new Map<string, Origin>();
  const claim: Origins['claim'] = (fileId, origin) =>
    void claims.set(fileId, claims.get(fileId) === 'loud' ? 'loud' : origin);
  return {
    claim,
    isSilent: (fileId) => claims.get(fileId) === 'silent',
    release: (fileId) => void claims.delete(fileId),
    move(fromFileId, toFileId) {
      const origin = claims.get(fromFileId);
      claims.delete(fromFileId);
      if (origin) claim(toFileId, origin);
    },
  };
}
