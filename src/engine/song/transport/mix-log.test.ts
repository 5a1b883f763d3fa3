/*
 * Checks on faked timers when the mix log writes a line, and which song and last state of a
 * channel the line carries.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createMixLog, type MixLine } from './mix-log';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('tells a run of changes once it has settled, each channel as it was left', () => {
  const lines: MixLine[] = [];
  const log = createMixLog((line) => lines.push(line));
  log.changed({}, { master: 0.5 });
  log.songLoading('song', 'simple');
  log.changed({}, { groups: { drums: { level: 0.5 } } });
  // 600 ms is short of the 700 ms settling time, so the next change starts the wait again and both
  // end up in one line.
  vi.advanceTimersByTime(600);
  log.changed({ groups: { drums: { level: 0.5 } } }, { groups: { drums: { level: 0.5, muted: true } }, master: 0.145 });
  vi.advanceTimersByTime(699);
  expect(lines).toEqual([{ songId: null, mix: 'full', changes: ['master 50%'] }]);
  vi.advanceTimersByTime(1);
  expect(lines[1]).toEqual({ songId: 'song', mix: 'simple', changes: ['group drums 50% muted', 'master 15%'] });

  log.changed({}, { master: 1 });
  log.flush();
  log.changed({}, { master: 0 });
  log.flush();
  // Flushing has cleared the timer and the notes, so nothing is written twice.
  vi.runAllTimers();
  expect(lines.slice(2).map(({ changes }) => changes)).toEqual([['master 0%']]);
});
