/*
 * Joins the brand's file with the identity and environment settled for this build, and answers
 * from the result. The environment is looked up by name in the table that the configuration
 * carries, and the site folders start from that entry's base address, so a name missing from the
 * table stops both.
 */
import { ownMember } from '../values/json';
import type { Environment, Environments, TenantFile } from './brand-file';
import { type AppIdentity, type SiteSpaces, siteSpaces as siteSpacesOf } from './edition';

/** The brand configuration as the whole application shares it, resolved for this build. */
export interface TenantConfig extends TenantFile {
  readonly app: AppIdentity;
  readonly environment: string;
  readonly environments: Environments;
  readonly oauth: { readonly authUrl: string; readonly tokenUrl: string };
}

export function activeEnvironment({
  environment,
  environments,
}: Pick<TenantConfig, 'environment' | 'environments'>): Environment {
  const active = ownMember(environments, environment);
  if (active) return active;
  throw new Error(`tenant config names environment "${environment}", which its environments table does not define`);
}

export function siteSpaces(config: Pick<TenantConfig, 'environment' | 'environments' | 'app'>): SiteSpaces {
  // The name serves twice: it picks the entry whose base address is used, and is itself a step in
  // the path.
  return siteSpacesOf(activeEnvironment(config).siteBaseUrl, config.environment, config.app);
}
