/*
 * Turns a brand file into the configuration that the application runs on. The text is parsed, its
 * placeholders are filled and its required names are checked; then the environment, the edition's
 * identity and the sign-in endpoints are worked out from it. A broken brand file or edition
 * throws, while doubts about the environment are logged and loading goes on. With an API override,
 * addresses on known origins are moved before the identity is read, so that its redirect moves
 * too.
 */
import { type Log, reasonOf } from '../../shared/log';
import type { Environments, TenantFile } from '../../shared/tenant/brand-file';
import type { TenantConfig } from '../../shared/tenant/config';
import { type AppIdentity, appIdentity, RELEASE } from '../../shared/tenant/edition';
import { isObject, nonEmptyString, parseJson } from '../../shared/values/json';
import { originOf, rewriteOrigins } from './origins';
import { type ProcessEnvironment, substitutePlaceholders } from './placeholders';

export interface TenantSources {
  /**
   * Serves twice: it may name another brand file, and it fills the placeholders in whichever file
   * is read.
   */
  readonly env: ProcessEnvironment;
  /** A file's text, or null. */
  readonly readFile: (path: string) => string | null;
  readonly packagedPath: string;
  /** What the build stamped: the environment and the edition. */
  readonly activeConfigPath: string;
  /**
   * Used where the brand file has no table of its own, or where its table lacks the current
   * environment.
   */
  readonly defaultEnvironments: Environments;
  readonly log?: Log;
  /** Takes the place of every site and API address, for a run against a server of one's own. */
  readonly apiBaseOverride?: string | undefined;
}

/** Reads the brand configuration of this launch; throws, with the reason, when the application can't run on it. */
export function loadTenantConfig(sources: TenantSources): TenantConfig {
  const { env, readFile, defaultEnvironments, log, apiBaseOverride } = sources;
  const overridePath = env.CORVANE_TENANT_CONFIG;
  // `||` makes an empty variable count as unset; `??` would go looking for a file with an empty
  // path.
  const path = overridePath || sources.packagedPath;
  // Placeholders are filled before the check, so the required names are judged by their final
  // text.
  const file = asTenantFile(substitutePlaceholders(readJson(path, readFile), env, path), path);

  // The stamp describes the packaged brand, so a file named by the environment variable starts
  // from production and the release.
  const stamp = overridePath ? {} : readStamp(readFile(sources.activeConfigPath));
  // The file's own environment wins over the stamp's, and empty texts fall through to the next
  // choice.
  const environment = currentName(file.environment || stamp.environment || 'production', log);
  const environments = environmentsFor(environment, file, defaultEnvironments, log);
  // Kept as a function because the identity must come from the moved file when there is an
  // override, and from the file as read otherwise.
  const identityIn = (tenant: TenantFile) => identityOf(tenant, stamp.edition ?? RELEASE, path);

  if (apiBaseOverride) {
    const own = { siteBaseUrl: apiBaseOverride, apiBaseUrl: apiBaseOverride };
    // The origins come from the table still in force, before `own` takes its place; taken
    // afterwards, they would match nothing in the file.
    const moved = asTenantFile(rewriteOrigins(file, originsOf(environments), apiBaseOverride), path);
    return {
      ...moved,
      app: identityIn(moved),
      environment,
      environments: { development: own, production: own },
      oauth: endpointsUnder(apiBaseOverride),
    };
  }
  // Asks for an own member, so that an environment named like an inherited one, such as
  // `toString`, isn't found by accident.
  const site = Object.hasOwn(environments, environment) ? environments[environment]?.siteBaseUrl : undefined;
  const oauth = ownEndpoints(file) ?? endpointsUnder(site ?? '');
  // The file is spread first, so the values worked out here replace its members of the same name.
  return { ...file, app: identityIn(file), environment, environments, oauth };
}

function readJson(path: string, readFile: TenantSources['readFile']): unknown {
  const text = readFile(path);
  if (text === null) throw new Error(`tenant config not found: ${path}`);
  try {
    return JSON.parse(text);
  } catch (failure) {
    throw new Error(`tenant config ${path} is not valid JSON: ${reasonOf(failure)}`);
  }
}

/** The profile folder, the links and the sign-in are named after these; an empty one would reach into other folders. */
const REQUIRED = [
  ['brand', 'displayName'],
  ['auth', 'clientId'],
  ['auth', 'urlScheme'],
  ['auth', 'redirectUri'],
] as const;

/**
 * The message lists all the required names, not just the one that is missing.
 */
function asTenantFile(value: unknown, path: string): TenantFile {
  if (isTenantFile(value)) return value;
  throw new Error(`tenant config ${path} needs ${REQUIRED.map((keys) => keys.join('.')).join(', ')}`);
}

function isTenantFile(value: unknown): value is TenantFile {
  if (!isObject(value)) return false;
  return REQUIRED.every(([group, key]) => {
    const members = value[group];
    return isObject(members) && nonEmptyString(members[key]);
  });
}

/** What `REQUIRED` asks of the release, the preview needs as much. */
function identityOf(file: TenantFile, edition: unknown, path: string): AppIdentity {
  // Throws by itself for an edition that is unknown or that the tenant doesn't define; the check
  // below catches one that is defined but incomplete.
  const app = appIdentity(file, edition);
  if ([app.appName, app.urlScheme, app.redirectUri].every(nonEmptyString)) return app;
  throw new Error(`tenant config ${path} needs appName, urlScheme, redirectUri in editions.${app.edition}`);
}

/**
 * A missing or broken stamp counts as empty. The edition is passed on unchecked, so a wrong one
 * still stops the launch in `identityOf`, while an unusable environment is left out and production
 * applies.
 */
function readStamp(text: string | null): { environment?: string; edition?: unknown } {
  const stamp = parseJson(text ?? '');
  if (!isObject(stamp)) return {};
  const { environment, edition } = stamp;
  return { edition, ...(nonEmptyString(environment) ? { environment } : {}) };
}

function currentName(environment: string, log: Log | undefined): string {
  if (environment !== 'demo') return environment;
  log?.warn('tenant.environment.normalised', { from: 'demo', to: 'development' });
  return 'development';
}

function environmentsFor(
  environment: string,
  file: TenantFile,
  defaults: Environments,
  log: Log | undefined,
): Environments {
  // A table in the file that has the current environment is used alone, without the defaults. Only
  // a gap merges the two, with the file's entries winning: `staging` alone, when production is
  // wanted, gives the defaults plus `staging`.
  const environments = file.environments ?? defaults;
  if (Object.hasOwn(environments, environment)) return environments;
  log?.warn('tenant.environment.unknown', { environment, defined: Object.keys(environments) });
  return { ...defaults, ...environments };
}

/**
 * Addresses that yield no origin are skipped, and an origin shared by several entries is listed
 * more than once.
 */
function originsOf(environments: Environments): string[] {
  return Object.values(environments)
    .flatMap(({ siteBaseUrl, apiBaseUrl }) => [originOf(siteBaseUrl), originOf(apiBaseUrl)])
    .filter((origin) => origin !== null);
}

/**
 * Both addresses or neither: mixing a given one with a derived one could send the sign-in to one
 * server and the token request to another.
 */
function ownEndpoints({ oauth }: TenantFile): TenantConfig['oauth'] | null {
  const { authUrl, tokenUrl } = oauth ?? {};
  return typeof authUrl === 'string' && typeof tokenUrl === 'string' ? { authUrl, tokenUrl } : null;
}

function endpointsUnder(site: string): TenantConfig['oauth'] {
  return { authUrl: `${site}/oauth/authorize`, tokenUrl: `${site}/oauth/token` };
}
