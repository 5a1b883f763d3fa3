import { type ByteSource, StemFileError } from '../../../shared/stem-audio/byte-source';

type Fetcher = (url: string, options?: RequestInit) => Promise<Response>;

/**
 * A file that the window's loader serves, read range by range. A failure never names the address, which may hold a key to
 * the file; one of the loader's own is passed on as it is.
 */
export async function urlByteSource(url: string, fetcher: Fetcher = fetch): Promise<ByteSource> {
  const size = await sizeOf(url, fetcher);
  return {
    size,
    async read(offset, length) {
      const end = Math.min(offset + length, size);
      if (end <= offset) return new Uint8Array();
      const answer = await askFor(url, offset, end, fetcher);
      const bytes = new Uint8Array(await answer.arrayBuffer());
      if (answer.status === PARTIAL) return bytes;
      if (bytes.length !== size) throw new StemFileError('a stem file changed length while it was read');
      return bytes.subarray(offset, end);
    },
  };
}

/** One of the application's own small files, held whole: a range of a local file doesn't tell how long that is. */
export async function appFileByteSource(url: string, fetcher: Fetcher = fetch): Promise<ByteSource> {
  const answer = await fetcher(url);
  if (!answer.ok) throw new StemFileError(`an app file answered ${answer.status}`);
  const bytes = new Uint8Array(await answer.arrayBuffer());
  return { size: bytes.length, read: async (offset, length) => bytes.subarray(offset, offset + length) };
}

/** The total that a `Content-Range` names; null when it names none. */
export function totalOf(contentRange: string | null): number | null {
  const [, total] = /\/(\d+)\s*$/.exec(contentRange ?? '') ?? [];
  return total === undefined ? null : Number(total);
}

/** Any other success carries the whole file. */
const PARTIAL = 206;

async function askFor(url: string, from: number, end: number, fetcher: Fetcher): Promise<Response> {
  const answer = await fetcher(url, { headers: { range: `bytes=${from}-${end - 1}` } });
  if (!answer.ok) throw new StemFileError(`a stem file answered ${answer.status}`);
  return answer;
}

async function sizeOf(url: string, fetcher: Fetcher): Promise<number> {
  const answer = await askFor(url, 0, 1, fetcher);
  if (answer.status !== PARTIAL) return (await answer.arrayBuffer()).byteLength;
  await answer.body?.cancel();
  const total = totalOf(answer.headers.get('content-range'));
  if (total === null) throw new StemFileError('a stem file answered a range without its length');
  return total;
}
