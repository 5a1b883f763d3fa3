/** Where the bytes of a file are, in the words that its stored row holds. */
export const FILE_STATUSES = [
  'pending',
  'downloading',
  'completed',
  'failed',
  'paused',
  'cancelled',
  'removed',
] as const;

export type FileStatus = (typeof FILE_STATUSES)[number];

/** The bytes are on their way: not usable yet, and nothing needs the operator. */
export const IN_FLIGHT_FILE_STATUSES = ['pending', 'downloading', 'paused'] as const satisfies readonly FileStatus[];

export function isInFlight(status: string | null | undefined): boolean {
  return IN_FLIGHT_FILE_STATUSES.some((inFlight) => inFlight === status);
}

/** The same without a paused one, which stays away until somebody starts it again. */
export const isArriving = ({ status }: { readonly status: string | null }): boolean =>
  status === 'pending' || status === 'downloading';

/** Neither here nor on its way: nothing fetches such a file any more. */
export const isAway = ({ status }: { readonly status: string | null }): boolean =>
  status === 'failed' || status === 'cancelled' || status === 'removed';

/** Stored as the error of a completed file whose bytes a check found gone; stored rows depend on the exact text. */
export const MISSING_FROM_DISK_REASON = 'File missing from disk — detected during validation';

export interface HeldFile {
  readonly status: string | null;
  readonly errorMessage?: string | null;
  /** The operator's own file. */
  readonly userMedia?: boolean;
}

/** Whether the file's bytes were ever on this computer: one that never was wasn't downloaded, rather than lost. */
export function wasOnDisk(file: HeldFile | null): boolean {
  if (!file) return false;
  if (file.userMedia || file.status === 'completed') return true;
  return file.status === 'failed' && file.errorMessage === MISSING_FROM_DISK_REASON;
}

/** Whether a file's card shows its type, size, resolution and length. */
export function hasFileFacts(status: string | null | undefined, userMedia: boolean): boolean {
  return userMedia || status === 'completed' || isInFlight(status);
}
