/*
 * Runs the log writer against a disk and a clock held in memory, and reads back the lines it
 * wrote. setUp gives each test its own disk, its own set of failing operations and a clock that
 * the test may move. A test can start several writers on the same disk, which stands for several
 * runs of the application. The tests cover the form of a line, the daily cap, failing operations
 * and the removal of old files.
 */
import { describe, expect, it } from 'vitest';
import { createLogWriter, type LogFiles, MAX_DAILY_BYTES } from './writer';

const DAY_MS = 86_400_000;

/** A disk in memory whose operations fail while `broken` names them. */
function setUp({ at = '2026-03-01T10:00:00.000Z', files = {} as Record<string, string> } = {}) {
  const disk = new Map(Object.entries(files));
  const broken = new Set<keyof LogFiles>();
  const clock = { now: Date.parse(at) };
  // Wraps a disk operation and looks into `broken` at every call, not once at the start, so a test
  // can break and mend the disk under a running writer.
  const guarded =
    <A extends unknown[], R>(name: keyof LogFiles, run: (...args: A) => R) =>
    (...args: A) => {
      if (broken.has(name)) throw new Error('EIO');
      return run(...args);
    };
  const fs: LogFiles = {
    mkdir: guarded('mkdir', () => undefined),
    append: guarded('append', (path, text) => void disk.set(path, (disk.get(path) ?? '') + text)),
    sizeOf: guarded('sizeOf', (path) => disk.get(path)?.length ?? null),
    list: guarded('list', () => [...disk.keys()].map((path) => path.replace('/logs/', ''))),
    remove: guarded('remove', (path) => void disk.delete(path)),
  };
  // Each call is a new run: the writer's memory starts afresh while disk and clock carry on.
  const start = () => createLogWriter({ logsDir: '/logs', filePrefix: 'app-', now: () => clock.now, fs });
  // Every line ends in a line break, so the last piece of the split is empty and is dropped. A
  // missing file gives no lines.
  const linesOf = (day: string) => (disk.get(`/logs/app-${day}.log`) ?? '').split('\n').slice(0, -1);
  return { disk, broken, clock, start, linesOf };
}

describe('a line', () => {
  it('has its members in order, each text cleaned', () => {
    const { start, linesOf } = setUp();
    const writer = start();
    writer.write({ msg: 'open /tmp/x' });
    writer.write({ level: 'warn', src: 'renderer', tag: 'ui', msg: { at: '/tmp/x', é: 1 }, extra: { url: '/tmp/x' } });
    writer.write({ level: '/tmp/x', src: 'renderer', tag: 'me@example.com', msg: '' });
    // The message and `extra` differ on purpose. An object as message becomes JSON text first and
    // is cleaned afterwards, so the path goes together with its quotes. `extra` is cleaned value
    // by value before it is written as JSON, so its quotes stay.
    expect(linesOf('2026-03-01')).toEqual([
      '{"t":"2026-03-01T10:00:00.000Z","level":"info","src":"main","msg":"open <path>"}',
      '{"t":"2026-03-01T10:00:00.000Z","level":"warn","src":"renderer","tag":"ui","msg":"{\\"at\\":<path>,\\"é\\":1}","extra":{"url":"<path>"}}',
      '{"t":"2026-03-01T10:00:00.000Z","level":"<path>","src":"renderer","tag":"<email>","msg":""}',
    ]);
  });

  const cycle: Record<string, unknown> = {};
  cycle.self = cycle;
  // JSON.stringify gives undefined for a function, which becomes an empty text, and throws on an
  // object that holds itself, which becomes the fixed word. A bigint would make it throw too, so
  // it is turned into text directly.
  it.each([
    [undefined, ''],
    [12, '12'],
    [12n, '12'],
    [false, 'false'],
    [() => 1, ''],
    [cycle, '[unserialisable]'],
  ])('writes the message %s as text', (msg, text) => {
    const { start, linesOf } = setUp();
    start().write({ msg });
    expect(JSON.parse(linesOf('2026-03-01')[0] ?? '').msg).toBe(text);
  });

  it('of the facade takes its level from the payload and keeps the rest as facts', () => {
    const { start, linesOf } = setUp();
    const { log } = start();
    log.warn('media-health', { level: 'error', fileId: 'f' });
    log.event('media-health', { level: 'debug', n: 1 });
    log.event('media-health', { level: 5 });
    log.error('media-health', {});
    // The first 32 characters are the opening brace and the time's member with its comma, the same
    // in every line here. A level that isn't a string gives way to "event", and a payload with
    // nothing else in it leaves no `extra`.
    expect(linesOf('2026-03-01').map((line) => line.slice(32))).toEqual([
      '"level":"warn","src":"main","msg":"media-health","extra":{"fileId":"f"}}',
      '"level":"debug","src":"main","msg":"media-health","extra":{"n":1}}',
      '"level":"event","src":"main","msg":"media-health"}',
      '"level":"error","src":"main","msg":"media-health"}',
    ]);
  });
});

