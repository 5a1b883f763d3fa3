/*
 * Checks what the field log is told about a group of service tracks, using a clock and a row
 * status that each test sets by hand. Every test starts with four files queued, of which only a
 * and b count: c was already completed and the film isn't service music. The total is therefore 20
 * MB.
 */
import { beforeEach, expect, it } from 'vitest';
import type { FileStatus } from '../../../shared/files/file-status';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createServiceMusicDownloads } from './service-music-downloads';

const MB = 1024 * 1024;
let nowMs: number;
let status: FileStatus;
let log: ReturnType<typeof createRecordingLog>;
let music: ReturnType<typeof createServiceMusicDownloads>;
beforeEach(() => {
  nowMs = 10_000;
  status = 'downloading';
  log = createRecordingLog();
  music = createServiceMusicDownloads({ files: { getById: () => ({ status }) } as never, nowMs: () => nowMs, log });
  music.noteQueued('stock_service_a', 10 * MB, null);
  music.noteQueued('stock_service_b', 10 * MB, 'failed');
  music.noteQueued('stock_service_c', 10 * MB, 'completed');
  music.noteQueued('stock_film', 10 * MB, null);
});
/**
 * Shortens each log line to the last part of its name, followed by its payload values in order.
 */
const told = () => log.lines.map(({ name, payload }) => [name.split('.').at(-1), ...Object.values(payload ?? {})]);

it('tells of all tracks as one, at each tenth and at the end', () => {
  music.noteProgress('stock_service_a', 5 * MB, 10 * MB);
  // Still 25 percent, in the same tenth, so nothing more is told.
  music.noteProgress('stock_service_a', 5.1 * MB, 10 * MB);
  music.noteProgress('stock_film', 5 * MB, 10 * MB);
  nowMs += 4000;
  music.noteComplete('stock_service_a', 10 * MB);
  music.noteComplete('stock_service_b', 10 * MB);
  // The group ended with b, so this late progress finds no track.
  music.noteProgress('stock_service_b', 1, 1);
  expect(told()).toEqual([
    ['progress', 25, '5.0 MB', '20.0 MB'],
    ['progress', 50, '10.0 MB', '20.0 MB'],
    ['complete', '20.0 MB', 4],
  ]);
});

it.each([
  ['ended', 'failed', 5001],
  ['abandoned', 'pending', 30 * 60_000 + 1],
] as const)('tells that they have %s once they are %s', (how, as, afterMs) => {
  // Makes the first look at the rows while they are still downloading, which starts the wait for
  // the next one. Each case then lets just over its limit pass.
  music.noteProgress('stock_service_a', 0, 0);
  status = as;
  nowMs += afterMs;
  music.noteProgress('stock_service_a', MB, 0);
  expect(told().at(-1)).toEqual([how, '1.0 MB']);
});
