import type { BridgeSettings } from '../../wire/settings';

/**
 * One script for each new document of a window: the shell's side of the bridge, then the window's own, which alone has
 * `desktopBridge` in its scope.
 */
export function bridgeScript({
  host,
  desktop,
  bridge,
  settings,
}: {
  host: string;
  desktop: string;
  bridge: string;
  settings: BridgeSettings;
}): string {
  return `(() => {
if (window !== window.top || location.host !== ${JSON.stringify(host)}) return;
${desktop}
const desktopBridge = desktop.connect(${JSON.stringify(settings)});
${bridge}
})();`;
}
