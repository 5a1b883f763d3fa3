/*
 * Drives the upload over a fake disk, a clock that stands at 0 and a request that reads the whole
 * form, then checks the answer, the bytes sent and the progress told. The `upload` helper sets
 * this up for one occasion and one HTTP answer. The last test leaves the helper aside and drives
 * the requests from support, with an upload whose outcome it picks and a clock that it moves by
 * hand.
 */
import { expect, test } from 'vitest';
import type { DiagUploadProgress } from '../../../shared/ipc/shell';
import { FOREIGN_ANSWER } from '../../../shared/network/failure-codes';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import type { HttpAnswer, HttpOptions } from '../../utils/http';
import { createSupportRequests } from './support-requests';
import { createDiagnosticsUpload, type UploadOccasion } from './upload-diagnostics';

/**
 * Status 0 stands for a request that throws, and an empty `logs` for a disk with nothing to
 * bundle. The default log's name bears the day of the clock, which the metadata then lists as
 * included.
 */
async function upload(occasion: UploadOccasion, statusCode: number, body: string, logs = ['a-1970-01-01.log']) {
  const log = createRecordingLog();
  const sent: { url: string; options: HttpOptions; text: string }[] = [];
  const told: string[] = [];
  const send = createDiagnosticsUpload({
    folder: '/logs',
    now: () => 0,
    disk: { list: async () => logs, sizeOf: async () => 1, read: async () => Buffer.from('x') },
    async request(url, options = {}): Promise<HttpAnswer> {
      if (statusCode === 0) throw new Error('ENOTFOUND');
      const source = options.body;
      const pieces: Uint8Array[] = [];
      // The body is a source that is opened and read piece by piece, so it is drained here to see
      // what would go over the line.
      if (typeof source === 'object' && 'open' in source) for await (const piece of source.open()) pieces.push(piece);
      const content = Buffer.concat(pieces);
      // Latin-1 makes one character of each byte, zip bytes included, so the text's length is the
      // number of bytes sent.
      sent.push({ url, options, text: content.toString('latin1') });
      // The full count comes twice, to show that nothing more is told once finalising has begun.
      for (const bytes of [0, 5, content.length, content.length]) options.onUploadProgress?.(bytes, content.length);
      return { statusCode, headers: {}, body };
    },
    address: () => 'https://api.test/diagnostics',
    headers: async () => ({ 'X-Device-Id': 'device' }),
    brand: 'player',
    facts: { app_version: '3.0.0', platform: 'linux', arch: 'x64' },
    newId: () => 'id-1',
    log,
  });
  const answer = await send(occasion, ({ phase, progressId }: DiagUploadProgress) =>
    told.push(`${phase} ${progressId}`),
  );
  return { answer, sent, told };
}

test('sends a form that the service knows, and tells how far it is', async () => {
  const { answer, sent, told } = await upload({ requestId: 'r1' }, 200, '{"bundle_id":42}');
  expect(answer).toEqual({ success: true, progressId: 'id-1', bundleId: 42 });
  // Four reports of bytes give three 'uploading' and one 'finalising'; the fourth report adds
  // nothing.
  expect(told.map((line) => line.split(' ')[0])).toEqual([
    'preparing',
    'uploading',
    'uploading',
    'uploading',
    'finalising',
    'done',
  ]);
  // The default only satisfies the types: had nothing been sent, the empty address would fail the
  // next check.
  const [{ url, options, text } = { url: '', options: {}, text: '' }] = sent;
  expect(url).toBe('https://api.test/diagnostics');
  expect(options.headers).toEqual({
    'X-Device-Id': 'device',
    'Content-Type': 'multipart/form-data; boundary=----VeziReraruDiagid1',
  });
  // The size that the body declares must equal the bytes it really yields.
  expect(typeof options.body === 'object' && 'size' in options.body && options.body.size).toBe(text.length);
  const metadata =
    '{"app_version":"3.0.0","platform":"linux","arch":"x64","electron_version":null,"brand":"player","date_uploaded":"1970-01-01T00:00:00.000Z","days_included":["1970-01-01"],"days_dropped":[],"triggered_by":"server","request_id":"r1"}';
  // Drops each line that holds a character outside printable ASCII, which takes out the zip's
  // binary content and leaves the form's own lines, empty ones included.
  expect(text.split('\r\n').filter((line) => !/[^ -~]/.test(line))).toEqual([
    '------VeziReraruDiagid1',
    'Content-Disposition: form-data; name="file"; filename="player-diagnostics-1970-01-01.zip"',
    'Content-Type: application/zip',
    '',
    '------VeziReraruDiagid1',
    'Content-Disposition: form-data; name="metadata"',
    'Content-Type: application/json',
    '',
    metadata,
    '------VeziReraruDiagid1--',
    '',
  ]);
});

