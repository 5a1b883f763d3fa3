/*
 * Binds one visit's stores to the pages that read them. createSettings builds the stores from the
 * shell's API and the brand, SettingsProvider puts the bundle into a React context, and
 * useSettings takes it out again in whatever component stands below. The form, storage and
 * playback log are given the same question object, so what they ask comes up in one place.
 */
import { createContext, type ReactNode, useContext } from 'react';
import { type DisplayModePort, displayModePort } from '../../../window/ports/display-mode-port';
import type { ShellApi } from '../../../window/shell-api';
import { createQuestion, type Question } from '../../../window/tools/question';
import { type AudioSetupStore, createAudioSetupStore } from '../audio-setup/state/audio-setup-store';
import type { BrandFacts } from '../facts/brand-facts';
import { createFormStore, type FormStore } from './form';
import { createPlaybackLogStore, type PlaybackLogStore } from './playback-log';
import { createReportStore, type ReportStore } from './report';
import { createStorageStore, type StorageStore } from './storage';
import { createSupportStore, type SupportStore } from './support';

/** All that the settings' pages read and call. It lives as long as the screen: each visit starts afresh. */
export interface Settings {
  readonly brand: BrandFacts;
  /** The one question that may stand before the operator. */
  readonly question: Question;
  readonly form: FormStore;
  readonly audioSetup: AudioSetupStore;
  readonly storage: StorageStore;
  readonly playbackLog: PlaybackLogStore;
  readonly support: SupportStore;
  readonly report: ReportStore;
}

export interface SettingsPorts {
  readonly api: ShellApi;
  readonly brand: BrandFacts;
  /**
   * Left out, the shared displayModePort is used; a caller may give another with the same apply.
   */
  readonly displayMode?: Pick<DisplayModePort, 'apply'>;
  /**
   * A store given here is used as it is, and none is created in its place.
   */
  readonly audioSetup?: AudioSetupStore;
}

export function createSettings({ api, brand, displayMode = displayModePort, audioSetup }: SettingsPorts): Settings {
  // Made before the stores, since three of them must hold this very object.
  const question = createQuestion();
  return {
    brand,
    question,
    form: createFormStore({ api, displayMode, question }),
    audioSetup: audioSetup ?? createAudioSetupStore({ api, appName: brand.appName }),
    storage: createStorageStore({ api, question }),
    playbackLog: createPlaybackLogStore({ api, question }),
    support: createSupportStore(api),
    report: createReportStore(api),
  };
}

/**
 * Null stands for no provider above, which lets useSettings throw at once and not hand on a bundle
 * that isn't there.
 */
const SettingsContext = createContext<Settings | null>(null);

export function SettingsProvider({
  settings,
  children,
}: {
  readonly settings: Settings;
  readonly children?: ReactNode;
}) {
  return <SettingsContext value={settings}>{children}</SettingsContext>;
}

export function useSettings(): Settings {
  const settings = useContext(SettingsContext);
  if (!settings) throw new Error('useSettings needs a SettingsProvider above it');
  return settings;
}
