/*
 * Checks the thin layers over HTTP with faked requests: how paths are joined and refusals become
 * failures, how a preview's address is picked, and how uploads judge the storage's answer. No
 * network or disk is touched. The API fakes answer a refusal unless a case says otherwise, while
 * the upload test changes one shared answer step by step, so the order of its steps matters.
 */
import { expect, test, vi } from 'vitest';
import type { ApiResponse } from '../../shared/ipc/auth';
import { FOREIGN_ANSWER } from '../../shared/network/failure-codes';
import type { HttpOptions } from '../utils/http';
import { createApiPort } from './api-port';
import { createDownloadHttpPort } from './download-port';
import { createObjectStorage } from './object-storage';

const api = (answer: Partial<ApiResponse>) =>
  vi.fn(async () => ({ success: false, status: 200, data: null, ...answer }));

// A missing slash is put in and an existing one isn't doubled; with an empty prefix a whole
// address passes through untouched.
test.each([
  ['/v2/me/player', 'playlists', '/v2/me/player/playlists'],
  ['/v2/me/player', '/playlists', '/v2/me/player/playlists'],
  ['', 'https://api.example/v1/x', 'https://api.example/v1/x'],
])('under "%s", %s is %s', async (prefix, path, url) => {
  const apiRequest = api({ success: true });
  await expect(createApiPort(apiRequest, prefix).request(path, { method: 'PUT', body: 1 })).resolves.toBeNull();
  expect(apiRequest).toHaveBeenCalledWith({ url, method: 'PUT', body: 1 });
});

// Without an error text the message is made from the status. Data becomes problemDetail only when
// it is an object.
test.each([
  [
    { status: 404, data: { type: 'x' } },
    { message: 'HTTP 404', statusCode: 404, problemDetail: { type: 'x' } },
  ],
  [
    { status: 0, error: 'offline' },
    { message: 'offline', statusCode: 0 },
  ],
])('a refusal is a failure with its facts', async (answer, failure) => {
  await expect(createApiPort(api(answer)).request('/x')).rejects.toMatchObject(failure);
});

// An empty "serve" still wins over "preview", because only null or undefined falls through, so the
// answer is null. A refusal gives null even when its data holds an address.
test.each([
  [{ success: true, data: { preview: { url: 'https://a' } } }, 'https://a'],
  [{ success: true, data: { serve: {}, preview: { url: 'https://a' } } }, null],
  [{ status: 404, data: { preview: { url: 'https://a' } } }, null],
])('the address of a preview', async (answer, url) => {
  const transfers = { downloadFile: vi.fn(), downloadFileWithCancel: vi.fn() };
  const port = createDownloadHttpPort({ apiRequest: api(answer), apiBase: () => 'https://api.example', transfers });
  expect(await port.fetchPreviewUrl('/v2/preview/1')).toBe(url);
});

test('a file or a part of it is put to its signed address', async () => {
  // The fake request returns this same object on each call, so changes to it further down shape
  // the next answers.
  const answer = { statusCode: 200, headers: { etag: '"tag"' } as Record<string, string>, body: '' };
  const request = vi.fn(async (_url: string, options?: HttpOptions) => {
    options?.onUploadProgress?.(10, 10);
    return answer;
  });
  const source = { size: 10, open: vi.fn() };
  const uploadSource = vi.fn(async () => source);
  const storage = createObjectStorage({ request, uploadSource, downloadFile: vi.fn() });
  const onBytes = vi.fn();
  expect(await storage.putPart('https://s/1', '/film', 0, 9, onBytes)).toBe('"tag"');
  expect(uploadSource).toHaveBeenCalledWith('/film', { start: 0, end: 9 });
  expect(request.mock.calls[0]).toMatchObject(['https://s/1', { method: 'PUT', body: source, timeoutMs: 60_000 }]);
  expect(onBytes.mock.calls).toEqual([[10]]);

  // Only a part needs its tag: without one putPart fails, while putFile accepts the same answer.
  answer.headers = {};
  await expect(storage.putPart('https://s/1', '/film', 0, 9)).rejects.toThrow('returned no ETag');
  await storage.putFile('https://s/1', '/film');
  // An HTML type alone is no failure while the body is empty; with words in it the upload counts
  // as not taken.
  answer.headers = { 'content-type': 'text/html; charset=utf-8' };
  await storage.putFile('https://s/1', '/film');
  answer.body = '<h1>Blocked';
  await expect(storage.putFile('https://s/1', '/film')).rejects.toThrow(FOREIGN_ANSWER);
  // The status is judged before the page, so this is told as HTTP 403 although the body is still
  // HTML.
  answer.statusCode = 403;
  await expect(storage.putFile('https://s/1', '/film')).rejects.toThrow('R2 upload failed: HTTP 403');
});
