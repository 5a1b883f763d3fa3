import { twoScreens } from './displays/headless-displays';

/** The shell's own settings, which tests and operators give in the environment. */
export interface ShellSettings {
  /** The browser's program; absent means the one on the search path. */
  readonly browser: string | undefined;
  /** The virtual displays of a run without real windows; null for a run with them. */
  readonly headlessScreens: string | null;
  /** More switches for the browser. */
  readonly switches: readonly string[];
}

export function readSettings(environment: NodeJS.ProcessEnv): ShellSettings {
  return {
    browser: environment.DESKTOP_BROWSER,
    headlessScreens: environment.DESKTOP_HEADLESS === '1' ? (environment.DESKTOP_SCREENS ?? twoScreens) : null,
    switches: environment.DESKTOP_SWITCHES?.split(/\s+/).filter(Boolean) ?? [],
  };
}
