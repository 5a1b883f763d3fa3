/** Where an environment's site and API are. */
export interface Environment {
  readonly siteBaseUrl: string;
  readonly apiBaseUrl: string;
}

export type Environments = Readonly<Record<string, Environment>>;

/** "#" and six hexadecimal digits; null or empty keeps the built-in colour. */
type Colour = string | null;

/** What a brand file says. Only what the loader needs is certain; every reader of the rest has its own default. */
export interface TenantFile {
  readonly brand: {
    readonly displayName: string;
    readonly poweredByText?: string;
    readonly supportEmail: string;
    readonly diagnosticsEmail: string;
    readonly appExternalLinksUrl: string;
    readonly userGuideUrl: string;
    readonly assetBundle?: string;
    readonly loginLogo?: string;
    readonly loginLogoMaxHeight?: number;
    readonly loginSubtitle?: string;
    readonly subscribeLogo?: string;
    readonly searchPlaceholder?: string;
    readonly standardBackgroundColor?: Colour;
  };
  readonly theme?: {
    readonly primaryColor?: Colour;
    readonly accentColor?: Colour;
    readonly backgroundColor?: Colour;
    readonly panelColor?: Colour;
    readonly secondaryColor?: Colour;
    readonly successColor?: Colour;
    readonly warningColor?: Colour;
    readonly infoColor?: Colour;
    readonly pinkColor?: Colour;
    readonly destructiveColor?: Colour;
    readonly subscriptionColor?: Colour;
  };
  /** A section is on unless its value is false. */
  readonly modules?: Readonly<Record<string, boolean>>;
  readonly navigation?: {
    readonly defaultSection?: string;
    readonly labels?: Readonly<Record<string, string>>;
  };
  /** The one store that the Store section opens. */
  readonly store?: { readonly lockedStoreId?: string };
  readonly auth: { readonly clientId: string; readonly urlScheme: string; readonly redirectUri: string };
  readonly editions?: {
    readonly preview?: { readonly appName: string; readonly urlScheme: string; readonly redirectUri: string };
  };
  readonly slidePicker?: { readonly hiddenSources?: readonly string[] };
  readonly plugins?: readonly string[];
  readonly environment?: string;
  readonly environments?: Environments;
  readonly oauth?: { readonly authUrl?: unknown; readonly tokenUrl?: unknown };
}
