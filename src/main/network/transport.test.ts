import type { RequestListener } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { createNetwork } from '../../desktop/os/network/network';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { timers } from '../host/timers';
import type { HttpOptions } from '../utils/http';
import { serve } from './testing/serve';
import { createTransport } from './transport';

async function setUp(answer: RequestListener) {
  const heard = vi.fn(answer);
  const origin = await serve(heard);
  const log = createRecordingLog();
  const request = createTransport({ client: createNetwork({}), userAgent: () => 'Player/1 (linux)', timers, log });
  return { origin, ask: (path: string, options?: HttpOptions) => request(origin + path, options), request, heard, log };
}

test('any status is an answer, and a redirect is not followed', async () => {
  const { ask, heard } = await setUp((asked, response) => {
    if (asked.url === '/moved') response.writeHead(302, { location: '/elsewhere' }).end('gone');
    else response.writeHead(500, { 'X-One': '1' }).end('né');
  });
  expect(await ask('/fault')).toMatchObject({ statusCode: 500, headers: { 'x-one': '1' }, body: 'né' });
  // readAnswer drops the headers and the text of a redirect, so neither the location nor 'gone'
  // comes back.
  expect(await ask('/moved')).toEqual({ statusCode: 302, headers: {}, body: '' });
  // One call for each path asked; following the redirect would add a third, for /elsewhere.
  expect(heard).toHaveBeenCalledTimes(2);
});

test('headers that belong to the client are not the caller’s to set', async () => {
  const { ask } = await setUp((asked, response) => {
    response.end(
      JSON.stringify([asked.method, asked.headers['user-agent'], asked.headers['x-mine'], asked.headers.te]),
    );
  });
  const headers = { 'user-AGENT': 'other', 'Content-Length': '99', TE: 'trailers', 'X-Mine': 'kept' };
  const { body } = await ask('/', { method: 'PUT', headers, body: 'text' });
  // The server got no TE, and JSON.stringify writes an undefined in an array as null.
  expect(JSON.parse(body)).toEqual(['PUT', 'Player/1 (linux)', 'kept', null]);
});

test.each([
  ['no address', 'invalid request URL', []],
  [
    'http://api.example/x',
    'insecure request URL refused (api.example): requests require https',
    [{ level: 'warn', name: 'auth.http.insecure-url-refused', payload: { host: 'api.example', protocol: 'http:' } }],
  ],
  ['ftp://127.0.0.1/x', 'insecure request URL refused (127.0.0.1): requests require https', [expect.anything()]],
])('sends nothing to %s', async (url, message, lines) => {
  const { request, log } = await setUp(() => undefined);
  await expect(request(url)).rejects.toThrow(message);
  expect(log.lines).toEqual(lines);
});

test('an upload is sent as it is read, and tells its progress up to the whole', async () => {
  const { ask } = await setUp(async (asked, response) => {
    let size = 0;
    for await (const chunk of asked) size += chunk.length;
    response.end(`${size} of ${asked.headers['content-length']}`);
  });
  const told: number[] = [];
  const onUploadProgress = (sent: number) => void told.push(sent);
  async function* slowly() {
    for (let part = 0; part < 5; part += 1) {
      yield new Uint8Array(1000);
      await sleep(60);
    }
  }
  const source = { size: 5000, open: slowly };
  // Five parts with 60 ms after each take some 300 ms, longer than the 250 allowed; the request
  // lives because a progress tick that finds more sent resets the watchdog.
  expect((await ask('/', { method: 'PUT', body: source, timeoutMs: 250, onUploadProgress })).body).toBe('5000 of 5000');
  expect(told.length).toBeGreaterThan(2);
  expect(told).toEqual([...new Set(told)].sort((a, b) => a - b));
  expect([told[0], told.at(-1)]).toEqual([0, 5000]);

  told.length = 0;
  await ask('/', { method: 'POST', body: '', onUploadProgress });
  // With nothing to send, the 0 told at the start is already the whole, and answered() tells no
  // number twice.
  expect(told).toEqual([0]);
  expect((await ask('/', { method: 'PUT', body: new Uint8Array(300_000) })).body).toBe('300000 of 300000');
});

test('only silence ends a request: an answer may take its time', async () => {
  const { ask } = await setUp(async (asked, response) => {
    // Three pauses of 80 ms outlast the 200 ms together, but no single one does, and each chunk
    // starts the wait again.
    response.write('a');
    for (let part = 0; part < 3; part += 1) {
      await sleep(80);
      response.write('b');
    }
    if (asked.url === '/ends') response.end();
  });
  expect((await ask('/ends', { timeoutMs: 200 })).body).toBe('abbb');
  await expect(ask('/hangs', { timeoutMs: 200 })).rejects.toMatchObject({
    message: 'request timed out after 200 ms without progress',
    code: 'ERR_TIMED_OUT',
    families: { ipv4: 1, ipv6: 0 },
  });
});

test('a failure has the name that retries know', async () => {
  const { ask, request, origin } = await setUp((_, response) => {
    // Announces 100 bytes and breaks off after 3.
    response.writeHead(200, { 'content-length': '100' }).write('cut', () => response.destroy());
  });
  await expect(ask('/')).rejects.toMatchObject({ message: 'Response aborted', code: 'ECONNRESET' });
  await expect(request('https://nowhere.invalid/')).rejects.toMatchObject({ code: expect.stringMatching(/^E/) });
  const secure = origin.replace('http:', 'https:');
  await expect(request(secure)).rejects.toMatchObject({ code: 'ERR_SSL_PROTOCOL_ERROR' });
});
