import { Readable } from 'node:stream';
import type { HttpOptions, UploadSource } from '../utils/http';

/** A body on its way out, and how much of it the network has taken. */
export interface UploadBody {
  readonly size: number;
  readonly sent: number;
  readonly outgoing: string | Uint8Array | NodeJS.ReadableStream;
}

const CHUNK_BYTES = 64 * 1024;

export function createUploadBody(body: NonNullable<HttpOptions['body']>): UploadBody {
  const isSource = typeof body !== 'string' && !(body instanceof Uint8Array);
  const size = isSource ? body.size : Buffer.byteLength(body);
  // What fits into one chunk has no progress to tell.
  if (!isSource && size <= CHUNK_BYTES) return { size, sent: 0, outgoing: body };

  let sent = 0;
  async function* counted(chunks: ReturnType<UploadSource['open']>) {
    for await (const chunk of chunks) {
      yield chunk;
      // The next one is asked for when this one has gone out.
      sent += chunk.length;
    }
    // The server would wait for the rest until somebody gives up.
    if (sent < size) throw new Error('The upload is shorter than announced');
  }
  return {
    size,
    outgoing: Readable.from(counted(isSource ? body.open() : inChunks(Buffer.from(body)))),
    get sent() {
      return sent;
    },
  };
}

async function* inChunks(bytes: Uint8Array) {
  for (let start = 0; start < bytes.length; start += CHUNK_BYTES) yield bytes.subarray(start, start + CHUNK_BYTES);
}
