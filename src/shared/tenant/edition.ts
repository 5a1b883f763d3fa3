import type { TenantFile } from './brand-file';

/** One installable build of the brand: the release, or a preview installed beside it. */
export type Edition = (typeof EDITIONS)[number];

export const RELEASE = 'release';
const EDITIONS = [RELEASE, 'preview'] as const;

/** Who the running edition is to the operating system, the site and the updates. */
export interface AppIdentity {
  readonly edition: Edition;
  /** Names the profile folder and the windows. */
  readonly appName: string;
  readonly urlScheme: string;
  readonly redirectUri: string;
  readonly executableName: string;
  readonly bundleId: string;
  readonly updateSlug: string;
  /** The brand's, whatever the edition. */
  readonly siteSlug: string;
  /** Whether the profile of the product's previous release is this edition's to take over. */
  readonly hasPredecessor: boolean;
}

const BUNDLE_ID_PREFIX = 'example.corvane.';

function isEdition(name: unknown): name is Edition {
  return EDITIONS.some((edition) => edition === name);
}

export function appIdentity(tenant: TenantFile, name: unknown): AppIdentity {
  if (!isEdition(name)) throw new Error(`unknown edition "${name}": expected one of ${EDITIONS.join(', ')}`);
  const own = name === RELEASE ? { appName: tenant.brand.displayName, ...tenant.auth } : tenant.editions?.[name];
  if (!own) throw new Error(`the tenant defines no "${name}" edition`);
  const { appName, urlScheme, redirectUri } = own;
  return {
    edition: name,
    appName,
    urlScheme,
    redirectUri,
    executableName: urlScheme,
    bundleId: BUNDLE_ID_PREFIX + urlScheme,
    updateSlug: urlScheme,
    siteSlug: tenant.auth.urlScheme,
    hasPredecessor: name === RELEASE,
  };
}

/** The brand's two folders on its site: what every edition shows, and the running edition's own updates. */
export interface SiteSpaces {
  readonly content: string;
  readonly update: string;
}

export function siteSpaces(
  siteBaseUrl: string,
  environment: string,
  app: Pick<AppIdentity, 'siteSlug' | 'updateSlug'>,
): SiteSpaces {
  const root = `${siteBaseUrl}/app/${environment}`;
  return { content: `${root}/${app.siteSlug}`, update: `${root}/${app.updateSlug}` };
}
