/*
 * Checks the byte sources against a file of ten bytes that equal their offsets, so that a result
 * shows where it was read from. A fake fetcher notes the range of each request, which lets the
 * tests check what was asked for as well as what came back. It can serve ranges, ignore them, or
 * give an answer of a test's own.
 */
import { describe, expect, it } from 'vitest';
import { appFileByteSource, totalOf, urlByteSource } from './byte-sources';

const FILE = Uint8Array.from({ length: 10 }, (_, at) => at);

/** Serves the file; `answer` may give another answer to some requests. */
function serve({ ranges = true, answer = (_range: string): Response | null => null } = {}) {
  const asked: string[] = [];
  const fetcher = async (_url: string, { headers = {} }: RequestInit = {}) => {
    const range = new Headers(headers).get('range') ?? 'all';
    asked.push(range);
    const other = answer(range);
    if (other) return other;
    const [, from, last] = /bytes=(\d+)-(\d+)/.exec(range) ?? [];
    // A server that ignores ranges answers 200 with the whole file, as does a request without one.
    if (!ranges || from === undefined) return new Response(FILE);
    const part = FILE.slice(Number(from), Number(last) + 1);
    return new Response(part, { status: 206, headers: { 'content-range': `bytes ${from}-${last}/${FILE.length}` } });
  };
  return { asked, fetcher };
}

describe.each([true, false])('a served file, with ranges: %s', (ranges) => {
  it('is read where it is asked for, and not past its end', async () => {
    const { asked, fetcher } = serve({ ranges });
    const source = await urlByteSource('qxmedia://song/package/stem', fetcher);
    expect(source.size).toBe(10);
    expect([...(await source.read(2, 3))]).toEqual([2, 3, 4]);
    expect([...(await source.read(8, 4))]).toEqual([8, 9]);
    expect(await source.read(10, 4)).toHaveLength(0);
    // The first request is for the size. The read at 8 is cut to the file's end, and the one at 10
    // asks for nothing.
    expect(asked).toEqual(['bytes=0-0', 'bytes=2-4', 'bytes=8-9']);
  });
});

it.each<[what: string, answer: (range: string) => Response | null, message: string]>([
  ['is gone', () => new Response(null, { status: 404 }), 'a stem file answered 404'],
  [
    'goes while it is read',
    (range) => (range === 'bytes=0-0' ? null : new Response(null, { status: 404 })),
    'a stem file answered 404',
  ],
  [
    'has no known length',
    () => new Response('a', { status: 206, headers: { 'content-range': 'bytes 0-0/*' } }),
    'a stem file answered a range without its length',
  ],
  [
    'is replaced',
    (range) => (range === 'bytes=0-0' ? null : new Response('another')),
    'a stem file changed length while it was read',
  ],
])('a file that %s fails without naming its address', async (_what, answer, message) => {
  // Where the first request is answered normally, the size is 10 and the failure comes from the
  // read: `another` has 7 bytes, not 10. The message is compared whole, so no address can be in
  // it.
  const reading = urlByteSource('qxmedia://song/secret', serve({ answer }).fetcher).then(({ read }) => read(2, 3));
  await expect(reading).rejects.toMatchObject({ name: 'StemFileError', message });
});

it("reads one of the application's own files whole, at once", async () => {
  const { asked, fetcher } = serve();
  const source = await appFileByteSource('click.wav', fetcher);
  expect([source.size, ...(await source.read(8, 4))]).toEqual([10, 8, 9]);
  // One request without a range serves both the size and the read.
  expect(asked).toEqual(['all']);
  const missing = serve({ answer: () => new Response(null, { status: 500 }) });
  await expect(appFileByteSource('click.wav', missing.fetcher)).rejects.toThrow('an app file answered 500');
});

it.each([
  ['bytes 0-0/1048576 ', 1_048_576],
  ['bytes 0-0/*', null],
  [null, null],
])('reads the total of %j as %j', (header, total) => expect(totalOf(header)).toBe(total));
