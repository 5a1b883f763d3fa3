import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { type FileHandle, open, stat } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

/** The file's SHA-256 in lower-case hexadecimal; never more than a piece of the file is held. */
export async function sha256OfFile(path: string): Promise<string> {
  const hash = createHash('sha256');
  await pipeline(createReadStream(path), hash);
  return hash.digest('hex');
}

/** Exactly `length` bytes from the start of the file, with zeros past its end. */
export async function readHead(path: string, length: number): Promise<Uint8Array> {
  const head = Buffer.alloc(length);
  await withFile(path, (file) => fill(head, file, 0));
  return head;
}

export interface ReadableBytes {
  readonly size: number;
  /** Answers fewer bytes where the file ends first. */
  read(offset: number, length: number): Promise<Uint8Array>;
}

/** Opens the file for as long as it is used. */
export const withBytes = <Answer>(path: string, use: (source: ReadableBytes) => Promise<Answer>): Promise<Answer> =>
  withFile(path, async (file) => {
    const { size } = await file.stat();
    return use({
      size,
      async read(offset, length) {
        const bytes = Buffer.alloc(Math.min(length, Math.max(0, size - offset)));
        return bytes.subarray(0, await fill(bytes, file, offset));
      },
    });
  });

/** Byte offsets, both inclusive. */
export interface ByteRange {
  readonly start: number;
  readonly end: number;
}

/** The file, or the range of it, to be read while it is sent, so that a large one is never held. */
export async function uploadSource(
  path: string,
  range?: ByteRange,
): Promise<{ readonly size: number; open(): AsyncIterable<Uint8Array> }> {
  const { size } = await stat(path);
  if (range && range.end >= size) throw new Error('the file is shorter than the part being uploaded');
  const { start, end } = range ?? { start: 0, end: size - 1 };
  // An empty file has no last byte to read to.
  return {
    size: end - start + 1,
    open: () => (end < start ? Readable.from([]) : createReadStream(path, { start, end })),
  };
}

export async function withFile<T>(path: string, use: (file: FileHandle) => Promise<T>, flags = 'r'): Promise<T> {
  const file = await open(path, flags);
  try {
    return await use(file);
  } finally {
    await file.close();
  }
}

/** Reads until the buffer is full or the file ends, since one read may give less; answers the bytes held. */
export async function fill(buffer: Buffer, file: FileHandle, position: number): Promise<number> {
  let held = 0;
  while (held < buffer.length) {
    const { bytesRead } = await file.read(buffer, held, buffer.length - held, position + held);
    if (bytesRead === 0) break;
    held += bytesRead;
  }
  return held;
}
