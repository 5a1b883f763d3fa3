/*
 * Checks which refusal, if any, `versionRefusal` gives for an entry's version bounds, each written
 * either as one value or as an object by platform.
 */
import { expect, it } from 'vitest';
import { versionRefusal } from './included-playlists';

// The minimum is judged first: with 3.0.0 as minimum and 1.0.0 as maximum, version 2.0.0 breaks
// both and is told "app-too-old". An object without a desktop member sets no bound, whereas
// `false` or a number is a bound that is no version.
it.each<[object, string, string | null]>([
  [{}, '2.0.6', null],
  [{ min_app_version: '', max_app_version: null }, '2.0.6', null],
  [{ min_app_version: '2.0.7' }, '2.0.6', 'app-too-old'],
  [{ min_app_version: '2.0.7' }, '2.0.7', null],
  [{ min_app_version: '2.0.7' }, '2.0.7-beta1', null],
  [{ min_app_version: { desktop: '2.0.7' } }, '2.0.6', 'app-too-old'],
  [{ min_app_version: { ios: '9.0.0', desktop: '' } }, '2.0.6', null],
  [{ max_app_version: '2.4.99' }, '2.5.0', 'app-too-new'],
  [{ max_app_version: '2.4.99' }, '2.4.99', null],
  [{ max_app_version: { ios: '1.0.0' } }, '2.5.0', null],
  [{ min_app_version: '3.0.0', max_app_version: '1.0.0' }, '2.0.0', 'app-too-old'],
  [{ max_app_version: '2.x' }, '2.0.0', 'invalid-max-version'],
  ...['latest', 2, [], false, { desktop: 2 }, '2.0.1-beta', ' 1.0'].map((min_app_version): [object, string, string] => [
    { min_app_version },
    '2.0.0',
    'invalid-min-version',
  ]),
])('%j is answered to version %s with %s', (entry, version, refusal) => {
  expect(versionRefusal({ ...entry }, 'desktop', version)).toBe(refusal);
});
