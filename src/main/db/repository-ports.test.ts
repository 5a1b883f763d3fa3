/*
 * Checks which ports are filled in when a repository is given only a database, and the form of the
 * ids made then.
 */
import { expect, it, vi } from 'vitest';
import { resolveDeps, systemClock } from './repository-ports';
import { createTestDatabase } from './testing/test-database';

it('completes the ports of a repository with the system clock and local ids', () => {
  const { db, ports, close } = createTestDatabase();
  expect(resolveDeps(ports)).toEqual(ports);
  const { ids, clock } = resolveDeps({ db });
  expect(clock).toBe(systemClock);
  // The tail is random and varies in length, so one draw would prove little.
  for (let draw = 0; draw < 200; draw += 1) {
    expect(ids.generateLocalId()).toMatch(/^\d+_[0-9a-z]{0,6}$/);
    expect(ids.arrangementId()).toMatch(/^arr_\d+_[0-9a-z]{0,6}$/);
  }
  close();
});

it('makes an id of the time and a random tail, never padded', () => {
  vi.useFakeTimers({ now: 1_702_345_678_901 });
  // In base 36, 0 has no fraction, which leaves the tail empty, and 0.5 is 18/36, whose digit is
  // `i`.
  const random = vi.spyOn(Math, 'random').mockReturnValueOnce(0).mockReturnValueOnce(0.5);
  const { ids, clock } = resolveDeps({ db: createTestDatabase().db });
  expect([ids.generateLocalId(), ids.generateLocalId(), clock()]).toEqual([
    '1702345678901_',
    '1702345678901_i',
    1_702_345_678,
  ]);
  random.mockRestore();
  vi.useRealTimers();
});
