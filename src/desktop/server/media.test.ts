/*
 * Asks one media object for real files in a temporary folder, and for an address that a handler
 * answers. The tests share that object and the film, so a changed file time carries over to later
 * tests. Requests go through respond with a page's path, or straight to file with a path on disk.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { pathToFileURL } from 'node:url';
import { afterAll, expect, test } from 'vitest';
import type { MediaResponse } from '../types';
import { createMedia } from './media';

const folder = mkdtempSync(join(tmpdir(), 'media-'));
afterAll(() => rmSync(folder, { recursive: true }));

const film = join(folder, 'My film #1.mp4');
const size = 3 * 1024 * 1024;
// The four letters repeat through the file, so a part that starts at a multiple of four, such as
// 2000000, begins with the whole word.
writeFileSync(film, Buffer.alloc(size, 'film'));

const media = createMedia();
/**
 * The address is escaped once more as a single path segment: a%20b travels as a%2520b and can come
 * back as it was written.
 */
const pathOf = (url: string) => {
  const [scheme, rest = ''] = url.split('://');
  return `/~media/${scheme}/${encodeURIComponent(rest)}`;
};
const lengthOf = async ({ body }: MediaResponse) => (body && 'on' in body ? await buffer(body) : body)?.length ?? 0;

test('a player gets a file in parts that it can take whole, and a script what it asks for', async () => {
  const url = pathToFileURL(film).href;
  const asPlayer = await media.respond(pathOf(url), { range: 'bytes=100-', 'sec-fetch-dest': 'video' });
  // A player's open range is cut to 1 MiB, here bytes 100 to 1048675; without the video
  // destination it runs to the end.
  expect(asPlayer.headers['content-range']).toBe(`bytes 100-${100 + 1024 * 1024 - 1}/${size}`);
  expect(await lengthOf(asPlayer)).toBe(1024 * 1024);
  expect(await lengthOf(await media.respond(pathOf(url), { range: 'bytes=100-' }))).toBe(size - 100);
});

test('a named pipe is no file, and holds up no other', async () => {
  const pipe = join(folder, 'pipe.mp4');
  // Opening a pipe that nobody writes to blocks, and Node has four threads for file work by
  // default, so eight such waits would hold up other reads.
  execFileSync('mkfifo', [pipe]);
  const answers = await Promise.all(
    Array.from({ length: 8 }, () => media.respond(pathOf(pathToFileURL(pipe).href), {})),
  );
  expect(answers.map(({ status }) => status)).toEqual(Array(8).fill(404));
});

test('a part is given only of the file that the first part came from', async () => {
  const request = (headers: Record<string, string>) => media.file(film, { url: '', headers });
  const first = await request({ range: 'bytes=0-9' });
  await lengthOf(first);
  const next = { range: 'bytes=10-19', 'if-range': String(first.headers.etag) };
  expect(await lengthOf(await request(next))).toBe(10);
  // The size stays the same, so the modification time alone has to make the tag differ.
  utimesSync(film, 1, 1);
  const changed = await request(next);
  expect([changed.status, await lengthOf(changed)]).toEqual([200, size]);
});

test('a film that is deleted or replaced while it plays is played to its end, and its successor from its beginning', async () => {
  const path = join(folder, 'on air.mp4');
  const play = async (range: string) => {
    const answer = await media.respond(pathOf(pathToFileURL(path).href), { range, 'sec-fetch-dest': 'video' });
    const { body } = answer;
    return body && 'on' in body ? String((await buffer(body)).subarray(0, 4)) : answer.status;
  };
  writeFileSync(path, Buffer.alloc(size, 'film'));
  expect([media.isOpen(path), await play('bytes=0-'), media.isOpen(path)]).toEqual([false, 'film', true]);
  const { body } = await media.respond(pathOf(pathToFileURL(path).href), {
    range: 'bytes=0-',
    'sec-fetch-dest': 'video',
  });
  if (body instanceof Readable) {
    // The page has enough.
    body.on('error', () => undefined).destroy(new Error('premature close'));
    // The end of a stream shows only at its close, so the deletion waits for that.
    await new Promise((closed) => body.once('close', closed));
  }
  rmSync(path);
  expect([await play('bytes=2000000-'), await play('bytes=0-')]).toEqual(['film', 'film']);
  writeFileSync(path, Buffer.alloc(size, 'next'));
  // The middle is asked for first: it still comes from the deleted film, while the start from byte
  // 0 moves on to the new file.
  expect([await play('bytes=2000000-'), await play('bytes=0-')]).toEqual(['film', 'next']);
  expect((await media.file(join(folder, 'gone.mp4'), { url: '', headers: { 'sec-fetch-dest': 'video' } })).status).toBe(
    404,
  );
});

test('a handler gets the address as the page wrote it', async () => {
  const asked: string[] = [];
  media.handle('own', async ({ url }) => {
    asked.push(url);
    return { status: 204, headers: {}, body: null };
  });
  await media.respond(pathOf('own://song/a%20b?take=2'), {});
  expect(asked).toEqual(['own://song/a%20b?take=2']);
  expect((await media.respond(pathOf('unknown://x'), {})).status).toBe(404);
});
