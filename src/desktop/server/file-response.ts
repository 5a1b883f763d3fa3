import { constants, type Stats } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import type { MediaResponse } from '../types';
import { type ByteRange, readByteRange } from './byte-range';

/** Large enough that a fast disk is the limit, small enough that a slow one gives the first part soon. */
const READ_BYTES = 512 * 1024;

/** Answers with a file or the asked part of it, read as the page takes it; 404 when there is no such file. */
export async function respondWithFile(
  path: string,
  type: string,
  headers: Readonly<Record<string, string>>,
): Promise<MediaResponse> {
  const file = await openFile(path);
  if (!file) return { status: 404, headers: {}, body: null };
  const stats = await file.stat();
  const response = stats.isFile() ? responseTo(headers, stats, type) : { status: 404, headers: {}, part: null };
  const { part, ...head } = response;
  const length = part ? part.end - part.start + 1 : 0;
  if (part && length > READ_BYTES) {
    return { ...head, body: file.createReadStream({ ...part, highWaterMark: READ_BYTES }) };
  }
  try {
    // One read answers most requests sooner than a stream is set up.
    const bytes = part && Buffer.allocUnsafe(length);
    const { bytesRead } = bytes ? await file.read(bytes, 0, length, part.start) : { bytesRead: 0 };
    if (bytesRead < length) throw new Error(`${path} became shorter while it was read`);
    return { ...head, body: bytes };
  } finally {
    await file.close();
  }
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

async function openFile(path: string): Promise<FileHandle | null> {
  try {
    // Opening a named pipe would wait for somebody to write to it, on one of the few threads that read all files.
    return await open(path, constants.O_RDONLY | constants.O_NONBLOCK);
  } catch (error) {
    const isMissing = error instanceof Error && 'code' in error && /^(ENOENT|ENOTDIR)$/.test(String(error.code));
    if (isMissing) return null;
    throw error;
  }
}
