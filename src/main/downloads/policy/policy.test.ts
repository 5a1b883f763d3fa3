/*
 * Holds the download policy to worked cases: when a transfer may start, whether a failure is
 * retried and how it is logged, what names reach the disk, and what size a completed file should
 * have. The functions are called directly with plain values, without disk, network or database.
 * Several expectations guard data that already exists, such as stored messages and folder names,
 * so a changed expectation can mean that old rows or files are no longer recognised.
 */
import { describe, expect, it, test } from 'vitest';
import { strangerAnswer, strangerFailure } from '../../../shared/network/failure-codes';
import { problemType } from '../../../shared/network/problem-detail';
import { buildContentRemovedProblem } from '../../../shared/store/refusals';
import { itemFolderSegments, sanitiseFilename, stockFileName } from './disk-names';
import { DownloadError } from './download-error';
import { classifyFailure, failureReasonCode, isNetworkErrorMessage } from './failures';
import { batchAccessType, expectedCompletedBytes } from './row-rules';
import { DOWNLOAD_DEFAULTS, mayStartTransfer } from './tuning';

const MB = 1024 * 1024;

// These cases rest on DOWNLOAD_DEFAULTS, so new defaults may move them. Beside two running
// transfers 25 MB may start and 30 MB may not; a sixth small file may start, a seventh may not. A
// size of 0 doesn't pass as small.
test.each([
  [2, 30 * MB, false],
  [2, 25 * MB, true],
  [5, 1, true],
  [6, 1, false],
  [1, null, true],
  [2, 0, false],
])('with %i running, the next file of %s bytes may start: %s', (running, bytes, may) => {
  expect(mayStartTransfer(running, bytes, DOWNLOAD_DEFAULTS)).toBe(may);
});

describe('a failed attempt', () => {
  const problem = { type: 'x', title: 'No', detail: 'No.', status: 403 };
  const gone = { ...problem, type: problemType('gone'), status: 410 };
  // With three retries allowed, a count of 2 still retries and 3 doesn't. An empty action object
  // is enough to stop retrying, since any object is truthy. The about:blank case keeps status 410
  // and is still retried: the problem's type marks removed content, not its status.
  it.each([
    [new Error('ECONNRESET'), 2, { willRetry: true, contentRemoved: false }],
    [new Error('ECONNRESET'), 3, { willRetry: false, contentRemoved: false }],
    [new DownloadError('No', problem), 0, { willRetry: true, contentRemoved: false }],
    [new DownloadError('No', { ...problem, action: {} }), 0, { willRetry: false, contentRemoved: false }],
    [new DownloadError('No', gone), 0, { willRetry: false, contentRemoved: true }],
    [new DownloadError('No', { ...gone, type: 'about:blank' }), 0, { willRetry: true, contentRemoved: false }],
    [new DownloadError('No', null, { final: true }), 0, { willRetry: false, contentRemoved: false }],
  ])('%s after %i retries', (failure, retries, outcome) => {
    expect(classifyFailure(failure, retries, 3)).toEqual(outcome);
  });

  // The order of the checks shows here: an error code wins over an HTTP status in the same
  // message, and the stored network phrases come last. "Server returned 503" has none of these, as
  // a status counts only after "HTTP".
  it.each([
    ['Server returned 503', 'unexplained'],
    ['HTTP 503', 'http-503'],
    ['ECONNRESET after HTTP 404', 'ECONNRESET'],
    ['net::ERR_INTERNET_DISCONNECTED', 'ERR_INTERNET_DISCONNECTED'],
    ['Download incomplete — received 1 of 2 bytes', 'network'],
  ])('%s is logged as %s', (message, code) => expect(failureReasonCode(message, null)).toBe(code));

  it("is logged by the service's own word where it gave one", () => {
    expect(failureReasonCode('No', buildContentRemovedProblem('item'))).toBe('content-removed');
    // Once there is a problem detail the message isn't read at all, so ECONNRESET is lost; type
    // "x" yields no code.
    expect(failureReasonCode('ECONNRESET', problem)).toBe('untyped-problem');
  });

  it('is known again by its stored message', () => {
    expect(isNetworkErrorMessage('Download idle for 60000ms — aborted')).toBe(true);
    expect(isNetworkErrorMessage('Server returned 403')).toBe(false);
    // Ties the messages made elsewhere to the patterns kept in failures.ts: rewording one side
    // alone would fail here.
    for (const status of [200, 502]) {
      expect(isNetworkErrorMessage(strangerFailure(strangerAnswer(status)).message)).toBe(true);
    }
    // As earlier releases have stored them.
    expect(isNetworkErrorMessage('This network answers in place of the online service. It may have a …')).toBe(true);
    expect(isNetworkErrorMessage("The online service can't answer right now. Please try again …")).toBe(true);
  });
});

