/** The only schemes a link may leave the application through. */
const EXTERNAL_URL_SCHEMES: readonly string[] = ['http:', 'https:', 'mailto:'];

/** The scheme a link starts with, in lower case and with its colon; empty when it has none. */
export function schemeOf(url: string): string {
  return /^[a-z][a-z0-9+.-]*:/i.exec(url)?.[0].toLowerCase() ?? '';
}

export function isExternalUrl(value: unknown): value is string {
  return typeof value === 'string' && EXTERNAL_URL_SCHEMES.includes(schemeOf(value));
}

/** The link's host name; empty when it has none. */
export function hostOf(url: string): string {
  return URL.canParse(url) ? new URL(url).hostname : '';
}
