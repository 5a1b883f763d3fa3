/*
 * Takes one feed through a table of answers, each row giving the reply, what a read should return
 * and the document held afterwards. The rows build on one another, since what is held carries over
 * from row to row.
 */
import { expect, it } from 'vitest';
import { networkSentence, STOCK_UNREACHABLE } from '../../../../shared/customer-copy/network';
import type { CatalogueAnswer } from '../../../../shared/ipc/catalogue';
import { FOREIGN_ANSWER } from '../../../../shared/network/failure-codes';
import { createTestBridge } from '../../testing/test-bridge';
import { stockFeedOf } from './stock-feed';

it('says why the list can’t be read, keeps what it holds meanwhile, and asks again the next time', async () => {
  const answers: readonly [CatalogueAnswer<unknown>, string | null | undefined, unknown][] = [
    [{ ok: false, status: 0, error: 'socket hang up' }, STOCK_UNREACHABLE, null],
    [{ ok: true, data: null }, null, null],
    [{ ok: true, data: 'old' }, null, 'old'],
    [{ ok: false, status: 0, error: FOREIGN_ANSWER }, networkSentence(FOREIGN_ANSWER), 'old'],
    [{ ok: true, data: null }, null, 'old'],
    [{ ok: true, data: { categories: [{}] } }, null, { categories: [{}] }],
    [{ ok: true, data: { categories: [{}] } }, null, { categories: [{}] }],
  ];
  let asked = 0;
  const { api, sent } = createTestBridge({
    answers: { 'catalogue:stock-feed': () => answers[asked++]?.[0] ?? { ok: true, data: null } },
  });
  const feed = stockFeedOf(api);
  for (const [, problem, document] of answers) {
    // The two reads share one request, so each row uses up exactly one answer; a second request
    // would put the table out of step.
    expect(await Promise.all([feed.read(), feed.read()])).toEqual([problem, problem]);
    expect(feed.held.getState()).toEqual({ document });
  }
  expect(asked).toBe(answers.length);
  // The picker is opened twice.
  for (const _ of answers.slice(-2)) expect(feed.takeUp()).toEqual({ categories: [{}] });
  // The warning's name depends on what was held when the read failed: null for the first, 'old'
  // for the second. Replacing 'old' logs one change, while the last row equals what is held and
  // logs none. Of the two openings, only the first finds the change still pending.
  expect(sent('diag:log').map(([{ level, tag, msg }]) => [level, tag, msg])).toEqual([
    ['warn', 'playlists.stock-feed.landing-unavailable', '{"reason":"socket hang up"}'],
    ['warn', 'playlists.stock-feed.revalidation-failed', JSON.stringify({ reason: FOREIGN_ANSWER })],
    ['event', 'playlists.stock-feed.changed', '{}'],
    ['event', 'playlists.stock-feed.updated', '{"categories":1}'],
  ]);
});
