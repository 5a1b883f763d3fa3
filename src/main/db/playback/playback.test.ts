/*
 * Exercises the stores for resume points and for playback reports against a test database that is
 * opened afresh for each test. The tests move the database's clock by hand, so ages and limits
 * come out to the second. Report ids count up from 1 in a fresh database, which lets the
 * expectations name rows by number.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { DOWNLOAD_EVENT_SESSION_ID } from '../../../shared/playback/playback-report-rules';
import { openTestDatabase, type TestDatabase } from '../testing/open-test-database';
import { createPlaybackReportRepository, type PlaybackReportRepository } from './playback-report-repository';
import { createPlaybackStateRepository } from './playback-state-repository';

const DAY = 86_400;

let database: TestDatabase;
beforeEach(() => {
  database = openTestDatabase();
});

describe('a resume point', () => {
  it('is kept to the fraction of a second, a variant apart', () => {
    const state = createPlaybackStateRepository(database.ports);
    state.upsertPosition('p', null, 'f', 1.5, 60);
    // Lands on the row of the write before it, so 12.345 and 60.5 replace 1.5 and 60; the write
    // for `look` below makes a row of its own.
    state.upsertPosition('p', '', 'f', 12.345, 60.5);
    state.upsertPosition('p', 'look', 'f', 3, 60);
    const point = { position: 12.345, duration: 60.5, updatedAt: database.time.nowSec };
    expect([state.getPosition('p', null, 'f'), state.getPosition('p', '', 'f')]).toEqual([point, point]);
    // Removing the point without a variant must leave that of `look`, which is why its 3 is still
    // expected.
    state.removePosition('p', null, 'f');
    expect([state.getPosition('p', null, 'f'), state.getPosition('p', 'look', 'f')?.position]).toEqual([null, 3]);
  });

  it('goes after 90 days', () => {
    const state = createPlaybackStateRepository(database.ports);
    state.upsertPosition('p', null, 'old', 1, 60);
    database.time.nowSec += 2 * DAY;
    state.upsertPosition('p', null, 'new', 1, 60);
    // At the cleanup `old` is 2 + 89 = 91 days of age and `new` is 89, one on each side of the
    // limit of 90.
    database.time.nowSec += 89 * DAY;
    state.cleanupOldPositions();
    expect([state.getPosition('p', null, 'old'), state.getPosition('p', null, 'new')?.position]).toEqual([null, 1]);
    state.clearPositions();
    expect(state.getPosition('p', null, 'new')).toBeNull();
  });

  it('follows its file to a new id, and wins there', () => {
    const state = createPlaybackStateRepository(database.ports);
    state.upsertPosition('p', null, 'old', 10, 60);
    // This point stands in the way of the rewritten one and has to give way: 10 is expected, not
    // 20. The point of `q` has no rival and keeps its 30.
    state.upsertPosition('p', null, 'new', 20, 60);
    state.upsertPosition('q', null, 'new', 30, 60);
    state.rewritePositionFileId('old', 'new');
    expect(['p', 'q'].map((product) => state.getPosition(product, null, 'new')?.position)).toEqual([10, 30]);
    expect(state.getPosition('p', null, 'old')).toBeNull();
  });
});

describe('the reports of plays', () => {
  let reports: PlaybackReportRepository;
  // Runs after the outer hook, so the database that it takes the ports from is already open.
  beforeEach(() => {
    reports = createPlaybackReportRepository(database.ports);
  });

  const queue = (fileId: string, sessionId = 'rep_1', itemTitle: string | null = null) => {
    // Moves the clock on by a second for each report, so the order by time matches the order of
    // the ids. Both stamps come from this one value.
    const createdAt = ++database.time.nowSec;
    const eventTimestamp = new Date(createdAt * 1000).toISOString();
    reports.queue({ sessionId, serveId: 's', fileId, event: 'playback_started', eventTimestamp, createdAt, itemTitle });
  };
  const idsOf = (rows: readonly { readonly id: number }[]) => rows.map(({ id }) => id);

  it('wait until the service has taken or refused them', () => {
    for (const fileId of ['a', 'b', 'c', 'd']) queue(fileId, 'rep_1', 'Grace');
    expect(idsOf(reports.getUnsent(3))).toEqual([1, 2, 3]);
    expect(reports.getUnsent()[0]).toMatchObject({ fileId: 'a', context: null, rejected: 0, sentAt: null });
    // The title is kept in the log but isn't among the columns that are sent.
    expect(reports.getUnsent()[0]).not.toHaveProperty('itemTitle');

    const sentAt = database.time.nowSec;
    // An empty list must touch no row; if it marked them all, report 4 would not be waiting below.
    reports.markSent([], sentAt);
    // A second earlier than report 2, which puts the two on either side of the cleanup's limit
    // once a day has passed.
    reports.markSent([1], sentAt - 1);
    reports.markSent([2], sentAt);
    reports.markRejected([3]);
    database.time.nowSec += DAY;
    expect(idsOf(reports.getUnsent())).toEqual([4]);
    reports.cleanupOld();
    // The limit is now exactly `sentAt`: report 1 lies below it and goes, report 2 equals it and
    // stays. Reports 3 and 4 have no sending time, so their age doesn't matter.
    expect(idsOf(reports.getEventLog())).toEqual([4, 3, 2]);
    reports.clearSent();
    // A refused report isn't a sent one, so 3 outlives the clearing of what was sent.
    expect(idsOf(reports.getEventLog())).toEqual([4, 3]);
    reports.clear();
    expect(reports.getEventLog()).toEqual([]);
  });

  it('are listed with their files, without the downloads', () => {
    database.sqlite.exec(`INSERT INTO files (file_id, product_id, filename, product_title, variant_title)
      VALUES ('film', 'p', 'film.mp4', 'Grace', 'Live')`);
    queue('film');
    queue('film', DOWNLOAD_EVENT_SESSION_ID);
    // No row in `files` has this id. The report must still be listed, with null for what the file
    // would have told.
    queue('streamed', 'rep_2', 'Hope');
    reports.markRejected([1]);
    const log = reports.getEventLog();
    expect(log).toMatchObject([
      { fileId: 'streamed', itemTitle: 'Hope', fileTitle: null, productId: null },
      { fileId: 'film', fileTitle: 'film.mp4', productTitle: 'Grace', variantTitle: 'Live', productId: 'p' },
    ]);
    const filtered = (['pending', 'sent', 'rejected'] as const).map((filter) => idsOf(reports.getEventLog(filter)));
    // The download has id 2 and is unsent as well, yet it is missing from the pending ones: the
    // log leaves downloads out under every filter.
    expect(filtered).toEqual([[3], [], [1]]);
  });
});