const problem = (code: string) => JSON.stringify({ type: `https://api.test/errors/${code}`, detail: 'Why.' });

// The 429 row has a problem body with a detail of its own, yet expects the fixed text. The 200 row
// is a page from something other than the service, and the 0 row is the request that throws.
test.each([
  [429, problem('rate-limited'), 'rate_limited', 'Too many uploads'],
  [401, problem('not_authenticated'), 'not_authenticated', 'Why.'],
  [422, '{"detail":"Why."}', 'unknown', 'Why.'],
  [500, 'oops', 'unknown', 'HTTP 500'],
  [302, '', 'unknown', 'HTTP 302'],
  [200, '<h1>Blocked', 'network_error', FOREIGN_ANSWER],
  [0, '', 'network_error', 'ENOTFOUND'],
])('says why it was not taken (%i %s)', async (status, body, errorCode, error) => {
  const { answer, told } = await upload({ report: { message: '' } }, status, body);
  expect(answer).toEqual({ success: false, progressId: 'id-1', errorCode, error });
  expect(told.at(-1)).toBe('failed id-1');
});

test('without logs nothing is sent', async () => {
  const { answer, sent, told } = await upload({ report: { message: 'x' } }, 200, '', []);
  // The missing logs are noticed after 'preparing' and before any request, so no 'uploading' is
  // told.
  expect([answer.errorCode, sent, told]).toEqual(['no_logs', [], ['preparing id-1', 'failed id-1']]);
});

test('support’s requests are fulfilled once each, and wait longer after each failure', async () => {
  // The fakes read this at each call, so a change here takes effect with the next `take`.
  const state = { nowMs: 0, signedIn: false, errorCode: null as string | null };
  const uploaded: string[] = [];
  const cleared: string[] = [];
  const log = createRecordingLog();
  const requests = createSupportRequests({
    maySend: () => state.signedIn,
    async upload({ requestId }) {
      uploaded.push(requestId);
      const { errorCode } = state;
      return errorCode === null
        ? { success: true, progressId: '' }
        : { success: false, progressId: '', errorCode, error: '' };
    },
    async clear(requestId) {
      cleared.push(requestId);
      // Clearing fails after the upload went well. The request still counts as fulfilled, so 'a'
      // is not uploaded a second time below.
      throw new Error('offline');
    },
    now: () => state.nowMs,
    log,
  });
  const take = (requestId: string) => requests.take({ requestId, note: null });
  // Signed out, the request is passed over but not used up: the same 'a' is uploaded once signed
  // in.
  await take('a');
  expect(uploaded).toEqual([]);
  state.signedIn = true;
  // 'b' arrives while 'a' is being handled and is not uploaded; the later 'a' has already been
  // fulfilled.
  await Promise.all([take('a'), take('b')]);
  await take('a');
  expect([uploaded, cleared, log.lines.at(-1)?.name]).toEqual([['a'], ['a'], 'diag.poller.clear-failed']);

  /** How long the failure holds the next request up. */
  async function heldAfter(errorCode: string): Promise<number> {
    state.errorCode = errorCode;
    await take('c');
    const count = uploaded.length;
    // The hold is read from the last log line, which names it `delayMs` or `backoffMs`.
    const { delayMs, backoffMs } = log.lines.at(-1)?.payload ?? {};
    const hold = Number(delayMs ?? backoffMs);
    // One millisecond before the hold ends, 'c' must still be turned away. The clock then moves
    // that last millisecond, so the next call starts exactly when the hold is over.
    state.nowMs += hold - 1;
    await take('c');
    expect(uploaded).toHaveLength(count);
    state.nowMs += 1;
    return hold / 60_000;
  }
  expect(await heldAfter('unknown')).toBe(1);
  expect(await heldAfter('network_error')).toBe(2);
  // Being rate limited holds for a fixed hour and leaves the ladder alone: after 1 and 2 minutes
  // the next ordinary failure waits 4, not 8.
  expect(await heldAfter('rate_limited')).toBe(60);
  expect(await heldAfter('unknown')).toBe(4);
  // A success takes the ladder back to its first step.
  state.errorCode = null;
  await take('d');
  const ladder: number[] = [];
  for (let failures = 0; failures < 10; failures += 1) ladder.push(await heldAfter('unknown'));
  // The wait doubles from 1 minute to 128; the next step would be 256 and is capped at 240.
  expect(ladder).toEqual([1, 2, 4, 8, 16, 32, 64, 128, 240, 240]);
});
