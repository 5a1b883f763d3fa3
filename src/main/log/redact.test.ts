/*
 * Checks the three cleaning functions at their own level: redact on token forms, redactText on a
 * text too long to keep whole, and redactDeep on a nested value. The path rules have their own
 * tests and appear here only where they meet the cut or the nesting.
 */
import { describe, expect, it } from 'vitest';
import { redact, redactDeep, redactText } from './redact';

describe('redact', () => {
  // A rewritten JSON pair loses the spaces around its colon, as the third row shows. An empty
  // token stays as it is, because the pattern needs at least one character between the quotes.
  it.each([
    ['sent Bearer ab.c-D_9 to the server', 'sent Bearer <redacted> to the server'],
    ['Bearer ab+c/d~e==, then', 'Bearer <redacted>, then'],
    ['{"refresh_token" : "abc", "scope": "all"}', '{"refresh_token":"<redacted>", "scope": "all"}'],
    [
      JSON.stringify({ body: JSON.stringify({ id_token: 'abc', scope: 'all' }) }),
      JSON.stringify({ body: JSON.stringify({ id_token: '<redacted>', scope: 'all' }) }),
    ],
    ["{ refresh_token: 'abc', scope: 'all' }", "{ refresh_token: '<redacted>', scope: 'all' }"],
    [
      'grant_type=refresh_token&refresh_token=abc&scope=all',
      'grant_type=refresh_token&refresh_token=<redacted>&scope=all',
    ],
    ['{"refresh_token": "", "token": "abc"}', '{"refresh_token": "", "token": "abc"}'],
  ])('%s', (text, written) => {
    expect(redact(text)).toBe(written);
  });
});

it.each([
  ['a token', '{"access_token":"', 'a'.repeat(700)],
  ['an address', ' ', 'secret.person@example.com'],
  ['a file', ' /home/me/', 'secret songs of the choir.mp4'],
])('tells the start of an endless text, and nothing of %s that it is cut in', (_, before, secret) => {
  // `part` is how many characters of the secret lie before the cut. The 25 characters of the
  // address are cut after 1, 8, 15 and 22.
  for (let part = 1; part < secret.length; part += 7) {
    // Pads the text so that exactly `part` characters of the secret fall within the first 16,384.
    // For the file with `part` at 8, that is 16,384 - 10 - 8 = 16,366 characters of padding.
    const start = 'It went wrong. '.padEnd(16_384 - before.length - part, 'so ');
    const told = redactText(`${start}${before}${secret}${' and on'.repeat(1000)}`);
    // The padding is only "s", "o" and spaces, so a readable piece of the secret before the
    // ellipsis breaks the match.
    expect(told).toMatch(/^It went wrong\. [so ]+[^a-z]*(<path>)?…$/);
  }
});

it('cleans every text of a value and leaves its shape', () => {
  const value = {
    reason: 'open /tmp/x',
    count: 3,
    held: null,
    rows: [{ answer: { refresh_token: 'abc', access_token: ['abc', { part: 'def' }], expires_in: 60 } }],
  };
  // "def" goes whole although its own key is "part", since a token's key stands further up its
  // path. The 60 stays because only texts are replaced.
  expect(redactDeep(value)).toEqual({
    reason: 'open <path>',
    count: 3,
    held: null,
    rows: [
      {
        answer: {
          refresh_token: '<redacted>',
          access_token: ['<redacted>', { part: '<redacted>' }],
          expires_in: 60,
        },
      },
    ],
  });
});
