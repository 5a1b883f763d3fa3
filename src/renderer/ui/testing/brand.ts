/*
 * Builds the fixed tenant config for tests from one brand's JSON, with production as its sole
 * environment; the sign-in URLs are derived from `site`, so they follow its base address.
 */
import type { TenantConfig } from '../../../shared/tenant/config';
import { appIdentity, RELEASE } from '../../../shared/tenant/edition';
import lumaret from '../../tenant/configs/lumaret.json';

const site = { siteBaseUrl: 'https://www.lumaret.example', apiBaseUrl: 'https://api.lumaret.example' };

/** The brand that the screens are drawn in. */
export const BRAND_CONFIG: TenantConfig = {
  ...lumaret,
  app: appIdentity(lumaret, RELEASE),
  environment: 'production',
  environments: { production: site },
  oauth: { authUrl: `${site.siteBaseUrl}/oauth/authorize`, tokenUrl: `${site.siteBaseUrl}/oauth/token` },
};
