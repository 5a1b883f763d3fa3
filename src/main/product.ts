import { SERVICE_API_ORIGIN } from '../shared/network/problem-detail';

/** What makes this build this product. Schemes, folders and prefixes also name what lies on customers' disks: they never change. */
export const PRODUCT = {
  /** The pages' host, and with it what they store in the browser. */
  pagesHost: 'lumaret-player',
  /** Every scheme that links already handed out may arrive on. */
  acceptedSchemes: ['vezireraru://', 'razudurizeror://'],
  /** For a brand configuration that brings no environments of its own. */
  environments: {
    development: { siteBaseUrl: 'https://dev.lumaret.example', apiBaseUrl: 'https://api.dev.lumaret.example' },
    production: { siteBaseUrl: 'https://www.lumaret.example', apiBaseUrl: SERVICE_API_ORIGIN },
  },
  logFilePrefix: 'razudurizeror-',
  /** Names a file that takes the links which would otherwise open in the operating system. */
  openExternalLogVar: 'CORVANE_OPEN_EXTERNAL_LOG',
  mediaScheme: 'qxmedia',
  /** How the service's logs know this application. */
  userAgentName: 'RazudurIzeror',
  /** How the service and its list of updates know this client, on every operating system. */
  servicePlatform: 'electron',
} as const;

export type Product = typeof PRODUCT;
