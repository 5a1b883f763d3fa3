import { lookup } from 'node:dns/promises';
import { Agent as HttpAgent, type IncomingMessage, request as requestHttp } from 'node:http';
import { Agent as HttpsAgent, request as requestHttps } from 'node:https';
import { type Duplex, pipeline } from 'node:stream';
import { createSecureContext, type SecureContext } from 'node:tls';
import { createBrotliDecompress, createUnzip } from 'node:zlib';
import type { DesktopNetwork, NetworkRequest, NetworkResponse } from '../../types';
import { readSystemCertificates } from './certificates';
import { connectThrough, proxyFor, requestTo } from './proxy';
import { followRedirect } from './redirect';

const MOST_REDIRECTS = 20;
/** Servers close an idle connection after five seconds or more; a request sent at that moment would fail. */
const KEEP_IDLE_MS = 4_000;

export function createNetwork(environment: NodeJS.ProcessEnv): DesktopNetwork {
  const reuse = { keepAlive: true, timeout: KEEP_IDLE_MS };
  const httpAgent = new HttpAgent(reuse);
  const httpsAgents = new Map<string, HttpsAgent>();
  let trust: Promise<SecureContext> | null = null;

  async function httpsAgentThrough(proxy: URL | null): Promise<HttpsAgent> {
    trust ??= readSystemCertificates(environment).then((ca) => createSecureContext(ca === null ? {} : { ca }));
    const secureContext = await trust;
    const key = proxy?.href ?? '';
    const agent = httpsAgents.get(key) ?? new HttpsAgent({ ...reuse, secureContext });
    if (proxy && !httpsAgents.has(key)) agent.createConnection = connectThrough(proxy, secureContext);
    httpsAgents.set(key, agent);
    return agent;
  }

  async function send(request: NetworkRequest): Promise<NetworkResponse> {
    const url = new URL(request.url);
    const proxy = proxyFor(url, environment);
    const { method, signal } = request;
    const options = { method, headers: headersOf(request), ...(signal ? { signal } : {}) };
    if (url.protocol === 'https:') {
      const agent = await httpsAgentThrough(proxy);
      return exchange(requestHttps(url, { ...options, agent }), request);
    }
    if (url.protocol !== 'http:') throw new Error(`${url.protocol} is no address of the web`);
    if (!proxy) return exchange(requestHttp(url, { ...options, agent: httpAgent }), request);
    // A proxy is asked for a plain page by its whole address.
    const { address, headers } = requestTo(proxy);
    const toProxy = { ...options, headers: { host: url.host, ...options.headers, ...headers } };
    return exchange(requestHttp({ ...address, ...toProxy, path: url.href }), request);
  }

  return {
    async request(request) {
      let current = request;
      for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects += 1) {
        const response = await send(current);
        const next = request.redirect === 'manual' ? null : followRedirect(current, response);
        if (!next) return response;
        // Read to its end, so that the connection can be used again; nobody minds when that fails.
        response.body.on('error', () => undefined).resume();
        current = next;
      }
      throw new Error(`More than ${MOST_REDIRECTS} redirects`);
    },
    async resolveHost(host) {
      const addresses = await lookup(host, { all: true });
      return addresses.map(({ address }) => address);
    },
  };
}

function headersOf({ headers = {}, body }: NetworkRequest): Record<string, string> {
  const given = Object.fromEntries(Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value]));
  const size = typeof body === 'string' || body instanceof Uint8Array ? Buffer.byteLength(body) : null;
  return {
    // A part of a packed answer can't be unpacked.
    ...(given.range === undefined ? { 'accept-encoding': 'gzip, br' } : {}),
    ...(size === null ? {} : { 'content-length': String(size) }),
    ...given,
  };
}

function exchange(outgoing: ReturnType<typeof requestHttp>, { body }: NetworkRequest): Promise<NetworkResponse> {
  return new Promise((resolve, reject) => {
    outgoing.on('response', (response) => resolve(readResponse(response)));
    // After the answer has begun, its body tells of a failure.
    outgoing.on('error', reject);
    if (body === undefined || typeof body === 'string' || body instanceof Uint8Array) outgoing.end(body);
    else pipeline(body, outgoing, (error) => error && reject(error));
  });
}

function readResponse(response: IncomingMessage): NetworkResponse {
  const headers = Object.fromEntries(
    Object.entries(response.headers).map(([name, value]) => [
      name,
      Array.isArray(value) ? value.join(', ') : `${value}`,
    ]),
  );
  const status = response.statusCode ?? 0;
  const unpack = unpackerFor(headers['content-encoding']);
  const hasBody = status !== 204 && status !== 304 && response.headers['content-length'] !== '0';
  if (!unpack || !hasBody) return { status, headers, body: response };
  const { 'content-encoding': _packed, 'content-length': _packedSize, ...others } = headers;
  // A failure on the way ends the unpacked body with it.
  return { status, headers: others, body: pipeline(response, unpack, () => undefined) };
}

function unpackerFor(encoding: string | undefined): Duplex | null {
  if (encoding === 'br') return createBrotliDecompress();
  return encoding === 'gzip' || encoding === 'deflate' ? createUnzip() : null;
}
