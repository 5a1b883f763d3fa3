/*
 * Records the calls `applyProfileIdentity` makes on the application as strings in one list, so
 * their order is checked too. With an override both folders are set before the name, and the name
 * loses the ` Dev` ending that a run from source files otherwise gets.
 */
import { expect, it } from 'vitest';
import type { TenantConfig } from '../../../shared/tenant/config';
import { appIdentity } from '../../../shared/tenant/edition';
import { BRAND } from '../../../shared/testing/brand';
import { applyProfileIdentity } from './open-profile';

const TENANT: TenantConfig = {
  ...BRAND,
  app: appIdentity(BRAND, 'release'),
  environment: 'production',
  environments: {},
  oauth: { authUrl: '', tokenUrl: '' },
};

it.each([
  [true, '', ['name Player']],
  [false, '', ['name Player Dev']],
  [false, '/own', ['userData /own', 'logs /own/logs', 'name Player']],
])('names the application after the brand (packaged %s, override "%s")', (isPackaged, override, calls) => {
  const made: string[] = [];
  applyProfileIdentity({
    app: {
      isPackaged,
      name: '',
      getPath: () => '',
      setPath: (path, folder) => void made.push(`${path} ${folder}`),
      setName: (name) => void made.push(`name ${name}`),
    },
    env: { CORVANE_USER_DATA: override },
    loadTenant: () => TENANT,
  });
  expect(made).toEqual(calls);
});
