/*
 * Runs `bundleLogs` on a pretend folder of logs and checks which files get into the archive, in
 * what order, and what is reported when they don't fit. The `bundle` helper feeds a map of file
 * names through the real selection, compression and size limit, then unzips the result, so the
 * tests compare contents and not calls. The last test covers `readReport` and `reportText` on
 * their own.
 */
import { randomBytes } from 'node:crypto';
import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { bundleLogs, MOST_BYTES } from './log-bundle';
import { readReport, reportText } from './report-text';

const now = Date.parse('2027-03-01T09:30:00Z');

async function bundle(files: Readonly<Record<string, Uint8Array | string | null>>, report: object | null = null) {
  const log = createRecordingLog();
  const ports = {
    folder: '/logs',
    now: () => now,
    disk: {
      list: async () => Object.keys(files),
      // `slice(6)` cuts "/logs/" off the path. An empty text gives size 0 and a null entry gives
      // null; `recentLogs` skips both.
      sizeOf: async (path: string) => files[path.slice(6)]?.length ?? null,
      read: async (path: string) => Buffer.from(files[path.slice(6)] ?? ''),
    },
    log,
  };
  const made = await bundleLogs(ports, report && readReport(report));
  // A refused bundle has no archive, so its entries are an empty object and the caller looks at
  // `made`.
  const entries = 'archive' in made ? unzipSync(Buffer.concat(made.archive.pieces)) : {};
  return { made, entries, lines: log.lines };
}

// The ten days count today, so from 1 March they reach back to 20 February; the log of the 19th
// stays out.
test('holds the report, then the logs of ten days, the newest first', async () => {
  const { made, entries } = await bundle(
    {
      'old-2027-02-20.log': 'nine days back',
      'old-2027-02-19.log': 'ten days back',
      'player-2027-03-01.log': 'today'.repeat(1000),
      'other-2027-03-01.log': 'today too',
      'player-2027-02-28.log': '',
      'folder-2027-02-28.log': null,
      'player-2027-02-28.log.bak': 'x',
    },
    { message: 'Żółw\r\n  was silent ' },
  );
  expect(Object.entries(entries).map(([name, content]) => [name, strFromU8(content).slice(0, 50)])).toEqual([
    ['report.txt', '== What went wrong ==\nŻółw\n  was silent\n'],
    ['player-2027-03-01.log', 'today'.repeat(10)],
    ['other-2027-03-01.log', 'today too'],
    ['old-2027-02-20.log', 'nine days back'],
  ]);
  // One day for each file, not each distinct day: two logs of 1 March give that date twice.
  expect(made).toMatchObject({ daysIncluded: ['2027-03-01', '2027-03-01', '2027-02-20'], daysDropped: [] });
});

test('leaves the oldest days out where the service has no room, and never the newest', async () => {
  // Random bytes don't compress. Two such days come to 10,475,760 of the 10,485,760 bytes, which
  // leaves 10,000 for the zip's own headers; a third can't fit.
  const day = randomBytes(MOST_BYTES / 2 - 5000);
  const names = ['a-2027-03-01.log', 'a-2027-02-28.log', 'a-2027-02-27.log', 'a-2027-02-26.log'];
  const { made, lines } = await bundle(Object.fromEntries(names.map((name) => [name, day])));
  expect(made).toMatchObject({
    daysIncluded: ['2027-03-01', '2027-02-28'],
    daysDropped: ['2027-02-27', '2027-02-26'],
  });
  expect(lines.map(({ name, payload }) => [name, payload?.dropped])).toEqual([
    ['diag.bundle.day-dropped', '2027-02-27'],
    ['diag.bundle.day-dropped', '2027-02-26'],
  ]);
  // The log alone fills the limit, so the headers push it over and nothing can be included.
  expect((await bundle({ 'a-2027-03-01.log': randomBytes(MOST_BYTES) })).made).toMatchObject({
    errorCode: 'bundle_too_large',
  });
  expect((await bundle({})).made).toMatchObject({ errorCode: 'no_logs' });
});

test('tells the reply’s address first and the screen’s facts last, each on its line', () => {
  // Covers a break inside a label, a blank value and a label that isn't text, which `readReport`
  // turns into an empty one.
  const facts = [
    { label: 'Display\n 1', value: ' 1920×1080 \r\n\t at 60 Hz' },
    { label: 'Sound', value: ' \n ' },
    { label: 5, value: 'a\u2028b\u0085c' },
  ];
  const report = readReport({
    message: ' \n',
    replyTo: ' ann@church.example\n',
    addedFacts: { title: 'Displays', facts },
  });
  expect(reportText(report)).toBe(
    `== Reply to ==
ann@church.example

== What went wrong ==
(No description given.)

== Displays ==
Display 1: 1920×1080 at 60 Hz
Sound: (none)
: a\u2028b\u0085c
`,
  );
  expect(reportText(readReport(undefined))).toBe('== What went wrong ==\n(No description given.)\n');
});
