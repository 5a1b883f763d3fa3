/*
 * Sends requests to the media route over real files in a temporary folder, and checks the status,
 * headers, bytes and log lines that come back. The helper ask builds a new route for each request
 * over one table of rows, and single ports can be replaced. The cases of deletion on air build a
 * route of their own, because they depend on what one route remembers between requests. The last
 * test covers the row reader alone, without a route.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { afterAll, describe, expect, test } from 'vitest';
import { createMedia } from '../../../desktop/server/media';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createMediaRoute, type MediaRoutePorts, type MediaRow } from './media-route';
import { createMediaRowReader } from './media-row';

/**
 * Made while the module loads, because the rows below need its path.
 */
const folder = mkdtempSync(join(tmpdir(), 'media-route-'));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * The values repeat after 251 bytes, not 256, so a slice that is off by 256 shows: position 256
 * holds 5, not 0.
 */
const bytes = Uint8Array.from({ length: 1000 }, (_, position) => position % 251);
const film = join(folder, 'film');
writeFileSync(film, bytes);
writeFileSync(join(folder, 'empty'), '');

/**
 * The states that the route has to tell apart. The last two share the folder as their path: asked
 * for as a file it can't be streamed, but as a package it holds members. The capitals of MOV check
 * that the case of an extension doesn't matter.
 */
const rows = new Map([
  ['film', { localPath: film, status: 'completed', extension: 'MOV' }],
  ['plain', { localPath: film, status: 'completed', extension: null }],
  ['empty', { localPath: join(folder, 'empty'), status: 'completed', extension: 'mp3' }],
  ['coming', { localPath: film, status: 'downloading', extension: 'mp4' }],
  ['nowhere', { localPath: null, status: 'completed', extension: 'mp4' }],
  ['gone', { localPath: join(folder, 'gone'), status: 'completed', extension: 'mp4' }],
  ['folder', { localPath: folder, status: 'completed', extension: null }],
  ['song pack', { localPath: folder, status: 'completed', extension: 'zip' }],
]);

/**
 * Nothing served earlier is remembered, as the route is new. The body is read whole, from bytes or
 * from a stream, and null stays null. A log given among the ports replaces the one made here, and
 * the returned lines then stay empty.
 */
async function ask(address: string, range?: string, ports: Partial<MediaRoutePorts> = {}) {
  const log = createRecordingLog();
  const route = createMediaRoute({
    getById: (fileId) => rows.get(fileId) ?? null,
    // The member's bytes are those of the film, so both can be compared with the same array.
    songMember: (pack, member) => (member === 'drums' ? { path: join(pack, 'film') } : null),
    fetchFile: createMedia().file,
    isOpen: () => false,
    log,
    ...ports,
  });
  const { status, headers, body } = await route({ url: `qxmedia://${address}`, headers: range ? { range } : {} });
  const read = body && new Uint8Array(body instanceof Uint8Array ? body : await buffer(body));
  return { status, headers, body: read, lines: log.lines };
}

describe('byte ranges of a file of 1000 bytes', () => {
  // The header, then the expected status, first and last byte. An end beyond the file is cut to
  // 999, and of two ranges the first counts. What can't be met gives the whole file with 200: a
  // start at 2000, an end before its start, a range without a start, or another unit.
  test.each([
    [undefined, 200, 0, 999],
    ['bytes=0-', 206, 0, 999],
    ['bytes=100-5000', 206, 100, 999],
    ['bytes=999-999', 206, 999, 999],
    ['bytes=10-19, 30-39', 206, 10, 19],
    ['bytes=2000-', 200, 0, 999],
    ['bytes=20-10', 200, 0, 999],
    ['bytes=-100', 200, 0, 999],
    ['pages=1-2', 200, 0, 999],
  ])('%s', async (range, status, start, end) => {
    const answer = await ask('play/film', range);
    expect(answer.status).toBe(status);
    expect(answer.headers).toMatchObject({
      'content-type': 'video/quicktime',
      'content-length': String(end - start + 1),
      'accept-ranges': 'bytes',
    });
    // Only a partial answer names its range: bytes=100-5000 gives bytes 100-999/1000, with a
    // length of 900.
    expect(answer.headers['content-range']).toBe(status === 206 ? `bytes ${start}-${end}/1000` : undefined);
    expect(answer.body).toEqual(bytes.slice(start, end + 1));
  });

  test('an empty file is whole whatever is asked', async () => {
    // Not even byte 0 exists here, so the range can't be met and the answer is a plain 200 without
    // a body.
    const { status, headers, body } = await ask('play/empty', 'bytes=0-');
    expect([status, headers['content-length'], body]).toEqual([200, '0', null]);
  });

  test('a file without an extension is plain bytes', async () => {
    // The type table has no answer for a missing extension, so the type that the file server gives
    // is left as it is.
    expect((await ask('play/plain')).headers['content-type']).toBe('application/octet-stream');
  });
});

