/*
 * Compares scheme, host and verdict for each link side by side.
 */
import { expect, it } from 'vitest';
import { hostOf, isExternalUrl, schemeOf } from './external-url';

// The scheme pattern is anchored, so a leading space leaves it empty, while the URL parser trims
// the space and finds the host.
it.each([
  ['HTTPS://Site.example/a', 'https:', 'site.example', true],
  ['mailto:me@home.example', 'mailto:', '', true],
  ['file:///etc/passwd', 'file:', '', false],
  ['data:text/html,x', 'data:', '', false],
  ['site.example/a', '', '', false],
  [' https://site.example', '', 'site.example', false],
])('%s', (url, scheme, host, external) => {
  expect([schemeOf(url), hostOf(url), isExternalUrl(url)]).toEqual([scheme, host, external]);
});

it('lets no value out that is no text', () => {
  expect(isExternalUrl(['https://site.example'])).toBe(false);
});
