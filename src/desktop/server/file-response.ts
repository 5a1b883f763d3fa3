import { type FileHandle, open } from 'node:fs/promises';
import type { MediaResponse } from '../types';
import { readByteRange } from './byte-range';

/** Large enough that a fast disk is the limit, small enough that many streams stay cheap. */
const READ_BYTES = 256 * 1024;

/** Answers with a file or the asked part of it, read as the page takes it; 404 when there is no such file. */
export async function respondWithFile(
  path: string,
  type: string,
  headers: Readonly<Record<string, string>>,
): Promise<MediaResponse> {
  const file = await openFile(path);
  if (!file) return { status: 404, headers: {}, body: null };
  const { size, mtimeMs } = await file.stat();
  const tag = `"${size.toString(36)}-${Math.round(mtimeMs).toString(36)}"`;
  const common = { 'content-type': type, 'accept-ranges': 'bytes', 'cache-control': 'no-store', etag: tag };

  if (headers['if-none-match'] === tag) return withoutBody(file, 304, common);
  // A part of what the file was before it changed doesn't fit the new one.
  const stillFits = headers['if-range'] === undefined || headers['if-range'] === tag;
  const range = stillFits ? readByteRange(headers.range, size) : null;
  if (range === 'unsatisfiable') return withoutBody(file, 416, { 'content-range': `bytes */${size}` });
  if (size === 0) return withoutBody(file, 200, { ...common, 'content-length': '0' });

  const { start, end } = range ?? { start: 0, end: size - 1 };
  return {
    status: range ? 206 : 200,
    headers: {
      ...common,
      'content-length': String(end - start + 1),
      ...(range ? { 'content-range': `bytes ${start}-${end}/${size}` } : {}),
    },
    body: file.createReadStream({ start, end, highWaterMark: READ_BYTES }),
  };
}

async function openFile(path: string): Promise<FileHandle | null> {
  let file: FileHandle;
  try {
    file = await open(path);
  } catch (error) {
    if (error instanceof Error && 'code' in error && ['ENOENT', 'ENOTDIR', 'EISDIR'].includes(String(error.code))) {
      return null;
    }
    throw error;
  }
  if ((await file.stat()).isFile()) return file;
  await file.close();
  return null;
}

async function withoutBody(file: FileHandle, status: number, headers: Record<string, string>): Promise<MediaResponse> {
  await file.close();
  return { status, headers, body: null };
}
