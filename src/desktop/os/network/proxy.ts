import { request } from 'node:http';
import type { Agent } from 'node:https';
import { Socket } from 'node:net';
import { connect, type SecureContext } from 'node:tls';
import { urlToHttpOptions } from 'node:url';

const ANSWERS_WITHIN_MS = 30_000;

/** The proxy that the environment names for an address; null for a direct connection. */
export function proxyFor(url: URL, environment: NodeJS.ProcessEnv): URL | null {
  const read = (name: string) => environment[name] || environment[name.toUpperCase()] || '';
  const named = read(`${url.protocol.slice(0, -1)}_proxy`) || read('all_proxy');
  if (!named || isDirect(url, read('no_proxy'))) return null;
  const proxy = new URL(named.includes('://') ? named : `http://${named}`);
  if (proxy.protocol !== 'http:') {
    throw new Error(`The proxy settings name a ${proxy.protocol.slice(0, -1)} proxy, which is not supported`);
  }
  return proxy;
}

/** Where the proxy is, and the header that signs in to it when its address holds a name and a password. */
export function requestTo(proxy: URL): {
  address: ReturnType<typeof urlToHttpOptions>;
  headers: Record<string, string>;
} {
  const { auth, ...address } = urlToHttpOptions(proxy);
  // Left in the address, the name and password would go to the server behind the proxy.
  return { address, headers: auth ? { 'proxy-authorization': `Basic ${Buffer.from(auth).toString('base64')}` } : {} };
}

/** Makes the connections of an agent through a tunnel: the proxy sees the host's name and nothing more. */
export function connectThrough(proxy: URL, secureContext: SecureContext): Agent['createConnection'] {
  return ({ host, port, servername }, callback) => {
    const target = `${host}:${port}`;
    const { address, headers } = requestTo(proxy);
    const tunnel = request({
      ...address,
      method: 'CONNECT',
      path: target,
      agent: false,
      headers: { host: target, ...headers },
    });
    // The type wants a socket beside the error, which nobody reads.
    const fail = (error: Error, code: string) => callback?.(Object.assign(error, { code }), new Socket());
    tunnel.on('connect', ({ statusCode }, socket: Socket) => {
      socket.setTimeout(0);
      if (statusCode === 200) {
        callback?.(null, connect({ socket, secureContext, host: host ?? '', servername: servername ?? '' }));
      } else {
        socket.destroy();
        fail(new Error(`The proxy refused the connection with status ${statusCode}`), 'ERR_TUNNEL_CONNECTION_FAILED');
      }
    });
    tunnel.on('error', (error) => fail(error, 'ERR_PROXY_CONNECTION_FAILED'));
    tunnel.setTimeout(ANSWERS_WITHIN_MS, () => tunnel.destroy(new Error('The proxy does not answer')));
    tunnel.end();
    return undefined;
  };
}

function isDirect({ hostname, port }: URL, exceptions: string): boolean {
  if (hostname === 'localhost' || hostname.endsWith('.localhost') || /^(127\.|\[::1\])/.test(hostname)) return true;
  return exceptions
    .toLowerCase()
    .split(/[\s,]+/)
    .filter((entry) => entry !== '')
    .some((entry) => {
      const [, name = '', itsPort] = /^(?:\*?\.)?(.*?)(?::(\d+))?$/.exec(entry) ?? [];
      const isNamed = entry === '*' || hostname === name || hostname.endsWith(`.${name}`);
      return isNamed && (itsPort === undefined || itsPort === port);
    });
}
