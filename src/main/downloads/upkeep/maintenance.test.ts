/*
 * Runs the maintenance rounds on faked time and notes the second of each run of a healthy sweep,
 * listed after one that always throws.
 */
import { expect, it, vi } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { timers } from '../../host/timers';
import { createMaintenance } from './maintenance';

it('looks after everything in turn, never during a service, and ends with the application', () => {
  vi.useFakeTimers();
  const log = createRecordingLog();
  let isServiceActive = false;
  const runs: number[] = [];
  const sweeps = {
    broken: () => {
      throw new Error('full');
    },
    whole: () => void runs.push(Math.round(performance.now() / 1000)),
  };
  const maintenance = createMaintenance({ sweeps, isServiceActive: () => isServiceActive, after: timers.after, log });
  const startedSec = Math.round(performance.now() / 1000);
  maintenance.start();
  // Rounds fall at 60 and 360 seconds; the one at 660 meets an active service and skips its
  // sweeps, yet has already set up the one at 960.
  vi.advanceTimersByTime(60_000 + 300_000);
  isServiceActive = true;
  vi.advanceTimersByTime(300_000);
  isServiceActive = false;
  vi.advanceTimersByTime(300_000);
  maintenance.stop();
  vi.advanceTimersByTime(900_000);
  expect(runs.map((sec) => sec - startedSec)).toEqual([60, 360, 960]);
  vi.useRealTimers();
});
