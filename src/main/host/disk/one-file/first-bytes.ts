import { closeSync, openSync, readSync } from 'node:fs';

/** Up to `count` bytes from the start of a file; null for an empty one. */
export function readFirstBytes(path: string, count: number): Buffer | null {
  const file = openSync(path, 'r');
  try {
    const bytes = Buffer.alloc(count);
    const read = readSync(file, bytes, 0, count, 0);
    return read > 0 ? bytes.subarray(0, read) : null;
  } finally {
    closeSync(file);
  }
}
