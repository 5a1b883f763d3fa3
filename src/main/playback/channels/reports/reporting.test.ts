/*
 * Runs the reporting and the position channels against real repositories on a test database.
 * Before each test the handlers are registered on a small fake registry that keeps them by channel
 * name, and ask calls them as a window would. Only the preview desk is faked: it collects its
 * events in told.
 */
import { beforeEach, expect, it } from 'vitest';
import { createPlaybackReportRepository } from '../../../db/playback/playback-report-repository';
import { createPlaybackStateRepository } from '../../../db/playback/playback-state-repository';
import { openTestDatabase } from '../../../db/testing/open-test-database';
import type { PreviewReport } from '../../features/playback-features';
import { registerPositionIpc } from '../positions';
import { registerReportingIpc } from './reporting';

let told: PreviewReport[];
let reports: ReturnType<typeof createPlaybackReportRepository>;
let ask: (channel: string, ...args: unknown[]) => unknown;

beforeEach(() => {
  // A new database for each test also starts the row ids again at 1, which the log test counts on.
  const database = openTestDatabase();
  const answers = new Map<string, (...args: unknown[]) => unknown>();
  const claim = (channel: string, answer: (...args: unknown[]) => unknown) => void answers.set(channel, answer);
  // All three ways of registering land in the same map, so ask needn't know which one a channel
  // uses.
  const ipc = { handle: claim, on: claim, handleSync: claim };
  told = [];
  reports = createPlaybackReportRepository(database.ports);
  registerReportingIpc({
    ipc,
    reports,
    preview(event) {
      told.push(event);
      return { started: true };
    },
  });
  registerPositionIpc({ ipc, positions: createPlaybackStateRepository(database.ports) });
  ask = (channel, ...args) => answers.get(channel)?.(...args);
});

it('takes the reports of a preview, whatever can be read of them', () => {
  expect(['', null, 7].map((fileId) => ask('reporting:start-session', fileId))).toEqual(
    Array.from({ length: 3 }, () => ({ started: false })),
  );
  ask('reporting:start-session', 'file', '');
  expect(told.splice(0)).toEqual([{ kind: 'start', fileId: 'file', context: 'slide_view' }]);
  // A position may be a record or a bare number. Below zero it is raised to 0, and unreadable or
  // missing it is 0 too.
  for (const position of [{ position: 12.5 }, 3, -3, 'x', undefined]) ask('reporting:check-milestones', position);
  expect(told.map((event) => event.kind === 'milestone' && event.positionSec)).toEqual([12.5, 3, 0, 0, 0]);
});

it('answers the log of plays by their state', () => {
  const event = { serveId: 's', fileId: 'f', event: 'playback_started', eventTimestamp: 'then', createdAt: 1 };
  for (const sessionId of ['rep_1', 'rep_2']) reports.queue({ ...event, sessionId, itemTitle: 'Grace' });
  // Id 1 is the row of rep_1, queued first. It alone counts as sent from here on.
  reports.markSent([1], 5);
  const ids = (...filter: unknown[]) =>
    (ask('playback:get-log', ...filter) as { readonly session_id: string }[]).map(({ session_id }) => session_id);
  // The log lists the newest first, and a filter it doesn't know shows everything.
  expect([ids(), ids('sent'), ids({ filter: 'pending' }), ids('other')]).toEqual([
    ['rep_2', 'rep_1'],
    ['rep_1'],
    ['rep_2'],
    ['rep_2', 'rep_1'],
  ]);
  ask('playback:clear-sent');
  expect(ask('playback:get-log')).toMatchObject([{ id: 2, item_title: 'Grace', product_title: null, sent_at: null }]);
});

it('keeps where an item resumes, named in a row or in a record', () => {
  const key = { productId: 'p', variantId: null, fileId: 'f' };
  // The empty variant is stored as none, so the record with a null variant finds the same row.
  expect(ask('playback-position:save', 'p', '', 'f', 12.5, 60)).toEqual({ success: true });
  expect(ask('playback-position:get', key)).toMatchObject({ position: 12.5, duration: 60 });
  const unread = [
    ['p', null, '', 1, 2],
    ['p', null, 'f', -1, 2],
    ['p', null, 'f', 1, Number.POSITIVE_INFINITY],
    [{ ...key, position: 'soon', duration: 2 }],
  ];
  // In turn: no file id, a negative position, an endless duration, and a position that isn't a
  // number.
  expect(unread.map((args) => ask('playback-position:save', ...args))).toEqual(unread.map(() => ({ success: false })));
  expect([ask('playback-position:remove', key), ask('playback-position:remove', 'p')]).toEqual([
    { success: true },
    { success: false },
  ]);
  expect(ask('playback-position:get', 'p', null, 'f')).toBeNull();
});
