/** What a window opens its audio graph with: a larger buffer where the smallest one crackles, for a little delay. */
export function bufferingOptions(extraBuffering: boolean): AudioContextOptions {
  return extraBuffering ? { latencyHint: 'playback' } : {};
}
