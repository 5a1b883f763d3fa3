/*
 * A refusal is recognised in a bare string, an error's message or longer text; a message that
 * isn't text doesn't count.
 */
import { expect, it } from 'vitest';
import { isRejectionError } from './playback-report-rules';

it.each([
  [new Error('HTTP 422: {"reason":"serve_not_found"}'), true],
  ['serve_not_found', true],
  [{ message: 'serve_not_found' }, true],
  [new Error('timeout'), false],
  [{ message: 404 }, false],
  [null, false],
])('%s refuses a batch for good: %s', (failure, refused) => {
  expect(isRejectionError(failure)).toBe(refused);
});
