import { readStandardColour } from '../../../../../shared/songs/look/standard-look';
import { activeEnvironment, type TenantConfig } from '../../../../../shared/tenant/config';
import { CCLI_PLUGIN_ID, KEY_TEMPO_PLUGIN_ID, SPLIT_TRACK_MIXER_PLUGIN_ID } from '../../../../../shared/tenant/plugins';

/** What the brand and the system decide of the settings. */
export interface BrandFacts {
  readonly appName: string;
  readonly links: Links;
  readonly gates: Gates;
  /** Its sound is moved in key and tempo by a library whose makers are named. */
  readonly creditsPitchLibrary: boolean;
}

/** Addresses outside the application; empty where the brand has none. */
export interface Links {
  readonly account: string;
  readonly supportEmail: string;
  readonly website: string;
  readonly userGuide: string;
  readonly privacy: string;
  readonly terms: string;
}

/** Which settings there are at all. */
export interface Gates {
  readonly splitTrackMixer: boolean;
  /** Only macOS has a full screen that other windows can't come over. */
  readonly windowedOutput: boolean;
  readonly ccli: boolean;
  /** The brand's colour of songs in the Standard look; null where it has no such look. */
  readonly standardColour: string | null;
}

export function brandFacts(config: TenantConfig, userAgent: string): BrandFacts {
  const { brand, plugins = [] } = config;
  const page = (path: string) => brand.appExternalLinksUrl && `${brand.appExternalLinksUrl}/${path}`;
  return {
    appName: config.app.appName,
    links: {
      account: page('account'),
      supportEmail: brand.supportEmail,
      website: activeEnvironment(config).siteBaseUrl,
      userGuide: brand.userGuideUrl,
      privacy: page('privacy'),
      terms: page('terms'),
    },
    gates: {
      splitTrackMixer: plugins.includes(SPLIT_TRACK_MIXER_PLUGIN_ID),
      windowedOutput: /mac/i.test(userAgent),
      ccli: plugins.includes(CCLI_PLUGIN_ID),
      standardColour: readStandardColour(brand.standardBackgroundColor),
    },
    creditsPitchLibrary: plugins.includes(KEY_TEMPO_PLUGIN_ID),
  };
}
