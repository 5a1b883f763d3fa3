/** A stem file, read a range at a time: a song is never held in memory whole. */
export interface ByteSource {
  /** The whole file's length in bytes. */
  readonly size: number;
  /** The `length` bytes from `offset` on, or fewer where the file ends first. */
  read(offset: number, length: number): Promise<Uint8Array>;
}

/** A stem file that can't be read; its message says why, for the log. */
export class StemFileError extends Error {
  override readonly name = 'StemFileError';
}
