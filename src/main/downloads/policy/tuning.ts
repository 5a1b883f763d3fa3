/** How the download queue paces itself. */
export const DOWNLOAD_DEFAULTS = {
  /** Transfers at once while the next file is large, or its size isn't known. */
  maxConcurrent: 2,
  /** A small file's time is mostly the wait for its first byte. */
  maxConcurrentSmall: 6,
  smallFileMaxBytes: 25 * 1024 * 1024,
  /** So a file is tried four times at most. */
  maxRetries: 3,
  retryDelayMs: 5000,
  progressThrottleMs: 250,
  /** How often a returning network brings back a file that the network failed. */
  maxNetworkRetryResets: 2,
  /** A removed file's preview goes then. */
  previewGraceDays: 30,
  waitTimeoutMs: 60_000,
  /** How long a run of replacements waits for one file. */
  redownloadRowTimeoutMs: 600_000,
} as const;

export type DownloadTuning = Readonly<Record<keyof typeof DOWNLOAD_DEFAULTS, number>>;

export function mayStartTransfer(running: number, nextBytes: number | null, tuning: DownloadTuning): boolean {
  return running < (isSmallFile(nextBytes, tuning) ? tuning.maxConcurrentSmall : tuning.maxConcurrent);
}

/** A size of 0 is one that the catalogue doesn't tell. */
export function isSmallFile(
  bytes: number | null,
  { smallFileMaxBytes }: Pick<DownloadTuning, 'smallFileMaxBytes'>,
): boolean {
  return bytes !== null && bytes > 0 && bytes <= smallFileMaxBytes;
}
