export interface SwitchFacts {
  readonly profileFolder: string;
  readonly startAddress: string;
  readonly host: string;
  readonly port: number;
  /** Names the windows to the window manager. */
  readonly windowClass: string;
  /** The virtual displays of a browser without real windows; null for real ones. */
  readonly headlessScreens: string | null;
  readonly scaleFactor: number;
  readonly isRoot: boolean;
  /** What the application and the operator's settings add. */
  readonly extra: readonly string[];
}

const always = [
  '--remote-debugging-pipe',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  '--disable-breakpad',
  '--disable-extensions',
  '--disable-pinch',
  '--disable-features=Translate',
  '--hide-crash-restore-bubble',
  '--password-store=basic',
  '--autoplay-policy=no-user-gesture-required',
  // Sound and pictures go on at full pace in a window that another covers.
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
];

export function browserSwitches(facts: SwitchFacts): string[] {
  return [
    ...always,
    `--user-data-dir=${facts.profileFolder}`,
    // Its other ports lead nowhere: a cookie goes to all of them, and any program may listen there.
    `--host-resolver-rules=MAP ${facts.host}:80 127.0.0.1:${facts.port},MAP ${facts.host} ~NOTFOUND`,
    ...(facts.headlessScreens === null
      ? ['--ozone-platform=x11', `--class=${facts.windowClass}`, `--force-device-scale-factor=${facts.scaleFactor}`]
      : ['--headless=new', `--screen-info=${facts.headlessScreens}`]),
    // The browser's sandbox doesn't work for root; the second switch leaves out its warning bar.
    ...(facts.isRoot ? ['--no-sandbox', '--test-type'] : []),
    ...joined(facts.extra),
    `--app=${facts.startAddress}`,
  ];
}

/** A switch given twice counts once, so lists of features are put together. */
function joined(extra: readonly string[]): string[] {
  const disabled = extra.filter((given) => given.startsWith('--disable-features='));
  if (disabled.length === 0) return [...extra];
  const features = ['Translate', ...disabled.map((given) => given.slice(given.indexOf('=') + 1))];
  return [...extra.filter((given) => !disabled.includes(given)), `--disable-features=${features.join(',')}`];
}
