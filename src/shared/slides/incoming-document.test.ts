/*
 * Checks which pulled texts `incomingDocument` accepts and the exact reason it gives for refusing
 * the others. The helpers build texts that sit on a limit or one step past it, so the byte, depth
 * and member bounds are each tested from both sides.
 */
import { describe, expect, it } from 'vitest';
import { incomingDocument } from './incoming-document';

const song = '{"v":1,"song":{"songId":"s"}}';
const MAX_BYTES = 262_144;

/** The song's text with a member that fills it to a length in bytes, made of characters of a given size. */
function filled(bytes: number, character = ' ', size = 1): string {
  // The start is ASCII, so its length is its size in bytes. At the limit, 262144 - 38 - 2 leaves
  // 262104 bytes, or 87368 characters of three bytes; one byte more adds a single space.
  const start = `${song.slice(0, -1)},"later":"`;
  const room = bytes - start.length - 2;
  return `${start}${' '.repeat(room % size)}${character.repeat(Math.floor(room / size))}"}`;
}

/**
 * The document and its song take two levels, so a depth of 128 needs 126 arrays.
 */
const nested = (depth: number) => `{"v":1,"song":{"a":${'['.repeat(depth - 2)}${']'.repeat(depth - 2)}}}`;
const members = (count: number) =>
  JSON.stringify(Object.fromEntries(Array.from({ length: count }, (_, n) => [`m${n}`, 0])));

describe('incomingDocument', () => {
  it.each([
    song,
    '{"later":[1],"v":1,"audio":{"primary":{"source":"stems"}}}',
    '{"v":1,"layers":null,"song":{"a":"[[{{\\"[[\\\\"}}',
    nested(128),
    `{"v":1,"song":${members(1000)}}`,
  ])('trusts %.60s as it is written', (text) => {
    const verdict = incomingDocument(text);
    expect(verdict.trusted && JSON.stringify(verdict.doc)).toBe(text);
  });

  it.each([
    ['one byte each', ' ', 1],
    ['two bytes each', 'é', 2],
    ['three bytes each', '€', 3],
    ['four bytes a pair', '😀', 4],
    ['half a pair', '\ud83d', 3],
  ])('measures the text in bytes: %s', (_, character, size) => {
    expect(incomingDocument(filled(MAX_BYTES, character, size)).trusted).toBe(true);
    expect(incomingDocument(filled(MAX_BYTES + 1, character, size))).toEqual({ trusted: false, reason: 'too-large' });
  });

  // The first failing check names the reason: a lone space is text, hence unreadable and not
  // absent.
  it.each([
    ['absent', [undefined, null, '']],
    ['not-text', [0, false, {}, []]],
    ['unreadable', [' ', '{', `\ufeff${song}`, `${song}x`, nested(129), `[${members(1001)}]`, '['.repeat(200_000)]],
    ['not-an-object', ['[]', 'null', '5', '"x"']],
    ['not-a-song', ['{}', '{"v":1,"song":{}}', '{"v":1,"audio":{"background":{"source":"stems"}}}']],
    [
      'invalid',
      [
        '{"song":{"a":1}}',
        '{"v":1,"song":{"a":1},"timing":{"policy":"x"}}',
        '{"v":1,"song":{"a":1},"layers":{"visual":5}}',
        '{"v":1,"song":{"a":1},"layers":"{}"}',
      ],
    ],
  ])('refuses as %s', (reason, values) => {
    for (const layers of values) expect(incomingDocument(layers)).toEqual({ trusted: false, reason });
  });
});
