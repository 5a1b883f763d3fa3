/*
 * Checks how bucketsOf sorts queue entries into sections and how viewOf words a row, with nothing
 * drawn. The entries are made from a record of file ids and statuses, and seq follows the order in
 * which they are written, so a later file counts as newer. Ids that begin with stock_service_ fall
 * into one group, which has to come out as a single row whatever its files are doing.
 */
import { expect, it } from 'vitest';
import type { QueueEntry, QueueStatus } from '../../../window/downloads/queue/queue-state';
import { productQueueGroups } from '../../../window/downloads/service-music/queue-groups';
import { bucketsOf, type SectionId, viewOf } from './queue-rows';

const groups = productQueueGroups(null);
/**
 * Stands in for the spelling and changes nothing, so the expected texts can be compared as they
 * are.
 */
const asWritten = (text: string) => text;

/**
 * What is passed as more goes onto each entry and overrides the defaults. The default percent has
 * a fraction so that rounding shows: 40.4 is expected as 40 further down.
 */
function entriesOf(files: Readonly<Record<string, QueueStatus>>, more: Partial<QueueEntry> = {}) {
  return new Map(
    Object.entries(files).map(([fileId, status], index): [string, QueueEntry] => [
      fileId,
      {
        fileId,
        status,
        percent: 40.4,
        productId: null,
        variantId: null,
        title: fileId,
        productTitle: null,
        fileSize: null,
        seq: index,
        ...more,
      },
    ]),
  );
}

// In these cases a downloading file outranks a paused one, and a paused one a queued one. Pausing
// the whole queue moves a queued group to paused. A refresh makes a group active though its file
// is completed, and lists it even without entries. Only a group whose files have all completed,
// with no refresh, counts as completed.
it.each<[Record<string, QueueStatus>, paused: boolean, refreshed: string | null, SectionId]>([
  [{ stock_service_a: 'downloading', stock_service_b: 'paused' }, false, null, 'active'],
  [{ stock_service_a: 'queued', stock_service_b: 'paused' }, false, null, 'paused'],
  [{ stock_service_a: 'queued' }, true, null, 'paused'],
  [{ stock_service_a: 'queued', stock_service_b: 'completed' }, false, null, 'pending'],
  [{ stock_service_a: 'completed' }, false, 'stock_service_a', 'active'],
  [{}, true, 'stock_service_a', 'paused'],
  [{ stock_service_a: 'completed', stock_service_b: 'completed' }, false, null, 'completed'],
])('lists a group of %o, paused %s, refreshing %s, once, under %s', (files, paused, refreshed, section) => {
  // One file is expected and none has landed, so the run is still under way.
  const refreshRun = refreshed === null ? null : { sizes: { [refreshed]: 1 }, landed: [] };
  const buckets = bucketsOf({ entries: entriesOf(files), paused, refreshRun }, groups);
  // Gives a section id for each row, so a group that is listed twice, or not at all, fails as
  // surely as one in the wrong section.
  const found = Object.entries(buckets).flatMap(([id, rows]) => rows.map(() => id));
  expect(found).toEqual([section]);
});

it('lists the five files that landed last, and none that failed', () => {
  const files = {
    a: 'completed',
    b: 'failed',
    c: 'completed',
    d: 'completed',
    e: 'completed',
    f: 'completed',
    g: 'completed',
  } as const;
  const { completed, ...others } = bucketsOf({ entries: entriesOf(files), paused: false, refreshRun: null }, groups);
  // Six files completed, with g the newest. The oldest, a, falls off the end, and b is in no
  // section because it failed.
  expect(completed.map((row) => viewOf(row, null, asWritten).title)).toEqual(['g', 'f', 'e', 'd', 'c']);
  expect(Object.values(others).flat()).toEqual([]);
});

it('names a song’s pack after the song, and cancels or resumes only what it can', () => {
  const view = (files: Record<string, QueueStatus>, more?: Partial<QueueEntry>) => {
    const buckets = bucketsOf({ entries: entriesOf(files, more), paused: false, refreshRun: null }, groups);
    // Takes the first row of whichever section has one; each call here passes files that make up a
    // single row.
    const [row] = Object.values(buckets).flat();
    return row && viewOf(row, null, asWritten);
  };
  const song = { title: 'Lanterns-FULL.zip', productTitle: 'Lanterns' };
  expect(view({ x: 'downloading' }, song)).toMatchObject({ title: 'Lanterns', lead: 'Full mix', percent: 40 });
  const subtitle = (titles: Partial<QueueEntry>) => view({ x: 'completed' }, titles)?.subtitle;
  expect(subtitle({ title: 'Countdown', productTitle: 'Advent' })).toBe('Advent');
  // A product title that only repeats the file's own title is dropped, so the row doesn't say the
  // same thing twice.
  expect(subtitle({ title: 'Four Candles', productTitle: 'Four Candles' })).toBeNull();
  expect(view({ x: 'downloading' }, { title: null })).toMatchObject({ title: 'Unknown file', lead: null });
  // The completed file can't be cancelled any more, and the queued one isn't paused, so there is
  // only one to resume.
  expect(view({ stock_service_a: 'paused', stock_service_b: 'queued', stock_service_c: 'completed' })).toMatchObject({
    cancels: ['stock_service_a', 'stock_service_b'],
    resumes: ['stock_service_a'],
  });
});
