/*
 * Checks what followRedirect makes of a request and an answer: the method, address, headers and
 * body of the next request, null, or an error.
 */
import { Readable } from 'node:stream';
import { expect, test } from 'vitest';
import { followRedirect } from './redirect';

const headers = { Authorization: 'Bearer t', 'Content-Type': 'text/plain', 'X-One': '1' };
const post = { method: 'POST', url: 'https://a.test/x/y', headers, body: 'text' };
const to = (status: number, location: string) => ({ status, headers: { location } });

test('a posted form becomes a page, and is not sent on', () => {
  for (const status of [301, 302, 303]) {
    // `../z` is resolved against `/x/y`, so it leaves the folder `/x/` and gives `/z`. The origin
    // stays the same, which keeps Authorization.
    const next = followRedirect(post, to(status, '../z'));
    expect(next).toEqual({
      method: 'GET',
      url: 'https://a.test/z',
      headers: { Authorization: 'Bearer t', 'X-One': '1' },
    });
  }
  expect(followRedirect({ method: 'PUT', url: post.url, body: 'text' }, to(302, '/z'))).toMatchObject({
    method: 'PUT',
  });
});

test('a temporary place gets the same request, without what signs in elsewhere', () => {
  const next = followRedirect(post, to(307, 'https://b.test/'));
  expect(next).toEqual({ ...post, url: 'https://b.test/', headers: { 'Content-Type': 'text/plain', 'X-One': '1' } });
  // The kind of body decides, so even an empty stream is refused: 308 would have to send it a
  // second time.
  expect(() => followRedirect({ ...post, body: Readable.from([]) }, to(308, '/'))).toThrow('only once');
});

test('other answers are none', () => {
  expect(followRedirect(post, to(200, '/z'))).toBeNull();
  expect(followRedirect(post, { status: 302, headers: {} })).toBeNull();
});
