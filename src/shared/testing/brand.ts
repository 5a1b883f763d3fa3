import type { TenantFile } from '../tenant/brand-file';

/** A brand with both editions, for tests. */
export const BRAND: TenantFile = {
  brand: {
    displayName: 'Player',
    supportEmail: 'support@site.example',
    diagnosticsEmail: 'diagnostics@site.example',
    appExternalLinksUrl: 'https://go.site.example',
    userGuideUrl: 'https://guide.site.example',
  },
  auth: { clientId: 'id', urlScheme: 'player', redirectUri: 'player://cb' },
  editions: { preview: { appName: 'Player Preview', urlScheme: 'preview', redirectUri: 'preview://cb' } },
};
