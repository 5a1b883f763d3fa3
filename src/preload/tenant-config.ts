import type { TenantConfig } from '../shared/tenant/config';
import { TENANT_ARGUMENT_PREFIX } from '../shared/tenant/start-argument';
import { attempt } from '../shared/values/attempt';
import { isObject } from '../shared/values/json';

/** The brand configuration among a window's start arguments; null when there is none, or none that reads. */
export function tenantConfigFrom(startArguments: readonly string[]): TenantConfig | null {
  const argument = startArguments.find((text) => text.startsWith(TENANT_ARGUMENT_PREFIX));
  if (argument === undefined) return null;
  return attempt(() => {
    const characters = atob(argument.slice(TENANT_ARGUMENT_PREFIX.length));
    const bytes = new Uint8Array(characters.length);
    // Every page waits for it, and a function for each character takes ten times as long.
    for (let index = 0; index < bytes.length; index += 1) bytes[index] = characters.charCodeAt(index);
    const config = JSON.parse(new TextDecoder().decode(bytes));
    return isObject(config.app) ? config : null;
  }, null);
}

/** The page's own title element would otherwise name the window; the brand's name stays even when the page fails. */
export function applyDocumentTitle(config: TenantConfig | null): void {
  const title = config?.app.appName;
  if (!title) return;
  const apply = () => {
    document.title = title;
  };
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', apply, { once: true });
  else apply();
}
