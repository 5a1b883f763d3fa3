import { attempt } from '../../../shared/values/attempt';

/** An API's base in the form in which two of them are compared. */
export function normaliseOrigin(apiBaseUrl: string): string {
  return parsedOrigin(apiBaseUrl) ?? trimmed(apiBaseUrl);
}

/** For the field log: a text that doesn't parse could hold somebody's name or key. */
export function logOrigin(apiBaseUrl: string): string {
  return parsedOrigin(apiBaseUrl) ?? '(unparseable)';
}

function parsedOrigin(apiBaseUrl: string): string | null {
  const url = attempt(() => new URL(trimmed(apiBaseUrl)), null);
  return url && `${url.protocol}//${url.host}${url.pathname.replace(/\/+$/, '')}`;
}

const trimmed = (text: string): string => text.trim().replace(/\/+$/, '');
