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
    [{ ok: true, data: 'new' }, null, 'new'],
  ];
  let asked = 0;
  const { api } = createTestBridge({
    answers: { 'catalogue:stock-feed': () => answers[asked++]?.[0] ?? { ok: true, data: null } },
  });
  const feed = stockFeedOf(api);
  for (const [, problem, document] of answers) {
    expect(await Promise.all([feed.read(), feed.read()])).toEqual([problem, problem]);
    expect(feed.held.getState()).toEqual({ document });
  }
  expect(asked).toBe(answers.length);
});
