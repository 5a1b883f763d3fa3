import { recordOf } from '../values/json';

/**
 * Pre- and post-service music plays a package: the tracks of the brand's feed that a selection picks. The theme values
 * are stored and synced, so they never change; what the operator reads for them is free to.
 */
export interface ServiceMusicSelection {
  readonly theme: ServiceMusicTheme;
  /** Piano versions only, else none of them. */
  readonly piano: boolean;
  /** Christmas tracks only, else none of them. */
  readonly christmas: boolean;
}

/** In the order in which the chooser offers them. */
export const THEMES = ['all', 'upbeat', 'reflective', 'ambient'] as const;
export type ServiceMusicTheme = (typeof THEMES)[number];

const THEME_LABELS: Record<ServiceMusicTheme, string> = {
  all: 'All',
  upbeat: 'Upbeat',
  reflective: 'Slow',
  ambient: 'Reflective',
};

/** What the operator calls the feature. */
export const FEATURE_NAME = 'Pre & Post Service Music';

/** The `source` by which a stored bed says that it plays a package. */
export const SOURCE_POOL = 'stock_pool';

/** Ambient pieces were never recorded for piano or Christmas. */
export function themeHasToggles(theme: string): boolean {
  return theme !== 'ambient';
}

/** Reads a stored selection for a writer: a theme it doesn't know becomes All, the widest package. */
export function normaliseSelection(selection: unknown): ServiceMusicSelection {
  const stored = recordOf(selection);
  const theme = knownTheme(stored.theme) ?? 'all';
  const toggles = themeHasToggles(theme);
  return { theme, piano: toggles && stored.piano === true, christmas: toggles && stored.christmas === true };
}

/**
 * Whether this version knows the stored theme. Ask before playing or fetching a package: a newer version's theme would
 * otherwise turn into All, which nobody chose.
 */
export function isRecognisedSelection(selection: unknown): boolean {
  return knownTheme(recordOf(selection).theme) !== undefined;
}

/** Whether a stored bed plays a package that this version knows. */
export function isRecognisedPool(bed: unknown): boolean {
  const { source, pool } = recordOf(bed);
  return source === SOURCE_POOL && isRecognisedSelection(pool);
}

/** The selection of a stored bed that plays a package, recognised or not; null for any other bed. */
export function poolFromBedConfig(bed: unknown): ServiceMusicSelection | null {
  const { source, pool } = recordOf(bed);
  return source === SOURCE_POOL ? normaliseSelection(pool) : null;
}

export function packageId(selection: unknown): string {
  const { theme, piano, christmas } = normaliseSelection(selection);
  return `service_music_${theme}${christmas ? '_christmas' : ''}${piano ? '_piano' : ''}`;
}

/** The operator's name for the package. */
export function packageLabel(selection: unknown): string {
  const { theme, piano, christmas } = normaliseSelection(selection);
  return `${THEME_LABELS[theme]}${christmas ? ' Christmas' : ''}${piano ? ' Piano' : ''}`;
}

/** The package's picture, as a path inside the controller window's own images. */
export function artworkImage(selection: unknown): string {
  const { theme, christmas } = normaliseSelection(selection);
  return `service-music/${theme}${christmas ? '-christmas' : ''}.jpg`;
}

function knownTheme(theme: unknown): ServiceMusicTheme | undefined {
  return THEMES.find((known) => known === theme);
}
