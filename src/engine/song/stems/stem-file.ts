import type { Planes } from '../planes';

/**
 * A stem that can be read anywhere, without ever being decoded from end to end. Frames are the recording's own: frame 0
 * is its first, whatever an encoder put before it.
 */
export interface StemFile {
  readonly sampleRate: number;
  readonly channelCount: number;
  /** The recording's length in frames. */
  readonly length: number;
  /**
   * Exactly `count` frames from `start` on, which may be negative: outside the recording there is silence. Rejects with a
   * `StemFileError` or with the source's own failure, and can be asked again.
   */
  read(start: number, count: number): Promise<Planes>;
  /** Every read that isn't over fails, and every later one. */
  close(): void;
}

/** The part of a run of frames that lies inside a recording; null when none does. */
export function recordedPart({ length }: { length: number }, start: number, count: number) {
  const from = Math.max(0, start);
  const to = Math.min(start + count, length);
  return to > from ? { from, to } : null;
}
