import type { Stats } from 'node:fs';
import type { FileHandle } from 'node:fs/promises';
import { Readable } from 'node:stream';
import type { MediaResponse } from '../types';
import { type ByteRange, readByteRange } from './byte-range';
import { type OpenedFile, openOnce } from './open-files';

/** Large enough that a fast disk is the limit, small enough that a slow one gives the first part soon. */
const READ_BYTES = 512 * 1024;

/** Answers with a file or the asked part of it, read as the page takes it; 404 when there is no such file. */
export async function respondWithFile(
  path: string,
  type: string,
  headers: Readonly<Record<string, string>>,
  open: (path: string) => Promise<OpenedFile | null> = openOnce,
): Promise<MediaResponse> {
  const file = await open(path);
  if (!file) return { status: 404, headers: {}, body: null };
  try {
    const answer = await readAnswer(file, type, headers);
    if (!(answer.body instanceof Readable)) await file.release();
    return answer;
  } catch (failure) {
    await file.release({ failed: true });
    throw failure;
  }
}

async function readAnswer(
  file: OpenedFile,
  type: string,
  headers: Readonly<Record<string, string>>,
): Promise<MediaResponse> {
  const stats = await file.handle.stat();
  const response = stats.isFile() ? responseTo(headers, stats, type) : { status: 404, headers: {}, part: null };
  const { part, ...head } = response;
  const length = part ? part.end - part.start + 1 : 0;
  if (part && length > READ_BYTES) {
    // A file's own stream closes it when the page has enough.
    let failed = false;
    const parts = readParts(file.handle, part, () => {
      failed = true;
    });
    const body = Readable.from(parts, { objectMode: false, highWaterMark: READ_BYTES });
    // A page that has enough ends the stream with an error, too.
    body.once('close', () => void file.release({ failed }));
    return { ...head, body };
  }
  // One read answers most requests sooner than a stream is set up.
  return { ...head, body: part && (await readPart(file.handle, part.start, length)) };
}

async function* readParts(handle: FileHandle, { start, end }: ByteRange, onFailed: () => void) {
  for (let at = start; at <= end; at += READ_BYTES) {
    yield await readPart(handle, at, Math.min(READ_BYTES, end + 1 - at)).catch((failure: unknown) => {
      onFailed();
      throw failure;
    });
  }
}

async function readPart(handle: FileHandle, start: number, length: number): Promise<Buffer> {
  const bytes = Buffer.allocUnsafe(length);
  const { bytesRead } = await handle.read(bytes, 0, length, start);
  if (bytesRead < length) throw new Error('The file became shorter while it was read');
  return bytes;
}

function responseTo(
  headers: Readonly<Record<string, string>>,
  { size, mtimeMs }: Stats,
  type: string,
): { status: number; headers: Record<string, string>; part: ByteRange | null } {
  const tag = `"${size.toString(36)}-${Math.round(mtimeMs).toString(36)}"`;
  const common = { 'content-type': type, 'accept-ranges': 'bytes', 'cache-control': 'no-store', etag: tag };
  if (headers['if-none-match'] === tag) return { status: 304, headers: common, part: null };

  // A part of what the file was before it changed doesn't fit the new one.
  const stillFits = headers['if-range'] === undefined || headers['if-range'] === tag;
  const range = stillFits ? readByteRange(headers.range, size) : null;
  if (range === 'unsatisfiable') {
    return { status: 416, headers: { 'content-range': `bytes */${size}` }, part: null };
  }
  const part = range ?? { start: 0, end: size - 1 };
  const length = { ...common, 'content-length': String(part.end - part.start + 1) };
  if (!range) return { status: 200, headers: length, part: size > 0 ? part : null };
  return { status: 206, headers: { ...length, 'content-range': `bytes ${part.start}-${part.end}/${size}` }, part };
}
