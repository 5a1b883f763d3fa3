import { attempt } from '../../../shared/values/attempt';
import { schemeOf } from '../../utils/external-url';

export interface ApiTarget {
  readonly url: string;
  /** Only the API's own origin is sent the session's token. */
  readonly onApiOrigin: boolean;
  /** With its port; the scheme where there is none, null for what is no address. */
  readonly host: string | null;
}

/** Where a request goes: a path is put under the API's base, a whole address is taken as it is. */
export function resolveApiUrl(raw: string, apiBaseUrl: string | null): ApiTarget {
  const url = parsed(schemeOf(raw) === '' ? underBase(raw, apiBaseUrl ?? '') : raw);
  if (!url) return { url: raw, onApiOrigin: false, host: null };
  const onApiOrigin = url.origin !== 'null' && url.origin === parsed(apiBaseUrl ?? '')?.origin;
  // Earlier releases stored addresses of the first version; each has its twin in the second.
  if (onApiOrigin) url.pathname = url.pathname.replace(/^\/v1\//, '/v2/');
  return { url: url.href, onApiOrigin, host: url.host || url.protocol };
}

/** Whether asking for one is asking for the other again. */
export function sameApiEndpoint(a: string, b: string, apiBaseUrl: string | null): boolean {
  return resolveApiUrl(a, apiBaseUrl).url === resolveApiUrl(b, apiBaseUrl).url;
}

function underBase(path: string, apiBaseUrl: string): string {
  if (apiBaseUrl === '') return path;
  return `${apiBaseUrl.replace(/\/+$/, '')}${path.startsWith('/') ? '' : '/'}${path}`;
}

const parsed = (text: string): URL | null => attempt(() => new URL(text), null);
