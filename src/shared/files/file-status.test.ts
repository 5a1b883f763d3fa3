/*
 * Checks how file statuses are grouped, and which stored rows count as having once had their bytes
 * on this computer.
 */
import { expect, it } from 'vitest';
import {
  FILE_STATUSES,
  hasFileFacts,
  IN_FLIGHT_FILE_STATUSES,
  isInFlight,
  MISSING_FROM_DISK_REASON,
  wasOnDisk,
} from './file-status';

it('knows which statuses are in flight, and which show the facts of a file', () => {
  expect(FILE_STATUSES.filter(isInFlight).sort()).toEqual([...IN_FLIGHT_FILE_STATUSES].sort());
  expect([null, undefined, '', 'Pending'].some(isInFlight)).toBe(false);
  // This runs over the whole list, so a new status that shows no facts fails here until it is
  // named.
  expect(FILE_STATUSES.filter((status) => !hasFileFacts(status, false))).toEqual(['failed', 'cancelled', 'removed']);
  expect(hasFileFacts('removed', true)).toBe(true);
  expect(hasFileFacts(null, false)).toBe(false);
});

// Only the exact stored reason makes a failed row count: a hyphen for the dash misses, and a
// pending row never qualifies by it.
it.each([
  [null, false],
  [{ status: 'completed' }, true],
  [{ status: 'failed', errorMessage: MISSING_FROM_DISK_REASON }, true],
  [{ status: 'failed', errorMessage: MISSING_FROM_DISK_REASON.replace('—', '-') }, false],
  [{ status: 'pending', errorMessage: MISSING_FROM_DISK_REASON }, false],
  [{ status: 'removed' }, false],
  [{ status: 'removed', userMedia: true }, true],
])('tells whether the bytes of %j were ever here', (file, expected) => {
  expect(wasOnDisk(file)).toBe(expected);
});
