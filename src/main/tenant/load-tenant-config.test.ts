/*
 * Loads brand configurations from a disk held in memory and checks what comes out, what is logged
 * and what stops the launch. Each case states only how it differs from a valid brand file, and
 * `load` lays these differences over the defaults. The last test leaves the fake disk and reads
 * the brand file in the repository.
 */
import { readFileSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { loadTenantConfig } from './load-tenant-config';

/**
 * The links address has the same origin, port included, as the production site below. That lets
 * the test of a server of one's own see it move.
 */
const BRAND = {
  brand: { displayName: 'Player', appExternalLinksUrl: 'https://www.site.example:8443/go?a=1#b' },
  auth: { clientId: 'id', urlScheme: 'player', redirectUri: 'player://oauth/callback' },
  editions: { preview: { appName: 'Player Preview', urlScheme: 'playerpreview', redirectUri: 'playerpreview://cb' } },
};
const ENVIRONMENTS = {
  development: { siteBaseUrl: 'https://dev.site.example', apiBaseUrl: 'https://api.dev.site.example' },
  production: { siteBaseUrl: 'https://www.site.example:8443', apiBaseUrl: 'https://api.site.example' },
};

/** A placeholder as a brand file writes it. */
const hole = (name: string) => `\${${name}}`;

/**
 * What a case changes; an empty one loads the valid brand file with no stamp.
 */
interface Given {
  readonly brand?: Record<string, unknown>;
  /**
   * Left undefined, the stamp file doesn't exist at all; other values are written as JSON.
   */
  readonly stamp?: unknown;
  readonly env?: Record<string, string>;
  readonly apiBaseOverride?: string;
  readonly files?: Record<string, string>;
}

/**
 * `brand` replaces whole top-level groups and doesn't merge into them: `{ brand: { displayName: ''
 * } }` also drops the links address. A member set to undefined vanishes when the file is written
 * as JSON.
 */
function load({ brand = {}, stamp, env = {}, files = {}, apiBaseOverride }: Given) {
  // `files` is spread last, so a case can put broken text in place of the brand file or the stamp.
  const disk: Record<string, string> = {
    '/brand.json': JSON.stringify({ ...BRAND, ...brand }),
    '/own.json': JSON.stringify({ ...BRAND, brand: { displayName: 'Own' } }),
    ...(stamp === undefined ? {} : { '/active.json': JSON.stringify(stamp) }),
    ...files,
  };
  const log = createRecordingLog();
  const config = loadTenantConfig({
    env,
    // A path that isn't on the disk reads as null, which the loader takes for a missing file.
    readFile: (path) => disk[path] ?? null,
    packagedPath: '/brand.json',
    activeConfigPath: '/active.json',
    defaultEnvironments: ENVIRONMENTS,
    log,
    apiBaseOverride,
  });
  return { config, log };
}

describe('the environment and the edition', () => {
  // Each row holds a name, what is given, and the environment, edition and application name
  // expected.
  it.each<[string, Given, string, string, string]>([
    ['default to production and the release', {}, 'production', 'release', 'Player'],
    [
      'come from the stamp',
      { stamp: { environment: 'development', edition: 'preview' } },
      'development',
      'preview',
      'Player Preview',
    ],
    [
      "yield to the file's own environment",
      { brand: { environment: 'development' }, stamp: { environment: 'production' } },
      'development',
      'release',
      'Player',
    ],
    ['pass over a broken stamp', { files: { '/active.json': '{' } }, 'production', 'release', 'Player'],
    [
      "ignore the stamp beside a file of one's own",
      { env: { CORVANE_TENANT_CONFIG: '/own.json' }, stamp: { environment: 'development', edition: 'preview' } },
      'production',
      'release',
      'Own',
    ],
    [
      'ignore an empty override',
      { env: { CORVANE_TENANT_CONFIG: '' }, apiBaseOverride: '' },
      'production',
      'release',
      'Player',
    ],
  ])('%s', (_, given, environment, edition, appName) => {
    const { config, log } = load(given);
    expect([config.environment, config.app.edition, config.app.appName]).toEqual([environment, edition, appName]);
    // None of these cases warns, not even the broken stamp or the empty override.
    expect(log.lines).toEqual([]);
  });

  it('read "demo" as development', () => {
    const { config, log } = load({ stamp: { environment: 'demo' } });
    expect(config.environment).toBe('development');
    expect(log.lines).toEqual([
      { level: 'warn', name: 'tenant.environment.normalised', payload: { from: 'demo', to: 'development' } },
    ]);
  });

  // The file's table has only `staging`, while the launch defaults to production. The product's
  // table is therefore laid under it, and the warning lists just the names that the file defined.
  it("fill a gap in the file's table from the product's", () => {
    const staging = { siteBaseUrl: 'https://staging.example', apiBaseUrl: 'https://api.staging.example' };
    const { config, log } = load({ brand: { environments: { staging } } });
    expect(config.environments).toEqual({ ...ENVIRONMENTS, staging });
    expect(log.lines[0]?.payload).toEqual({ environment: 'production', defined: ['staging'] });
  });
});

describe('the sign-in endpoints', () => {
  // Built on the production site, since these cases name no environment.
  const derived = {
    authUrl: 'https://www.site.example:8443/oauth/authorize',
    tokenUrl: 'https://www.site.example:8443/oauth/token',
  };
  // The pair counts only when it is whole: a lone `authUrl` is dropped, and both addresses are
  // derived.
  it.each([
    [undefined, derived],
    [{ authUrl: 'https://a.example' }, derived],
    [
      { authUrl: 'https://a.example', tokenUrl: 'https://t.example' },
      { authUrl: 'https://a.example', tokenUrl: 'https://t.example' },
    ],
  ])('for %o', (oauth, endpoints) => {
    expect(load({ brand: { oauth } }).config.oauth).toEqual(endpoints);
  });
});

it("moves the brand's own addresses, and only those, to a server of one's own", () => {
  // The redirect sits on the production API's origin, so it moves as well, while the custom-scheme
  // redirect in `auth` stays.
  const preview = { ...BRAND.editions.preview, redirectUri: 'https://api.site.example/callback' };
  const { config } = load({
    stamp: { edition: 'preview' },
    brand: {
      editions: { preview },
      oauth: { authUrl: 'https://a.example', tokenUrl: 'https://t.example' },
      guide: 'https://guide.example/x',
    },
    apiBaseOverride: 'http://127.0.0.1:9',
  });
  // Site and API become the same server in both environments, whichever one is current.
  const own = { siteBaseUrl: 'http://127.0.0.1:9', apiBaseUrl: 'http://127.0.0.1:9' };
  expect(config).toMatchObject({
    brand: { appExternalLinksUrl: 'http://127.0.0.1:9/go?a=1#b' },
    guide: 'https://guide.example/x',
    auth: BRAND.auth,
    app: { redirectUri: 'http://127.0.0.1:9/callback' },
    environments: { development: own, production: own },
    oauth: { authUrl: 'http://127.0.0.1:9/oauth/authorize', tokenUrl: 'http://127.0.0.1:9/oauth/token' },
  });
});

// The value of `STORE` is itself a placeholder and must come out unfilled, which proves a single
// pass. A dollar sign without braces, a name that is a digit and a placeholder used as a key also
// stay as written.
it('fills placeholders in texts once, and nothing else', () => {
  const { config } = load({
    brand: { store: { lockedStoreId: `a-${hole('STORE')}-$STORE-${hole('1')}`, [hole('STORE')]: 1 } },
    env: { STORE: hole('NEXT') },
  });
  expect(config.store).toEqual({ lockedStoreId: `a-${hole('NEXT')}-$STORE-${hole('1')}`, [hole('STORE')]: 1 });
});

// The text is matched as a part of the error's message, so a row may give only its beginning or a
// telling piece. `toString` is among them because every plain object inherits that name: a lookup
// that didn't ask for own members would find a function instead of reporting an unset variable.
it.each<[string, Given]>([
  ['tenant config not found: /none.json', { env: { CORVANE_TENANT_CONFIG: '/none.json' } }],
  ['tenant config /brand.json is not valid JSON: ', { files: { '/brand.json': '{' } }],
  [
    `tenant config /brand.json: ${hole('STORE')} is not set. An unresolved placeholder is a hard error, never an empty string`,
    { brand: { store: [hole('STORE')] }, env: { STORE: '' } },
  ],
  ['unknown edition "beta": expected one of release, preview', { stamp: { edition: 'beta' } }],
  ['the tenant defines no "preview" edition', { stamp: { edition: 'preview' }, brand: { editions: undefined } }],
  [
    'tenant config /brand.json needs appName, urlScheme, redirectUri in editions.preview',
    { stamp: { edition: 'preview' }, brand: { editions: { preview: { urlScheme: 'p', redirectUri: 'p://cb' } } } },
  ],
  [`${hole('toString')} is not set`, { brand: { store: hole('toString') } }],
  ['tenant config /brand.json needs brand.displayName', { brand: { brand: { displayName: '' } } }],
])('stops the launch: %s', (message, given) => {
  expect(() => load(given)).toThrow(message);
});

// With an empty environment, a placeholder in the shipped file would fail here, as would a missing
// required name.
it('accepts the brand file that this build ships', () => {
  const config = loadTenantConfig({
    env: {},
    // The paths are relative, so the test has to run from the project's root. A missing file
    // throws here and doesn't read as null.
    readFile: (path) => readFileSync(path, 'utf8'),
    packagedPath: 'src/renderer/tenant/configs/lumaret.json',
    activeConfigPath: 'src/renderer/tenant/active-config.json',
    defaultEnvironments: ENVIRONMENTS,
  });
  expect(config.app).toMatchObject({ appName: 'Lumaret Player', urlScheme: 'razudurizeror', hasPredecessor: true });
});
