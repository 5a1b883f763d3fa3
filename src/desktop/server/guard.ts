import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

/** Tells the application's own pages from everybody else who can reach a port of this computer. */
export interface Guard {
  /** The cookie that proves a request; no script can read it. */
  readonly cookie: { readonly name: string; readonly value: string };
  admits(request: IncomingMessage): boolean;
  /** For what only a page's script asks: the browser always names the origin then. */
  admitsScript(request: IncomingMessage): boolean;
}

export function createGuard(host: string): Guard {
  const origin = `http://${host}`;
  const cookie = { name: 'desktop', value: randomBytes(32).toString('base64url') };
  const expected = Buffer.from(cookie.value);

  function admits({ headers }: IncomingMessage): boolean {
    // Another site's name may be made to lead here.
    if (headers.host !== host) return false;
    if (headers.origin !== undefined && headers.origin !== origin) return false;
    const given = Buffer.from(cookieOf(headers.cookie ?? '', cookie.name));
    return given.length === expected.length && timingSafeEqual(given, expected);
  }

  return {
    cookie,
    admits,
    admitsScript: (request) => request.headers.origin === origin && admits(request),
  };
}

function cookieOf(header: string, name: string): string {
  const found = header.split('; ').find((part) => part.startsWith(`${name}=`));
  return found?.slice(name.length + 1) ?? '';
}
