export const AUDIO_BUFFERING_KEY = 'audio.extraBuffering';

/** On only when exactly true is stored: larger buffers cost every window some delay. */
export function readExtraBuffering(stored: unknown): boolean {
  return stored === true;
}