describe("a day's file", () => {
  it('ends with the line that crosses the cap and one warning a run', () => {
    // 100 bytes below the cap, so that the next line, of more than 200 bytes, begins under it and
    // ends over it.
    const almostFull = 'x'.repeat(MAX_DAILY_BYTES - 100);
    const { start, linesOf, clock } = setUp({ files: { '/logs/app-2026-03-01.log': almostFull } });
    const writer = start();
    for (const msg of ['y'.repeat(200), 'lost', 'lost']) writer.write({ msg });
    // A second run finds the size on disk already over the cap. It doesn't know of the first run's
    // warning, so it writes its own, which makes two in all.
    start().write({ msg: 'lost' });

    // The filler has no line break, so the first line written continues it and both read as one
    // line.
    const [first = '', ...rest] = linesOf('2026-03-01');
    expect(first.endsWith(`${'y'.repeat(200)}"}`)).toBe(true);
    const warning = {
      t: '2026-03-01T10:00:00.000Z',
      level: 'warn',
      src: 'main',
      tag: 'log-writer',
      msg: 'Daily cap of 10485760 bytes exceeded; further entries dropped until rollover.',
    };
    expect(rest).toEqual([JSON.stringify(warning), JSON.stringify(warning)]);

    // The first moment of the next UTC day gives a new file, with its own byte count and warning.
    clock.now = Date.parse('2026-03-02T00:00:00Z');
    writer.write({ msg: 'a new day' });
    expect(linesOf('2026-03-02')).toHaveLength(1);
    expect(writer.currentFile()).toBe('/logs/app-2026-03-02.log');
  });

  it('costs only its own lines when the disk fails', () => {
    const { start, linesOf, broken } = setUp();
    const writer = start();
    // One writer goes through all the turns. A failed mkdir isn't remembered as done, so the next
    // write tries it again, and no failure reaches the caller of write.
    for (const failing of ['mkdir', 'append', 'sizeOf'] as const) {
      broken.clear();
      broken.add(failing);
      writer.write({ msg: failing });
    }
    expect(linesOf('2026-03-01').map((line) => JSON.parse(line).msg)).toEqual(['sizeOf']);
  });
});

it('prunes the files of days before the last ten', () => {
  // At midnight on 1 March the cutoff is midnight on 19 February. The file of the 19th isn't
  // before it and stays, while that of the 18th goes. The one with another prefix goes as well,
  // since only the date at the end of the name is read.
  const names = [
    'app-2026-02-19.log',
    'app-2026-02-18.log',
    'old-2025-01-01.log',
    'app-2025-13-01.log',
    'app-2025-02-30.log',
    'notes.log',
  ];
  const { start, disk, clock, broken } = setUp({
    at: '2026-03-01T00:00:00Z',
    files: Object.fromEntries(names.map((name) => [`/logs/${name}`, ''])),
  });
  const left = () => [...disk.keys()].map((path) => path.slice(6));

  // With remove failing, pruning must neither throw nor lose a file.
  broken.add('remove');
  start().pruneOldLogs();
  expect(left()).toEqual(names);

  broken.clear();
  start().pruneOldLogs();
  expect(left()).toEqual(['app-2026-02-19.log', 'app-2025-13-01.log', 'app-2025-02-30.log', 'notes.log']);
  // One millisecond past ten full days, the earliest time at which the file of 19 February is
  // before the cutoff.
  clock.now = Date.parse('2026-02-19') + 10 * DAY_MS + 1;
  start().pruneOldLogs();
  expect(left()).toEqual(['app-2025-13-01.log', 'app-2025-02-30.log', 'notes.log']);
});
