/*
 * Runs the transfers against a local HTTP server with the real client, a real temporary folder and
 * real timers, so the waiting times are kept short. The cases follow a download through redirects
 * and headers, through answers that must fail, through cancelling and through progress reports.
 * Much of what they check is what is left on the disk: downloadFile writes beside the target and
 * renames, while downloadFileWithCancel writes at the target itself, so a failure treats an older
 * file there differently. The temporary folder is shared, and newPlace keeps the cases apart
 * inside it.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import type { RequestListener } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, expect, test, vi } from 'vitest';
import { createNetwork } from '../../desktop/os/network/network';
import { FOREIGN_ANSWER, SERVICE_DOWN } from '../../shared/network/failure-codes';
import { createTransferDisk } from '../host/disk/transfer-disk';
import { timers } from '../host/timers';
import { createFileTransfers, type TransferProgress } from './file-transfers';
import { serve } from './testing/serve';

const folder = mkdtempSync(join(tmpdir(), 'transfers-'));
afterAll(() => rmSync(folder, { recursive: true }));

async function setUp(answer: RequestListener) {
  const origin = await serve(answer);
  const transfers = createFileTransfers({
    client: createNetwork({}),
    disk: createTransferDisk(),
    after: timers.after,
    now: () => performance.now(),
  });
  return { origin, ...transfers };
}

/** A path in a folder of its own that doesn't exist yet, and what stands in that folder. */
function newPlace(name: string) {
  // Tests pass names such as "/404" too; join keeps them below the shared folder in spite of the
  // leading slash.
  const place = join(folder, name);
  return { path: join(place, 'file'), standing: () => (existsSync(place) ? readdirSync(place) : []) };
}

test('fetches a file from where its address leads', async () => {
  const agents: unknown[] = [];
  const { origin, downloadFile, downloadFileWithCancel } = await setUp((asked, response) => {
    // Two entries for each request, so the redirected download adds four: the first two belong to
    // "/signed", and at(-2) further down is the user agent of the latest request.
    agents.push(asked.headers['user-agent'], asked.headers['accept-encoding']);
    if (asked.url === '/signed') response.writeHead(302, { location: '/file' }).end();
    else response.writeHead(200, { 'content-type': 'video/mp4', 'content-length': '5' }).end('bytes');
  });
  const { path } = newPlace('led');
  await expect(downloadFile(`${origin}/signed`, path)).resolves.toEqual({ filePath: path, totalBytes: 5 });
  expect(readFileSync(path, 'utf8')).toBe('bytes');
  expect(agents.slice(0, 2)).toEqual(['VeziReraru/1.0', 'identity']);

  // Only the exact spelling "User-Agent" replaces the default; other spellings are filtered out,
  // so the request doesn't carry two of them.
  const headers = { 'User-Agent': 'Mine', 'user-agent': 'dropped' };
  const transfer = downloadFileWithCancel(`${origin}/file`, path, { headers });
  const facts = { filePath: path, totalBytes: 5, servedBytes: 5, contentType: 'video/mp4' };
  await expect(transfer.completion).resolves.toEqual(facts);
  expect(agents.at(-2)).toBe('Mine');
  expect(transfer.getProgress()).toEqual({ downloadedBytes: 5, totalBytes: 5, percent: 100 });
});

