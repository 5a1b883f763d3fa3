/*
 * Streams a file, or one range of it, and works arranged accidents into the transfer. `sendFile`
 * first settles the range, then how many bytes to announce and how many to send, and only then
 * opens the file. When the two numbers differ, the connection is closed early, so the receiver
 * notices that something is lacking.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { setTimeout as pause } from 'node:timers/promises';
import type { Accidents } from '../accidents';
import type { FileAnswer } from './answer';

const TYPES: Readonly<Record<string, string>> = {
  '.mp4': 'video/mp4',
  '.m4a': 'audio/mp4',
  '.jpg': 'image/jpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.zip': 'application/zip',
};

/** Sends a file or the range that is asked for, and lets happen to it what is arranged. */
export async function sendFile(
  request: IncomingMessage,
  response: ServerResponse,
  { path, filename }: FileAnswer,
  accidents: Accidents,
): Promise<void> {
  const address = request.url ?? '';
  const { size } = await stat(path);
  const range = readRange(request.headers.range, size);
  const type = TYPES[extname(filename).toLowerCase()] ?? 'application/octet-stream';
  response.setHeader('content-type', type).setHeader('accept-ranges', 'bytes');
  if (range === 'outside') {
    response.writeHead(416, { 'content-range': `bytes */${size}` }).end();
    return;
  }

  // Both ends are included, hence the + 1 in the length. An empty file gives end -1 and length 0.
  const { start, end } = range ?? { start: 0, end: size - 1 };
  const length = end - start + 1;
  const announced = length + (accidents.happens('wrong-length', address)?.by ?? 0);
  const dropped = accidents.happens('dropped', address);
  // For 1000 bytes, a drop announces 1000 and sends 500, and a `by` of 1000 announces 2000 and
  // sends 1000. The minimum keeps a negative `by` from sending more than the header says.
  const sent = Math.min(announced, dropped ? Math.floor(length / 2) : length);
  response.writeHead(range ? 206 : 200, {
    'content-length': announced,
    ...(range ? { 'content-range': `bytes ${start}-${end}/${size}` } : {}),
  });
  // HEAD gets the same headers without a body. With nothing to send, the end computed below would
  // lie before the start, which a read stream doesn't accept.
  if (request.method === 'HEAD' || sent === 0) {
    response.end();
    return;
  }

  const slow = accidents.happens('slow', address);
  // Small chunks keep a slow line even: at 250,000 bytes a second, 4096 bytes make a pause of
  // about 16 ms, where a chunk of 256 KiB would make one of about a second.
  const file = createReadStream(path, { start, end: start + sent - 1, highWaterMark: slow ? 4096 : 256 * 1024 });
  const isWhole = sent === announced;
  // A short transfer must not end the response in the ordinary way, so the pipeline leaves it open
  // and the socket is closed instead.
  await pipeline(slow ? paced(file, slow.bytesPerSec) : file, response, { end: isWhole });
  // What was sent reaches the other side first.
  if (!isWhole) response.socket?.end(() => response.destroy());
}

/** The bytes asked for, both ends included; null for the whole file. Of several ranges none is given. */
function readRange(header: string | undefined, size: number): { start: number; end: number } | 'outside' | null {
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (from === '' && to === '') return null;
  // Without a first number, the second counts from the file's end. Of 2000 bytes, `-500` gives
  // 1500 to 1999, `500-` gives 500 to 1999 and `0-9999` is cut to 0 to 1999. `2000-` starts past
  // the last byte and is outside.
  const start = from === '' ? Math.max(0, size - Number(to)) : Number(from);
  const end = from === '' || to === '' ? size - 1 : Math.min(Number(to), size - 1);
  return start <= end ? { start, end } : 'outside';
}

async function* paced(file: AsyncIterable<Buffer>, bytesPerSec: number): AsyncGenerator<Buffer> {
  for await (const chunk of file) {
    yield chunk;
    // The pause follows the chunk, so the first bytes go out at once.
    await pause((chunk.length / bytesPerSec) * 1000);
  }
}
