/*
 * Checks, table by table, which advice a failed sign-in gives and when a stored profile stamp
 * counts as too old.
 */
import { expect, it } from 'vitest';
import { friendlyAuthError } from './friendly-auth-error';
import { profileRefreshIsDue, readProfileFetchStamp } from './profile-stamp';

// The first two rows share their text: an expired-certificate code outweighs the wording and turns
// the advice from a blocked network into a passing fault.
it.each([
  ['self signed certificate', {}, /blocking this app/],
  ['self signed certificate', { code: 'CERT_HAS_EXPIRED' }, /usually temporary/],
  ['', { reason: 'certificate', appName: ' Player ' }, /allow Player, or/],
  ['Invalid response from server', { reason: 'exchange', code: 'ERR_FOREIGN_ANSWER' }, /blocking this app/],
  ['Invalid response from server', { reason: 'exchange', code: 'ERR_SERVICE_DOWN' }, /usually temporary/],
  ['oops', { code: 'ERR_NAME_NOT_RESOLVED' }, /internet connection/],
  ['Network error', { reason: 'exchange' }, /internet connection/],
  ['invalid_grant', { reason: 'exchange' }, /usually temporary/],
])('says what can be done about "%s", %j', (text, context, message) => {
  expect(friendlyAuthError(text, context)).toMatch(message);
});

const day = 86_400_000;
// Read for 'ann' at 1.5 days. A stamp from day 1 is half a day old and still good; one from 0.5 is
// exactly a day old and due. Another id, a stamp from the future or a time that is no number is
// due too.
it.each([
  [null, true],
  [{ id: 'ben', at: day }, true],
  [{ id: 'ann', at: day }, false],
  [{ id: 'ann', at: 0.5 * day }, true],
  [{ id: 'ann', at: 2 * day }, true],
  [{ id: 'ann', at: 'now' }, true],
])('reads the profile again after %j: %s', (stamp, isDue) => {
  expect(profileRefreshIsDue(readProfileFetchStamp(stamp), 'ann', 1.5 * day)).toBe(isDue);
});
