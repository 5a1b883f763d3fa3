import { sep } from 'node:path';

/** Where the application puts files of the operator's own, and nobody else does. */
export interface OwnMediaFolders {
  readonly copies: string;
  /** For what it fetches from their account. */
  readonly pulled: string;
}

/** What the application holds of a file of the operator's own; of an `original`, which lies anywhere else, nothing. */
export type Holding = 'original' | 'copy' | 'pulled';

export function holdingOf(
  { localPath }: { readonly localPath: string | null },
  { copies, pulled }: OwnMediaFolders,
): Holding {
  if (localPath?.startsWith(copies + sep)) return 'copy';
  return localPath?.startsWith(pulled + sep) ? 'pulled' : 'original';
}
