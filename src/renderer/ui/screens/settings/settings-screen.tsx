import { useState } from 'react';
import { useShellApi } from '../../window/shell-api';
import { brandFacts } from './facts/brand-facts';
import { createSettings, SettingsProvider } from './state/settings';
import { SettingsView } from './views/settings-view';

/** What this computer plays, shows and keeps, a page each. Every change is kept as it is made. */
export function SettingsScreen() {
  const api = useShellApi();
  const { config } = api.tenant;
  const [settings] = useState(() => config && createSettings({ api, brand: brandFacts(config, navigator.userAgent) }));
  if (!settings) return null;
  return (
    <SettingsProvider settings={settings}>
      <SettingsView />
    </SettingsProvider>
  );
}
