/*
 * Checks how a list of versions is judged against a running version and system, by calling the two
 * functions directly with lists built here. Versions that can't be read must lead to a warning and
 * to no conclusion, since a wrong `update-required` would lock customers out.
 */
import { expect, it } from 'vitest';
import { judgeVersion, turnsGraphicsOff } from './verdict';

const list = (latest: unknown, minimumVersion?: unknown, more: object = {}) => ({
  platforms: { electron: { latest: { version: latest, ...more }, minimumVersion } },
});
/**
 * The platform is fixed to darwin, so a floor for win32 has no effect below.
 */
const judge = (manifest: unknown, currentVersion = '1.0.31', osVersion = '12.7.4') =>
  judgeVersion(manifest, { currentVersion, platform: 'darwin', osVersion });

// A prerelease sorts between its neighbours: 1.0.31-beta2 is older than 1.0.31 but newer than
// 1.0.30. Missing parts count as zero, so 1.1 equals 1.1.0.0. A version that is absent gives no
// warning.
it.each([
  ['1.0.31', list('1.0.40', '1.0.31'), 'update-available'],
  ['1.0.30', list('1.0.40', '1.0.31'), 'update-required'],
  ['1.0.31-beta2', list('1.0.31', '1.0'), 'update-available'],
  ['1.0.31-beta2', list('1.0.30', '1.0'), 'up-to-date'],
  ['1.1', list('1.1.0', '1.1.0.0'), 'up-to-date'],
  ['1.0.31', list('1.0.40'), 'unknown'],
  ['1.0.31', { platforms: { electron: [] } }, 'unknown'],
  ['1.0.31', [], 'unknown'],
])('%s under %j is %s', (current, manifest, state) => {
  expect(judge(manifest, current)).toMatchObject({ state, warnings: [] });
});

it('concludes nothing from a version that is none, and says which', () => {
  expect(judge(list('1.0.40', 'v1.0.31'))).toMatchObject({
    state: 'unknown',
    latestVersion: '1.0.40',
    minimumVersion: null,
    warnings: [{ field: 'minimumVersion', value: 'v1.0.31' }],
  });
  expect(judge(list('1.0.40', '1.0'), 'dev')).toMatchObject({
    state: 'unknown',
    warnings: [{ field: 'currentVersion', value: 'dev' }],
  });
});

// A floor or system version that can't be read blocks nothing: the update is offered without
// `osFloor`.
it.each([
  [{ darwin: '13' }, '12.7.4', { platform: 'darwin', required: '13', running: '12.7.4' }, []],
  [{ darwin: '13' }, '13.0', null, []],
  [{ win32: '13' }, '12', null, []],
  [{ darwin: 'thirteen' }, '12', null, ['latest.minimumOs']],
  [{ darwin: '13' }, 'Ventura', null, ['osVersion']],
])('a newer version for the systems %j, on %s', (minimumOs, osVersion, osFloor, odd) => {
  const { warnings, ...verdict } = judge(list('2', '1', { minimumOs }), '1', osVersion);
  expect(verdict).toMatchObject({ state: 'update-available', osFloor });
  expect(warnings.map(({ field }) => field)).toEqual(odd);
});

it('turns the graphics card off only for a true flag', () => {
  const flags = (disableHwAccelWin: unknown) => ({ platforms: { electron: { flags: { disableHwAccelWin } } } });
  expect([flags(true), flags('true'), null].map(turnsGraphicsOff)).toEqual([true, false, false]);
});
