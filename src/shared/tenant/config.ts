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

/** A section that the menu can go to. */
export interface Section {
  readonly id: string;
  readonly label: string;
}

export function isModuleEnabled(config: Pick<TenantConfig, 'modules'>, name: string): boolean {
  return config.modules?.[name] !== false;
}

/** The candidates that the brand has, under the names it gives them. */
export function navigableSections(
  config: Pick<TenantConfig, 'modules' | 'navigation'>,
  candidates: readonly Section[],
): readonly Section[] {
  return candidates
    .filter(({ id }) => isModuleEnabled(config, id))
    .map(({ id, label }) => ({ id, label: config.navigation?.labels?.[id] || label }));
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
  return siteSpacesOf(activeEnvironment(config).siteBaseUrl, config.environment, config.app);
}