// The address, the logged event and the file id logged with it. Outside song the path isn't
// decoded, so song%20pack doesn't find the row "song pack"; under song each part is decoded. A
// song address with no member, an empty one, one part too many or a broken escape names nothing,
// and is logged with an empty id.
test.each([
  ['play/unknown', 'media.stream.not-found', 'unknown'],
  ['play/coming', 'media.stream.not-found', 'coming'],
  ['play/nowhere', 'media.stream.not-found', 'nowhere'],
  ['play/', 'media.stream.not-found', ''],
  ['play/gone', 'media.stream.file-missing', 'gone'],
  ['play/folder', 'media.stream.file-missing', 'folder'],
  ['play/song%20pack', 'media.stream.not-found', 'song%20pack'],
  ['song/song%20pack/bass', 'media.stream.song-file-not-found', 'song pack'],
  ['song/song%20pack', 'media.stream.not-found', ''],
  ['song/song%20pack/', 'media.stream.not-found', ''],
  ['song/song%20pack/drums/more', 'media.stream.not-found', ''],
  ['song/song%20pack/%E0', 'media.stream.not-found', ''],
])('%s is not found', async (address, name, fileId) => {
  expect(await ask(address)).toEqual({
    status: 404,
    headers: {},
    body: null,
    lines: [{ level: 'warn', name, payload: { fileId } }],
  });
});

// The third value is the row that is left after the deletion: none, or one marked as removed.
test.each([
  ['film', 'play/film', null],
  ['film on a playlist', 'play/film', { status: 'removed', localPath: null, extension: null }],
  ['song', 'song/song%20pack/drums', null],
])('a %s that is deleted on air plays to its end', async (_, address, left) => {
  let row: MediaRow | null = rows.get(address === 'play/film' ? 'film' : 'song pack') ?? null;
  let open = true;
  // One route for all three requests, since its memory of what it served is under test. Its ports
  // read row and open afresh each time.
  const route = createMediaRoute({
    getById: () => row,
    songMember: (pack) => ({ path: join(pack, 'film') }),
    fetchFile: createMedia().file,
    isOpen: () => open,
    log: createRecordingLog(),
  });
  const ask = async () => (await route({ url: `qxmedia://${address}`, headers: { range: 'bytes=1-2' } })).status;
  const before = await ask();
  row = left;
  const onAir = await ask();
  open = false;
  // Held, then deleted but in play, then deleted and closed. The file stays on the disk
  // throughout, so the 404 comes from the route's own decision.
  expect([before, onAir, await ask()]).toEqual([206, 206, 404]);
});

test('a song member is found by its id and served as sound', async () => {
  const { status, headers, body } = await ask('song/song%20pack/drums', 'bytes=1-2');
  // The range includes both its ends and slice leaves out its end, so 1-2 and slice(1, 3) are the
  // same two bytes.
  expect([status, headers['content-type'], body]).toEqual([206, 'audio/mp4', bytes.slice(1, 3)]);
});

test('a file that cannot be read fails the request', async () => {
  // Given as a port because ask rejects here and returns no lines. The failure must be logged once
  // and passed on, not turned into a 404.
  const log = createRecordingLog();
  const fetchFile = () => Promise.reject(new TypeError('no rights'));
  await expect(ask('play/film', undefined, { fetchFile, log })).rejects.toThrow('no rights');
  expect(log.lines).toEqual([
    {
      level: 'error',
      name: 'media.stream.error',
      payload: { fileId: 'film', error: 'TypeError', message: 'no rights' },
    },
  ]);
});

test('a held file goes on playing from its kept copy while its new version is on the way', () => {
  const row = (status: string) => ({ localPath: '/new', status, extension: 'm4a' });
  // The kept copy counts only while the row isn't completed, and it replaces the path and the
  // status but not the extension.
  const read = (status: string, kept: string | null) =>
    createMediaRowReader({ fileRow: () => row(status), keptCopy: () => kept })('song');
  expect(read('pending', '/old')).toEqual({ localPath: '/old', status: 'completed', extension: 'm4a' });
  expect(read('pending', null)).toEqual(row('pending'));
  expect(read('completed', '/old')).toEqual(row('completed'));
});
