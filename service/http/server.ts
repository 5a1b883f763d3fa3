import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Accidents } from '../accidents';
import { type Answer, notFound, problem } from './answer';
import { createRouter, type Routes } from './routes';
import { sendFile } from './send-file';
import { answerOfFilter } from './web-filter';

export interface Server {
  readonly port: number;
  close(): Promise<void>;
}

/** Answers on this computer alone. A failure of a handler is told, and answered with 500. */
export async function listen(
  port: number,
  { routes, accidents, tell }: { routes: Routes; accidents: Accidents; tell(trouble: unknown): void },
): Promise<Server> {
  const routeOf = createRouter(routes);

  async function answer(request: IncomingMessage, url: URL): Promise<Answer> {
    const method = request.method === 'HEAD' ? 'GET' : (request.method ?? '');
    const refused = accidents.happens('refused', request.url ?? '');
    if (refused) return refusal(refused.status, refused.code);
    const route = routeOf(method, url.pathname);
    if (!route) return notFound('address');
    return route.handler({
      path: url.pathname,
      query: url.searchParams,
      parts: route.parts,
      headers: request.headers,
      body: request,
    });
  }

  async function exchange(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (!isThisComputer(request.headers.host)) return void response.writeHead(421).end();
    // Their forms can't ask for anything here.
    if (request.headers['sec-fetch-site'] === 'cross-site' && request.method === 'POST')
      return void response.writeHead(403).end();
    const filtered = answerOfFilter(accidents, request.url ?? '');
    if (!filtered && request.method === 'OPTIONS') return void response.writeHead(204, OPEN).end();
    const given = filtered ?? (await answer(request, new URL(request.url ?? '', 'http://localhost')));
    if ('path' in given) {
      for (const [name, value] of Object.entries(OPEN)) response.setHeader(name, value);
      return sendFile(request, response, given, accidents);
    }
    if (accidents.happens('unanswered', request.url ?? '')) return void response.destroy();
    // What is left of a refused upload is read, or its sender would never hear the refusal.
    request.resume();
    response.writeHead(given.status, given.headers).end(given.body);
  }

  const server = createServer((request, response) => {
    exchange(request, response).catch((failure: unknown) => {
      // Whoever asked may go at any time.
      if (response.destroyed) return;
      tell(failure);
      if (response.headersSent) response.destroy();
      else response.writeHead(500).end();
    });
  });
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  return {
    port: (server.address() as AddressInfo).port,
    async close() {
      server.close();
      server.closeAllConnections();
      await once(server, 'close');
    },
  };
}

/** Pages of other sites show the pictures and hear the previews; nothing else is theirs to read. */
const OPEN = {
  'access-control-allow-origin': '*',
  'access-control-allow-headers': '*',
  'access-control-expose-headers': 'content-length, content-range, accept-ranges',
  'cross-origin-resource-policy': 'cross-origin',
};

/** Another name that leads here is a web page's trick to read what is kept here. */
const isThisComputer = (host = ''): boolean => /^(127\.0\.0\.1|localhost)(:\d+)?$/.test(host);

const CODES: Readonly<Record<number, string>> = {
  401: 'unauthenticated',
  403: 'insufficient_scope',
  404: 'not-found',
  410: 'content-removed',
  429: 'rate-limited',
  500: 'server-error',
};

function refusal(status: number, code = CODES[status] ?? 'refused') {
  return problem(status, code, 'Refused on request', `Somebody wanted this request to fail with ${status}.`);
}
