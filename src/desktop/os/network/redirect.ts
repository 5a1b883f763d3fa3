import type { NetworkRequest, NetworkResponse } from '../../types';

/** The request that a redirecting answer asks for; null when the answer is none. */
export function followRedirect(
  request: NetworkRequest,
  { status, headers }: Pick<NetworkResponse, 'status' | 'headers'>,
): NetworkRequest | null {
  if (![301, 302, 303, 307, 308].includes(status) || headers.location === undefined) return null;
  const from = new URL(request.url);
  const to = new URL(headers.location, from);
  const { body, ...rest } = request;
  const kept = Object.entries(request.headers ?? {});
  // What was meant for one server is not another's to read.
  const forThere = from.origin === to.origin ? kept : kept.filter(([name]) => !/^(authorization|cookie)$/i.test(name));

  const asksForPage = status === 303 ? request.method !== 'HEAD' : status < 303 && request.method === 'POST';
  if (asksForPage) {
    const headers = Object.fromEntries(forThere.filter(([name]) => !/^content-/i.test(name)));
    return { ...rest, method: 'GET', url: to.href, headers };
  }
  const next = { ...rest, url: to.href, headers: Object.fromEntries(forThere) };
  if (body === undefined) return next;
  if (typeof body === 'string' || body instanceof Uint8Array) return { ...next, body };
  throw new Error('The server sent a streamed upload elsewhere, and it can be read only once');
}
