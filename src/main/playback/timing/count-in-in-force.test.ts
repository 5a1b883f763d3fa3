/*
 * Checks that reports of the click output switch the stored count-in on and off.
 */
import { expect, it, vi } from 'vitest';
import { countInInForce } from './count-in-in-force';

it('counts in only while the audible window has an output for the click', () => {
  const changed = vi.fn();
  const inForce = countInInForce(() => 'twoBars', changed);
  const answers = [null, { plays: 'yes' }, { plays: true }, { plays: true }, { plays: false }].map((report) => {
    inForce.takeClickOutput(report);
    return inForce.countIn();
  });
  expect(answers).toEqual(['off', 'off', 'twoBars', 'twoBars', 'off']);
  // Only the third and fifth reports change the answer; the text 'yes' is no boolean true.
  expect(changed).toHaveBeenCalledTimes(2);
});
