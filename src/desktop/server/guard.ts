import { timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { createSecret } from './secret';

/** Tells the application's own pages from everybody else who can reach a port of this computer. */
export interface Guard {
  /** The cookie that proves a request; no script can read it. */
  readonly cookie: Cookie;
  /** Whether it means the pages' own address: another site's name may be made to lead here. */
  isAddressed(request: IncomingMessage): boolean;
  /** Whether it proves to come from a page of the application's, too. */
  admits(request: IncomingMessage): boolean;
  /** For what only a page's script asks: the browser always names the origin then. */
  admitsScript(request: IncomingMessage): boolean;
}

export interface Cookie {
  readonly name: string;
  readonly value: string;
}

export function createGuard(host: string): Guard {
  const origin = `http://${host}`;
  const secret = createSecret(32);
  const cookie: Cookie = {
    name: 'desktop',
    get value() {
      return secret();
    },
  };

  const isAddressed = ({ headers }: IncomingMessage) =>
    headers.host === host && (headers.origin === undefined || headers.origin === origin);

  function admits(request: IncomingMessage): boolean {
    if (!isAddressed(request)) return false;
    const { headers } = request;
    const expected = Buffer.from(cookie.value);
    const given = Buffer.from(cookieOf(headers.cookie ?? '', cookie.name));
    return given.length === expected.length && timingSafeEqual(given, expected);
  }

  return {
    cookie,
    isAddressed,
    admits,
    admitsScript: (request) => request.headers.origin === origin && admits(request),
  };
}

function cookieOf(header: string, name: string): string {
  const found = header.split('; ').find((part) => part.startsWith(`${name}=`));
  return found?.slice(name.length + 1) ?? '';
}
