import { keyMode } from '../music/music-key';
import { isObject, nonEmptyString, parseJson, recordOf } from '../values/json';
import { compare, gte } from './semver';

/** The clients that read the same cloud playlists, each with versions of its own. */
const PLATFORMS = ['desktop', 'ios'] as const;
export type Platform = (typeof PLATFORMS)[number];
export type MinAppVersion = Readonly<Record<Platform, string>>;

/** This application. */
export const PLATFORM: Platform = 'desktop';

/** Below every build that shipped: no requirement at all. */
const FLOOR_VERSION = '1.0.0';

/** The first shipped versions that read and write a feature safely; one that never shipped would lock customers out. */
const FEATURE_MIN_VERSIONS = {
  base: { desktop: FLOOR_VERSION, ios: FLOOR_VERSION },
  groups: { desktop: '1.0.29', ios: '1.1.17' },
  service_roles: { desktop: '1.0.29', ios: '1.1.17' },
  minor_keys: { desktop: '1.0.32', ios: '1.1.20' },
  multitrack: { desktop: '2.0.0', ios: '2.0.0' },
} satisfies Record<string, MinAppVersion>;

export type Feature = keyof typeof FEATURE_MIN_VERSIONS;

/** What makes a slide of a serialised playlist use a feature, in the order of the table. */
const USES: readonly (readonly [Feature, (slide: Readonly<Record<string, unknown>>) => boolean])[] = [
  ['groups', (slide) => Boolean(slide.group_id)],
  ['service_roles', (slide) => slide.service_role === 'pre' || slide.service_role === 'post'],
  ['minor_keys', (slide) => keyMode(slide.music_key) === 'minor'],
  ['multitrack', slideIsSong],
];

export function detectFeatures(playlist: unknown): readonly Feature[] {
  const { slides: rows } = recordOf(playlist);
  const slides = Array.isArray(rows) ? rows.filter(isObject) : [];
  return ['base', ...USES.filter(([, uses]) => slides.some(uses)).map(([feature]) => feature)];
}

/** The lowest versions that may open the playlist. They follow from what it uses, never from the client that writes it. */
export function computeMinAppVersion(playlist: unknown): MinAppVersion {
  const needed = detectFeatures(playlist).map((feature) => FEATURE_MIN_VERSIONS[feature]);
  const highest = (platform: Platform) =>
    needed.reduce((version, each) => (compare(each[platform], version) > 0 ? each[platform] : version), FLOOR_VERSION);
  return { desktop: highest('desktop'), ios: highest('ios') };
}

/** What a stamped `min_app_version` asks of this application; null when nothing. */
export function platformRequirement(stamp: unknown): string | null {
  // Earlier clients stamped one text, meant for this application.
  const requirement = isObject(stamp) ? stamp[PLATFORM] : stamp;
  return nonEmptyString(requirement) ? requirement : null;
}

/** No requirement is met by every build: a missing stamp must not lock a playlist for ever. */
export function isVersionSupported(requirement: unknown, appVersion: string): boolean {
  return !nonEmptyString(requirement) || gte(appVersion, requirement);
}

export function isPayloadSupported(stamp: unknown, appVersion: string): boolean {
  return isVersionSupported(platformRequirement(stamp), appVersion);
}

/** Whether the slide's own sound, not its backdrop's, comes from a song package. */
export function slideUsesStems(slide: unknown): boolean {
  return playsStems(documentOf(slide));
}

export function slideIsSong(slide: unknown): boolean {
  const document = documentOf(slide);
  return playsStems(document) || (isObject(document.song) && Object.keys(document.song).length > 0);
}

function playsStems({ audio }: Readonly<Record<string, unknown>>): boolean {
  return recordOf(recordOf(audio).primary).source === 'stems';
}

/** The slide's layers, as text on the wire or as they are in memory. */
function documentOf(slide: unknown): Readonly<Record<string, unknown>> {
  const { layers } = recordOf(slide);
  return recordOf(typeof layers === 'string' ? parseJson(layers) : layers);
}