// Each row gives the way the server answers, the message expected and further facts of the
// failure. The type or the first bytes expose a page, and a body that is empty, cut or silent
// fails by its length, its end or the watchdog.
test.each([
  ['/404', 'Server returned 404', { statusCode: 404, responseBody: 'gone', responseTruncated: false }],
  ['/206', 'Server returned 206', { statusCode: 206 }],
  ['/long', 'Server returned 500', { responseBody: 'x'.repeat(16_384), responseTruncated: true }],
  ['/page', FOREIGN_ANSWER, {}],
  ['/blocked', FOREIGN_ANSWER, {}],
  ['/down', SERVICE_DOWN, {}],
  ['/disguised', FOREIGN_ANSWER, {}],
  ['/empty', 'Download incomplete — received 0 of 0 bytes', {}],
  ['/cut', 'Response aborted', {}],
  ['/silent', 'Download idle for 150ms — aborted', {}],
])('%s fails with "%s", and what stood there stays', async (way, message, facts) => {
  // The way is taken from the row and not from the address, since the downloads below ask for the
  // bare origin.
  const { origin, downloadFile, downloadFileWithCancel } = await setUp((_, response) => {
    if (way === '/404') response.writeHead(404).end(' gone\n');
    if (way === '/206') response.writeHead(206).end();
    // Never ended, and longer than what is kept: of 20,000 characters the failure holds the first
    // 16,384 and says that it was truncated, without waiting for the rest.
    if (way === '/long') response.writeHead(500).write('x'.repeat(20_000));
    if (way === '/page') response.writeHead(200, { 'content-type': 'Text/HTML; charset=utf-8' }).end('<h1>Blocked');
    if (way === '/blocked') response.writeHead(403, { 'content-type': 'text/html' }).end('<h1>Blocked');
    if (way === '/down') response.writeHead(502, { 'content-type': 'text/html' }).end('<h1>Bad gateway');
    // Called a video, so only its first bytes give it away; the line break before the doctype must
    // not hide it.
    if (way === '/disguised')
      response.writeHead(200, { 'content-type': 'video/mp4' }).end('\n<!DOCTYPE html><h1>Blocked');
    if (way === '/empty') response.writeHead(200).end();
    // Destroyed once the write is done: 3 of the 9 announced bytes, then a broken connection
    // instead of a proper end.
    if (way === '/cut') response.writeHead(200, { 'content-length': '9' }).write('cut', () => response.destroy());
    if (way === '/silent') response.writeHead(200, { 'content-length': '9' }).write('one');
  });
  const { path, standing } = newPlace(way);
  await expect(downloadFile(origin, path, { idleTimeoutMs: 150 })).rejects.toMatchObject({ message, ...facts });
  expect(standing()).toEqual([]);
  // The folder exists by now even where the server refused, because a transfer makes it before it
  // asks.
  writeFileSync(path, 'old');
  await expect(downloadFile(origin, path, { idleTimeoutMs: 150 })).rejects.toThrow(message);
  // The old file survives and no unfinished one stands beside it, since the part has a name of its
  // own and is removed on failure.
  expect([standing(), readFileSync(path, 'utf8')]).toEqual([['file'], 'old']);

  await expect(downloadFileWithCancel(origin, path, { idleTimeoutMs: 150 }).completion).rejects.toThrow(message);
  // It had begun to write only after a 200.
  expect(standing()).toEqual(['/disguised', '/empty', '/cut', '/silent'].includes(way) ? [] : ['file']);
});

test('a lost connection is told by its name', async () => {
  const { downloadFile } = await setUp(() => undefined);
  const { path } = newPlace('lost');
  // Nothing is expected to listen on this port. The error's code must be found in the text, and is
  // put in front where the message lacks it.
  await expect(downloadFile('http://127.0.0.1:1/', path)).rejects.toThrow('ECONNREFUSED');
});

test('a cancelled transfer leaves nothing, whenever the cancel comes', async () => {
  const { origin, downloadFileWithCancel } = await setUp((asked, response) => {
    if (asked.url === '/whole') response.end('whole');
    else response.writeHead(200, { 'content-length': '9' }).write('some');
  });
  const { path, standing } = newPlace('cancelled');
  const early = downloadFileWithCancel(origin, path);
  const toldEarly = expect(early.completion).rejects.toThrow('Download cancelled');
  // Comes while the folder is still being made, so the transfer stops before it sends a request.
  await early.cancel();
  await toldEarly;

  const running = downloadFileWithCancel(origin, path);
  const told = expect(running.completion).rejects.toThrow('Download cancelled');
  // The four bytes of "some" are counted only after the file has been opened, so this cancel meets
  // a transfer that is writing.
  await vi.waitFor(() => expect(running.getProgress().downloadedBytes).toBe(4));
  expect(standing()).toEqual(['file']);
  // The second cancel changes nothing: the first reason stands, both wait for the same end, and
  // removing a file that is gone is no failure.
  await Promise.all([running.cancel(), running.cancel()]);
  await told;
  expect(standing()).toEqual([]);

  const whole = downloadFileWithCancel(`${origin}/whole`, path);
  await whole.completion;
  // The completion has already resolved and stays so, but the finished file is removed all the
  // same.
  await whole.cancel();
  expect(standing()).toEqual([]);
});

test('tells its progress now and then, and knows it always', async () => {
  const { origin, downloadFileWithCancel } = await setUp(async (_, response) => {
    response.writeHead(200, { 'content-length': '40' });
    // Eight parts of 5 bytes, about 40 ms apart, make the announced 40 bytes in some 300 ms.
    for (let part = 0; part < 8; part += 1) {
      response.write('12345');
      await sleep(40);
    }
    response.end();
  });
  const told: TransferProgress[] = [];
  const onProgress = (progress: TransferProgress) => void told.push(progress);
  const transfer = downloadFileWithCancel(origin, newPlace('progress').path, { onProgress, progressThrottleMs: 100 });
  await transfer.completion;
  // The first chunk is reported at once, whatever the throttle: 5 of 40 is 12.5 percent, rounded
  // to 13.
  expect(told[0]).toEqual({ downloadedBytes: 5, totalBytes: 40, percent: 13 });
  expect(told.length).toBeGreaterThan(1);
  // With 100 ms between reports about three are due for the eight parts; the bound leaves room for
  // uneven timers.
  expect(told.length).toBeLessThan(6);
  // The last part may fall within the throttle and go unreported, so the end is read from
  // getProgress.
  expect(transfer.getProgress().percent).toBe(100);
});
