/*
 * Checks what sets the preview edition apart from the release, and how an environment is looked up
 * by name.
 */
import { expect, it } from 'vitest';
import { BRAND } from '../testing/brand';
import { activeEnvironment, siteSpaces } from './config';
import { appIdentity } from './edition';

const environments = { production: { siteBaseUrl: 'https://site.example', apiBaseUrl: 'https://api.site.example' } };

it("gives the preview its own identity and updates, and the release's content", () => {
  const app = appIdentity(BRAND, 'preview');
  expect(app).toMatchObject({
    appName: 'Player Preview',
    redirectUri: 'preview://cb',
    executableName: 'preview',
    bundleId: expect.stringMatching(/\.preview$/),
    hasPredecessor: false,
  });
  // Both addresses share the site and environment; just the last segment differs, so the preview
  // reads the release's content but updates from its own place.
  expect(siteSpaces({ environment: 'production', environments, app })).toEqual({
    content: 'https://site.example/app/production/player',
    update: 'https://site.example/app/production/preview',
  });
});

it('refuses an environment that the table only inherits', () => {
  // Every plain object inherits "constructor", so a bare lookup would find a function there; the
  // name must be the table's own key.
  expect(() => activeEnvironment({ environment: 'constructor', environments })).toThrow(
    'tenant config names environment "constructor", which its environments table does not define',
  );
});
