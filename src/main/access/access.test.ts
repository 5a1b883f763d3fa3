/*
 * Drives the access service and the denial classifier without a network. Requests to the service
 * are parked in a list, so a test decides when and how each is settled, and a clock set by hand
 * decides how old a kept answer is. The classifier gets one prepared content answer per case.
 */
import { expect, it, test } from 'vitest';
import { problemType } from '../../shared/network/problem-detail';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { createAccessService } from './access-service';
import { createDenialClassifier } from './denial';

/**
 * `more` is spread last, so it can replace the type: that is how `foreign` becomes a 404 that
 * isn't the store's own refusal.
 */
const refusal = (statusCode: number, more: object = {}) =>
  Object.assign(new Error(`HTTP ${statusCode}`), {
    statusCode,
    problemDetail: { type: problemType('not-found'), ...more },
  });
/** Of a gateway in between. */
const foreign = refusal(404, { type: 'about:blank' });
const granted = { access: { has_access: true } };

/** The service answers each request when the test says so. */
function openAccess() {
  const asked: {
    readonly path: string;
    readonly answer: (body: unknown) => void;
    readonly fail: (f: Error) => void;
  }[] = [];
  const time = { nowMs: 0 };
  const diagnostics: unknown[] = [];
  const log = createRecordingLog();
  const access = createAccessService({
    api: { request: (path) => new Promise((answer, fail) => void asked.push({ path, answer, fail })) },
    nowMs: () => time.nowMs,
    onDiagnosticsRequest(request) {
      diagnostics.push(request);
      // A listener that fails must not spoil the access check: the answers below still have to
      // resolve.
      throw new Error('nobody listens');
    },
    log,
  });
  return { access, asked, time, diagnostics, log };
}

it('asks once for all who ask at the same time, and keeps the answer for five minutes', async () => {
  const { access, asked, time } = openAccess();
  // Both calls run as far as the request synchronously, so the second finds the first's read
  // already under way, and `asked` can be checked without waiting.
  const both = [access.checkAccess('var_a/b'), access.checkAccess('var_a/b')];
  expect(asked.map(({ path }) => path)).toEqual(['/v2/me/access/var_a%2Fb']);
  asked[0]?.answer(granted);
  expect((await Promise.all(both)).map(({ hasAccess }) => hasAccess)).toEqual([true, true]);

  // The answer was read at 0 and must be younger than 5 * 60,000 ms: at 299,999 it still serves,
  // at 300,000 it is asked for anew.
  time.nowMs = 299_999;
  await access.checkAccess('var_a/b');
  expect(asked).toHaveLength(1);
  time.nowMs = 300_000;
  void access.checkAccess('var_a/b');
  // Skipping the cache also skips the read in progress, which makes this the third request.
  void access.checkAccess('var_a/b', { skipCache: true });
  expect(asked).toHaveLength(3);
});

it('keeps nothing that was asked before the cache was cleared', async () => {
  const { access, asked } = openAccess();
  const early = access.checkAccess('a');
  // The clear swaps the maps while the request travels. Its answer lands in the old map, so the
  // early caller is served but the next check asks again.
  access.clearAccessCache();
  asked[0]?.answer(granted);
  expect(await early).toMatchObject({ hasAccess: true });
  void access.checkAccess('a');
  expect(asked).toHaveLength(2);
});

it('tells an item that is gone from a service that fails', async () => {
  const { access, asked, log } = openAccess();
  const gone = access.checkAccess('a');
  asked[0]?.fail(refusal(410));
  expect(await gone).toMatchObject({ notFound: true, reason: { code: 'content-removed' } });
  // A gone item isn't kept as an answer, so the same id leads to a new request.
  const failed = access.checkAccess('a');
  asked[1]?.answer({});
  await expect(failed).rejects.toThrow('The answer carried no access');
  const blocked = access.checkAccess('a');
  asked[2]?.fail(foreign);
  await expect(blocked).rejects.toThrow('HTTP 404');
  expect(log.lines.map(({ name }) => name.split('.').at(-1))).toEqual(['not-found', 'failed', 'failed']);
});

it("passes on support's request for diagnostics, whatever becomes of it", async () => {
  const { access, asked, diagnostics } = openAccess();
  const request = { requested: true, request_id: 'r', requested_at: '12' };
  const answers = [access.checkAccess('a'), access.checkAccess('b'), access.checkAccess('c')];
  asked[0]?.answer({ ...granted, diagnostics: request });
  asked[1]?.fail(refusal(404, { diagnostics: { ...request, note: 'Please' } }));
  asked[2]?.answer({ ...granted, diagnostics: { ...request, request_id: '' } });
  await Promise.all(answers);
  // The second comes from the problem detail of a 404. The text `12` has become a number and the
  // missing note null.
  expect(diagnostics).toEqual([
    { requestId: 'r', note: null, dateRequested: 12 },
    { requestId: 'r', note: 'Please', dateRequested: 12 },
  ]);
});

const files = [{ id: 'kept', size: null }];
// Each row gives the outcome of fetching the content and the denial that must follow. In the
// replaced case `file` is missing from the list too, but the alias is judged first.
test.each([
  ['a failed request', () => Promise.reject(new Error('ENOTFOUND')), { kind: 'access-denied', aliasMap: null }],
  ["another's refusal", () => Promise.reject(foreign), { kind: 'access-denied', aliasMap: null }],
  ['an item that is gone', () => Promise.reject(refusal(404)), { kind: 'item-removed' }],
  ['a replaced file', async () => ({ files, file_aliases: { file: 'kept' } }), { kind: 'replaced', newFileId: 'kept' }],
  ['a file left out', async () => ({ files }), { kind: 'file-removed' }],
  ['no list', async () => ({ files: null }), { kind: 'access-denied' }],
])('a refusal is judged by %s', async (_, fetchContent, denial) => {
  const refused = { hasAccess: false, accessType: null, lapses: false, files: [], notFound: false, reason: {} };
  expect(await createDenialClassifier({ fetchContent })('item', 'file', refused)).toMatchObject(denial);
});
