/*
 * Mounts the real settings view for tests and trials, over the shell API found in context and a
 * silent audio device. The audio store is built first and handed to createSettings, which then
 * makes none of its own.
 */
import { useState } from 'react';
import type { OutputDevice } from '../../../../../engine/bus/output-device';
import { BRAND_CONFIG } from '../../../testing/brand';
import { useShellApi } from '../../../window/shell-api';
import { createAudioSetupStore } from '../audio-setup/state/audio-setup-store';
import { brandFacts } from '../facts/brand-facts';
import type { SectionName } from '../facts/sections';
import { createSettings, SettingsProvider } from '../state/settings';
import { SettingsView } from '../views/settings-view';
import { deviceOf, HARBOUR_DESK } from './own-audio';

const brand = brandFacts(BRAND_CONFIG, 'Macintosh');

/** The screen at one of its pages, on a device that this computer needn't have. */
export function SettingsPage({
  page,
  device = HARBOUR_DESK,
}: {
  readonly page: SectionName;
  readonly device?: OutputDevice;
}) {
  const api = useShellApi();
  // The state keeps the first result, so drawing again doesn't lose what the stores hold; a device
  // changed later is not taken up.
  const [settings] = useState(() => {
    const audioSetup = createAudioSetupStore({ api, appName: brand.appName, openAudio: deviceOf(device) });
    return createSettings({ api, brand, audioSetup });
  });
  return (
    <SettingsProvider settings={settings}>
      <SettingsView opensAt={page} />
    </SettingsProvider>
  );
}
