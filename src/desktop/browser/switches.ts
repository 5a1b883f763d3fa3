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

const ofAnyWindow = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-breakpad',
  '--hide-crash-restore-bubble',
  '--password-store=basic',
];

const always = [
  ...ofAnyWindow,
  '--remote-debugging-pipe',
  '--disable-quic',
  '--disable-extensions',
  '--disable-pinch',
  '--autoplay-policy=no-user-gesture-required',
  // Sound and pictures go on at full pace in a window that another covers.
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
  // Megabytes for what is only just made: with the browser's own 1, a page clears up in the middle of its first frame.
  '--js-flags=--min-semi-space-size=8',
  // At the third crash the browser would end itself, and the service with it.
  '--disable-gpu-process-crash-limit',
  // Leaves out the warning bar over the page that some switches bring; everybody but root would see it.
  '--test-type',
];

/** By the switch that takes them. */
const features = {
  'disable-features': [
    'Translate',
    // It makes a list of the web's best-known scripts before it loads any.
    'CacheSharingForPervasiveResources',
  ],
  'enable-features': [
    // The network's process holds the cookie: as a process of its own, it could die alone.
    'NetworkServiceInProcess2',
    // Pages share memory with their threads. Isolated ones may too, but the browser makes each of those a second process.
    'SharedArrayBuffer',
    // Otherwise the browser compiles each script anew, though it has kept its compiled form.
    'BackgroundResourceFetch:background-script-response-processor/false',
  ],
};

export function browserSwitches(facts: SwitchFacts): string[] {
  return [
    ...always,
    `--user-data-dir=${facts.profileFolder}`,
    // Its other ports lead nowhere: a cookie goes to all of them, and any program may listen there.
    `--host-resolver-rules=MAP ${facts.host}:80 127.0.0.1:${facts.port},MAP ${facts.host} ~NOTFOUND`,
    ...(facts.headlessScreens === null
      ? ['--ozone-platform=x11', `--class=${facts.windowClass}`, `--force-device-scale-factor=${facts.scaleFactor}`]
      : ['--headless=new', `--screen-info=${facts.headlessScreens}`]),
    // The browser's sandbox doesn't work for root.
    ...(facts.isRoot ? ['--no-sandbox'] : []),
    ...withFeatures(facts.extra),
    `--app=${facts.startAddress}`,
  ];
}

/** For web pages of others: a browser as it comes, which asks nothing at its first start. */
export const linkBrowserSwitches = ({ isRoot, extra }: Pick<SwitchFacts, 'isRoot' | 'extra'>): string[] => [
  ...ofAnyWindow,
  // The second leaves out the warning bar that the first brings.
  ...(isRoot ? ['--no-sandbox', '--test-type'] : []),
  ...extra,
];

/** A switch given twice counts once, so lists of features are put together. */
function withFeatures(extra: readonly string[]): string[] {
  const lists = Object.entries(features).map(([name, own]) => {
    const start = `--${name}=`;
    const given = extra.filter((one) => one.startsWith(start)).map((one) => one.slice(start.length));
    return start + [...own, ...given].join(',');
  });
  const isList = (one: string) => Object.keys(features).some((name) => one.startsWith(`--${name}=`));
  return [...extra.filter((one) => !isList(one)), ...lists];
}
