/*
 * Checks which proxy an address gets from settings in either case, which hosts are reached
 * directly, and that a SOCKS proxy is refused.
 */
import { expect, test } from 'vitest';
import { proxyFor } from './proxy';

/**
 * Exceptions are split at commas and spaces alike. `a.test` also covers `deep.a.test` but not
 * `nota.test`, and `*.c.test:8443` covers `c.test` itself, on port 8443 only.
 */
const settings = { https_proxy: 'http://secure:1', http_proxy: 'plain:2', no_proxy: 'a.test, .b.test *.c.test:8443' };

test.each([
  ['https://x.test/', 'http://secure:1/'],
  ['http://x.test/', 'http://plain:2/'],
  ['https://a.test/', null],
  ['https://deep.a.test/', null],
  ['https://nota.test/', 'http://secure:1/'],
  ['https://deep.b.test/', null],
  ['https://c.test:8443/', null],
  ['https://c.test/', 'http://secure:1/'],
  ['http://localhost:5000/', null],
  ['http://127.0.0.1/', null],
  ['http://[::1]/', null],
])('%s goes through %s', (url, proxy) => {
  expect(proxyFor(new URL(url), settings)?.href ?? null).toBe(proxy);
});

test('reads the general setting and the star, and refuses what it can not use', () => {
  const url = new URL('https://x.test');
  expect(proxyFor(url, { ALL_PROXY: 'any:3' })?.host).toBe('any:3');
  expect(proxyFor(url, { ALL_PROXY: 'any:3', NO_PROXY: '*' })).toBeNull();
  expect(proxyFor(url, {})).toBeNull();
  expect(() => proxyFor(url, { all_proxy: 'socks5://any:3' })).toThrow('socks5');
});