describe('a name on the disk', () => {
  // Names of dots alone become as many underscores, and an empty name becomes one. A long name
  // gives up its stem and not its extension: 200 characters less the 4 of ".mp4" leave 196.
  it.each([
    ['  Amazing   Grace: live? ', 'Amazing Grace_ live_'],
    ['..', '__'],
    ['../../etc', '.._.._etc'],
    ['', '_'],
    ['a\u0000b', 'a_b'],
    ['a'.repeat(250), 'a'.repeat(200)],
    [`${'a'.repeat(250)}.mp4`, `${'a'.repeat(196)}.mp4`],
  ])('%j is kept as %j', (name, kept) => expect(sanitiseFilename(name)).toBe(kept));

  it('never is longer than a disk takes', () => {
    // Each "é" takes two bytes, so the cut to 200 characters still leaves 396 bytes. The stem then
    // shrinks to 121 letters, 246 bytes with the extension, just under the limit of 247.
    const name = sanitiseFilename(`${'é'.repeat(199)}.mp4`);
    expect(Buffer.byteLength(name)).toBeLessThanOrEqual(247);
    expect(name.endsWith('é.mp4')).toBe(true);
  });

  it('leads into the folder of its item and no other', () => {
    const item = { type: 'variant', productId: 'p', variantId: 'var_1', title: 'Grace' };
    expect(itemFolderSegments(item, true)).toEqual(['subscription', 'variant_var_1', 'Grace']);
    // An empty variant id counts as none, so the product id names the folder, and the missing
    // title falls back to it too. Its slash becomes an underscore, which keeps the path from
    // climbing.
    expect(itemFolderSegments({ type: undefined, productId: '../x', variantId: '', title: null }, false)).toEqual([
      'library',
      'undefined_.._x',
      '.._x',
    ]);
    expect(stockFileName('Loop 1', null)).toBe('Loop 1.mp4');
  });
});

// A served total wins over the catalogue's size, but 0 counts as unknown. The bytes downloaded are
// the last resort: 7 gives way to the catalogue's 5 and counts only when nothing else is known.
test.each([
  [
    { totalBytes: 9, fileSize: 5 },
    { expected: 9, source: 'served' },
  ],
  [
    { totalBytes: 0, downloadedBytes: 7, fileSize: 5 },
    { expected: 5, source: 'catalogue' },
  ],
  [{ downloadedBytes: 7 }, { expected: 7, source: 'served' }],
  [{ totalBytes: 9, accessType: 'user_media' as const }, null],
  [{ totalBytes: 9, localPath: null }, null],
  [{}, null],
])('a completed file with %j should have %j', (facts, expected) => {
  // Each case overrides only the facts it names; with none, no size is known and the answer is
  // null.
  const row = {
    accessType: 'store',
    localPath: '/f',
    totalBytes: null,
    downloadedBytes: null,
    fileSize: null,
  } as const;
  expect(expectedCompletedBytes({ ...row, ...facts })).toEqual(expected);
});

test('a batch is logged by one word', () => {
  const free = { accessType: 'store', lapses: 0 } as const;
  const stock = { accessType: 'stock', lapses: 1 } as const;
  // Passed straight to map, batchAccessType also receives the index and the whole array, so it
  // must not give meaning to further arguments.
  expect([[free, free], [free, stock], [{ accessType: null, lapses: null }]].map(batchAccessType)).toEqual([
    'free',
    'mixed',
    null,
  ]);
});
