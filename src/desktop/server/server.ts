import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { createServer as createPort } from 'node:net';
import type { Duplex } from 'node:stream';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import type { WebSocketServer } from 'ws';
import type { PageLink } from '../messages/page-link';
import type { MediaRequest, MediaResponse } from '../types';
import { createGuard, type Guard } from './guard';
import type { Media } from './media';
import { createOpeningPages, type OpeningPages } from './opening-pages';
import type { Pages } from './pages';

/** The pages' one address, on this computer only: their files, their media and their messages. */
export interface LocalServer {
  readonly host: string;
  readonly origin: string;
  readonly cookie: Guard['cookie'];
  readonly openingPages: OpeningPages;
  /** Takes a port for the pages, and answers which. */
  takePort(): Promise<number>;
  /** The browser starts: what answers its pages is loaded meanwhile. */
  expectPages(): void;
}

export interface LocalServerOptions {
  readonly host: string;
  readonly pages: Pages;
  readonly media: Media;
  /** The window that a key belongs to, as far as messages go. */
  readonly linkOf: (key: string) => Pick<PageLink, 'accept' | 'answerSync'> | undefined;
  /** Somebody asked without the cookie: a page of ours does when the browser has lost its network, and the cookie with it. */
  readonly onNoCookie: () => void;
  readonly report: (error: unknown) => void;
}

/** Its name alone: an address with steps could lead elsewhere. */
const ASSET = /^\/assets\/[\w.-]+$/;

export function createLocalServer({ host, pages, media, linkOf, onNoCookie, report }: LocalServerOptions): LocalServer {
  const origin = `http://${host}`;
  const guard = createGuard(host);
  const openingPages = createOpeningPages(origin);
  let sockets: Promise<WebSocketServer> | null = null;
  /** Held for the server, which is made only once the browser starts. */
  const port = createPort();
  let server: Server | null = null;

  function answerPages(): void {
    server = createServer((request, response) => {
      respond(request, response).catch((error) => {
        report(error);
        if (response.headersSent) response.destroy();
        else response.writeHead(500).end();
      });
    });
    // An idle connection closed from here could take a request with it.
    server.keepAliveTimeout = 0;
    server.on('upgrade', connectSocket).on('error', report);
    server.listen(port);
  }

  function loadSockets(): Promise<WebSocketServer> {
    sockets ??= import('ws').then(
      (ws) => new ws.WebSocketServer({ noServer: true, perMessageDeflate: false, skipUTF8Validation: true }),
    );
    return sockets;
  }

  async function respond(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { url = '/' } = request;
    const isAddressed = guard.isAddressed(request);
    const destination = isAddressed ? await openingPages.destination(url) : null;
    if (destination && destination !== `${origin}${url}`) {
      response.writeHead(302, { location: destination, 'cache-control': 'no-store' }).end();
      return;
    }
    // A window's first page, and what that loads, may be asked for before the cookie is there. Both are as they were built, and
    // hold nothing of the operator's.
    const isBuilt = destination !== null || ASSET.test(url);
    if (!(isBuilt ? isAddressed : guard.admits(request))) {
      if (isAddressed) onNoCookie();
      response.writeHead(403).end();
      return;
    }
    // Only now, since a stranger's address may be none: a failure is worth a report when a page of ours causes it.
    const { pathname } = new URL(url, origin);
    response.setHeader('x-content-type-options', 'nosniff');
    response.setHeader('cross-origin-resource-policy', 'same-origin');
    if (pathname === '/~sync') return respondSync(request, response);
    const headers = textHeaders(request);
    if (!pathname.startsWith('/~media/')) return send(await pages.respond(pathname, headers), request, response);
    const answer = await media.respond(pathname, headers);
    // Never everybody: any web page on the computer could read the answer then.
    await send({ ...answer, headers: { ...answer.headers, 'access-control-allow-origin': origin } }, request, response);
  }

  async function respondSync(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const link = guard.admitsScript(request) ? linkOf(String(request.headers['x-window'])) : undefined;
    if (!link) {
      response.writeHead(403).end();
      return;
    }
    const answer = await link.answerSync(await text(request));
    response.writeHead(200, { 'content-type': 'application/json', 'cache-control': 'no-store' }).end(answer);
  }

  function connectSocket(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    // Node leaves the socket to us, and whoever asked may be gone already.
    socket.on('error', () => undefined);
    const [, key] = /^\/~socket\?window=([\w-]+)$/.exec(request.url ?? '') ?? [];
    const link = key !== undefined && guard.admitsScript(request) ? linkOf(key) : undefined;
    if (!link) {
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
      return;
    }
    loadSockets().then((loaded) => loaded.handleUpgrade(request, socket, head, link.accept), report);
  }

  return {
    host,
    origin,
    cookie: guard.cookie,
    openingPages,
    takePort: () =>
      new Promise((resolve, reject) => {
        port.on('error', reject);
        port.listen(0, '127.0.0.1', () => {
          const address = port.address();
          if (address && typeof address === 'object') resolve(address.port);
        });
      }),
    expectPages() {
      if (!server) answerPages();
      // Both load what the first page needs.
      Promise.all([loadSockets(), pages.has('')]).catch(report);
    },
  };
}

async function send(answer: MediaResponse, request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { status, headers, body } = answer;
  response.writeHead(status, headers);
  if (body instanceof Uint8Array || body === null || request.method === 'HEAD') {
    if (body && 'destroy' in body && typeof body.destroy === 'function') body.destroy();
    response.end(request.method === 'HEAD' ? undefined : body);
    return;
  }
  try {
    await pipeline(body, response);
  } catch (error) {
    // A player that has enough, or goes elsewhere, closes the connection.
    const pageStopped = error instanceof Error && 'code' in error && error.code === 'ERR_STREAM_PREMATURE_CLOSE';
    if (!pageStopped) throw error;
  }
}

function textHeaders(request: IncomingMessage): MediaRequest['headers'] {
  return Object.fromEntries(
    Object.entries(request.headers).flatMap(([name, value]) => (typeof value === 'string' ? [[name, value]] : [])),
  );
}
