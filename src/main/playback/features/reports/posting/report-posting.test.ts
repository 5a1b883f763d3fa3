import { beforeEach, expect, it } from 'vitest';
import type { ApiRequestParams, ApiResponse } from '../../../../../shared/ipc/auth';
import { createRecordingLog } from '../../../../../shared/testing/recording-log';
import { recordOf } from '../../../../../shared/values/json';
import { createPlaybackReportRepository } from '../../../../db/playback/playback-report-repository';
import { openTestDatabase } from '../../../../db/testing/open-test-database';
import { createFakeTime } from '../../../testing/fake-time';
import { createReportPosting } from './report-posting';
import { createReportSender } from './report-sender';

const OK: ApiResponse = { success: true, status: 200, data: {} };

let time: ReturnType<typeof createFakeTime>;
let log: ReturnType<typeof createRecordingLog>;
beforeEach(() => {
  time = createFakeTime();
  log = createRecordingLog();
});

/** Reports that wait in a real database, before a service that answers as the test says. */
function waiting(serveIds: readonly string[], answer: (sent: readonly string[]) => ApiResponse | Promise<ApiResponse>) {
  const stored = createPlaybackReportRepository(openTestDatabase().ports);
  const queue = (serveId: string) =>
    stored.queue({
      sessionId: 'rep_1',
      serveId,
      fileId: 'file',
      event: 'playback_started',
      eventTimestamp: '2027-01-03T10:00:00.000Z',
      createdAt: 1,
    });
  for (const serveId of serveIds) queue(serveId);
  /** Every post, by its serve ids. */
  const posts: string[][] = [];
  // The sender asks at each batch, so a test can sign the account out or in after everything is
  // wired up.
  const account = { isSignedIn: true };
  async function request({ body }: ApiRequestParams): Promise<ApiResponse> {
    const events = recordOf(body).events as { readonly id: string }[];
    posts.push(events.map(({ id }) => id));
    return answer(posts.at(-1) ?? []);
  }
  const send = createReportSender({ request, isAuthenticated: () => account.isSignedIn, log });
  const posting = createReportPosting({ stored, send, timers: time.timers, now: time.clock, log });
  const left = (filter: 'pending' | 'rejected') => stored.getEventLog(filter).map(({ serveId }) => serveId);
  return { posting, posts, queue, left, account };
}

const named = (count: number) => Array.from({ length: count }, (_, place) => `serve-${place}`);
/**
 * Takes the lines out of the log as it reads them, so a second call shows only what was logged
 * since.
 */
const logged = () => log.lines.splice(0).map(({ name, payload }) => [name.replace('playback.reporting.', ''), payload]);

it('posts all that waits in batches of a hundred, at the start and every ten minutes', async () => {
  const { posting, posts, queue, left } = waiting(named(250), () => OK);
  time.pass(0);
  // A run that is already under way is returned as it is, so awaiting `post()` also waits for one
  // that a timer began.
  await posting.post();
  expect(posts.map(({ length }) => length)).toEqual([100, 100, 50]);
  queue('later');
  time.pass(600_000);
  await posting.post();
  expect([posts.at(-1), left('pending')]).toEqual([['later'], []]);
});

it('is done only when what was stored before is posted too, and posts nothing twice', async () => {
  let answer: (response: ApiResponse) => void = () => undefined;
  const { posting, posts, queue } = waiting(['first'], (sent) =>
    sent[0] === 'first' ? new Promise((resolve) => (answer = resolve)) : OK,
  );
  const running = posting.post();
  // The run yields once before it reads the database. These turns let it read and send `first`, so
  // that `last` is stored too late for that batch and `answer` holds the real resolver.
  await Promise.resolve();
  await Promise.resolve();
  queue('last');
  const flushed = posting.post();
  answer(OK);
  await flushed;
  expect(posts).toEqual([['first'], ['last']]);
  await running;
});

it('gives up only the reports that the service refuses', async () => {
  const unknown = ['serve-7', 'serve-8', 'serve-60'];
  const { posting, posts, left } = waiting(named(120), (sent) =>
    sent.some((id) => unknown.includes(id))
      ? { success: false, status: 422, data: { reason: 'serve_not_found' }, error: 'Unprocessable' }
      : OK,
  );
  await posting.post();
  expect(left('rejected').sort()).toEqual([...unknown].sort());
  expect(left('pending')).toEqual([]);
  // Halving keeps this low. If rows come in the order queued, the first hundred take 27 posts to
  // single out the three, and the other twenty take one: 28 in all.
  expect(posts.length).toBeLessThan(40);
  // All three fall in the first batch of a hundred, whose refusals are gathered and logged in one
  // line.
  expect(logged()).toContainEqual(['batch-rejected', { count: 3 }]);
});

it.each<[string, ApiResponse, string, number]>([
  ['no network', { success: false, status: 0, data: null, error: 'offline' }, 'batch-failed', 2],
  ['an expired session', { success: false, status: 401, data: null, code: 'session-expired' }, 'batch-halted', 1],
])('keeps its reports through %s', async (_, answer, line, tries) => {
  const { posting, posts, left } = waiting(['a'], () => answer);
  await posting.post();
  expect(logged().map(([name]) => name)).toEqual([line]);
  time.pass(600_000);
  await Promise.resolve();
  await posting.post();
  expect(left('pending')).toEqual(['a']);
  // A lower bound, because a halt only ends the ten-minute timer: an explicit `post()` still
  // sends.
  expect(posts.length).toBeGreaterThanOrEqual(tries);
});

it('says once that nobody is signed in', async () => {
  const { posting, posts, account } = waiting(['a'], () => OK);
  account.isSignedIn = false;
  await posting.post();
  await posting.post();
  // The second `post()` meets the sender's flag and stays silent. The report remains pending, so
  // it goes out after the sign-in.
  expect(logged()).toEqual([['signed-out', { queued: 1 }]]);
  account.isSignedIn = true;
  await posting.post();
  expect(posts).toEqual([['a']]);
});
