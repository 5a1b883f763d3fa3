/*
 * Drives the daily replacement check with a hand-set clock, a wait that ends at once and ports
 * that read one mutable `state`. Tests change that state between runs, then compare `asked`, the
 * item ids requested, with `done`, what was made of the answers. A fresh check is opened before
 * each test, since the check remembers its unfinished day between runs.
 */
import { beforeEach, expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import type { FileRow } from '../../db/schema';
import { failureOf } from '../testing/open-store';
import { createReplacementCheck } from './replacement-check';

const HOUR_MS = 3_600_000;

function openCheck() {
  const state = {
    nowMs: 1e12,
    checkedAt: null as number | null,
    isServiceActive: false,
    isAuthenticated: true,
    aliases: null as unknown,
    isSong: false,
    fails: new Map<string, Error>(),
    // Runs after the id is noted and before the answer is given, so a test can change the world
    // while a request is under way.
    onAsk: (): void => undefined,
  };
  const asked: string[] = [];
  const done: string[] = [];
  const row = (fileId: string, changes: Partial<FileRow> = {}) =>
    ({
      fileId,
      productId: fileId,
      variantId: null,
      accessType: 'store',
      supersededAt: null,
      contentRemovedAt: null,
      ...changes,
    }) as FileRow;
  // Six rows make two items to ask for: `a` and `a2` share the product `a`, `b` stands alone, and
  // the stock, superseded and removed rows are left out.
  const rows = [
    row('a'),
    row('a2', { productId: 'a' }),
    row('b'),
    row('stock', { accessType: 'stock' }),
    row('film', { supersededAt: 1 }),
    row('gone', { contentRemovedAt: 1 }),
  ];
  const log = createRecordingLog();
  const check = createReplacementCheck({
    content: {
      async fetchContent(itemId) {
        asked.push(itemId);
        state.onAsk();
        const failure = state.fails.get(itemId);
        if (failure) throw failure;
        return { files: null, file_aliases: state.aliases };
      },
    },
    completedRows: () => rows,
    applyAnswer: async (_, itemId) => done.push(`applied ${itemId}`),
    // The first kept answer turns the item into a song, which is the change that triggers `offer`;
    // later ones find it already so.
    keepAnswer(_, itemId) {
      done.push(`kept ${itemId}`);
      state.isSong = true;
    },
    listsSongPackage: () => state.isSong,
    offerMoved: () => void done.push('offer'),
    lastCheckedAt: () => state.checkedAt,
    recordChecked(atMs) {
      state.checkedAt = atMs;
    },
    nowMs: () => state.nowMs,
    wait: async () => undefined,
    isServiceActive: () => state.isServiceActive,
    isAuthenticated: () => state.isAuthenticated,
    log,
  });
  return { ...check, state, asked, done, log };
}
let check: ReturnType<typeof openCheck>;
beforeEach(() => {
  check = openCheck();
});

it('asks of each held item once a day', async () => {
  const { state, asked, done, runIfDue } = check;
  // The first call marks itself as running before it first awaits, so the second returns without
  // asking.
  await Promise.all([runIfDue(), runIfDue()]);
  expect([asked, done]).toEqual([
    ['a', 'b'],
    ['kept a', 'offer', 'kept b'],
  ]);
  state.nowMs += 23 * HOUR_MS;
  await runIfDue();
  expect(asked).toHaveLength(2);
  // 23 hours and one more make exactly 24, which already counts as due.
  state.nowMs += HOUR_MS;
  // `a2` is a held file id, so both answers now go to `applyAnswer` and not to `keepAnswer`.
  state.aliases = { a2: 'new' };
  await runIfDue();
  expect(done.slice(3)).toEqual(['applied a', 'applied b']);
  // A last check that lies ahead of the clock counts as due, which brings the requests to six.
  state.checkedAt = state.nowMs + 1;
  await runIfDue();
  expect(asked).toHaveLength(6);
});

it('gives way to a service and to a lost network, and goes on where it was', async () => {
  const { state, asked, done, runIfDue } = check;
  // The service starts during the second request, so the answer for `b` is dropped and `b` stays
  // owed.
  state.onAsk = () => {
    state.isServiceActive = asked.length === 2;
  };
  await runIfDue();
  await runIfDue();
  expect([asked, done]).toEqual([
    ['a', 'b'],
    ['kept a', 'offer'],
  ]);
  state.isServiceActive = false;
  state.fails.set('b', new Error('getaddrinfo ENOTFOUND'));
  // Five offline failures exceed the limit of three tries, yet `b` isn't given up, because being
  // offline doesn't count as a try.
  for (let times = 0; times < 5; times += 1) await runIfDue();
  expect(state.checkedAt).toBeNull();
  state.fails.clear();
  await runIfDue();
  expect(new Set(asked.slice(2))).toEqual(new Set(['b']));
  expect(check.log.lines.at(-1)?.payload).toEqual({ items: 2, replaced: 0, failed: 0 });
});

it.each([
  [404, 1],
  [500, 3],
])('an item that answers %i is given up after %i tries', async (status, tries) => {
  check.state.fails.set('a', failureOf(status));
  // With 500, the first two runs stop at `a` and the third gives it up, goes on to `b` and records
  // the day. With 404 the first run does all that. The runs left over find nothing due.
  for (let times = 0; times < 4; times += 1) await check.runIfDue();
  expect(check.asked.filter((itemId) => itemId === 'a')).toHaveLength(tries);
  expect(check.log.lines.at(-1)?.payload).toMatchObject({ failed: 1 });
});

it('forgets the day with its customer', async () => {
  check.state.fails.set('b', failureOf(500));
  await check.runIfDue();
  // A run while signed out asks nothing but drops the progress, so `a`, already done, is asked for
  // again.
  check.state.isAuthenticated = false;
  await check.runIfDue();
  check.state.isAuthenticated = true;
  await check.runIfDue();
  expect(check.asked).toEqual(['a', 'b', 'a', 'b']);
});
