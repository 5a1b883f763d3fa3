import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import type { WebSocket, WebSocketServer } from 'ws';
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
  /** Answers the port, once pages can be loaded. */
  listen(): Promise<number>;
  /** The browser starts: what its first page needs is loaded meanwhile. */
  expectPages(): void;
  close(): void;
}

export interface LocalServerOptions {
  readonly host: string;
  readonly pages: Pages;
  readonly media: Media;
  /** The window that a key belongs to, as far as messages go. */
  readonly linkOf: (
    key: string,
  ) => { accept(socket: WebSocket): void; answerSync(body: string): Promise<string> } | undefined;
  /** Somebody asked without the cookie: a page of ours does when the browser has lost its network, and the cookie with it. */
  readonly onNoCookie: () => void;
  readonly report: (error: unknown) => void;
}

export function createLocalServer({ host, pages, media, linkOf, onNoCookie, report }: LocalServerOptions): LocalServer {
  const origin = `http://${host}`;
  const guard = createGuard(host);
  const openingPages = createOpeningPages(origin);
  let sockets: Promise<WebSocketServer> | null = null;
  const server = createServer((request, response) => {
    respond(request, response).catch((error) => {
      report(error);
      if (response.headersSent) response.destroy();
      else response.writeHead(500).end();
    });
  });
  // An idle connection closed from here could take a request with it.
  server.keepAliveTimeout = 0;

  function loadSockets(): Promise<WebSocketServer> {
    sockets ??= import('ws').then(
      (ws) => new ws.WebSocketServer({ noServer: true, perMessageDeflate: false, skipUTF8Validation: true }),
    );
    return sockets;
  }

  async function respond(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { url = '/' } = request;
    const destination = request.headers.host === host ? openingPages.destination(url) : null;
    if (destination) {
      // Before the cookie is there, and telling nothing but where the page is.
      response.writeHead(302, { location: await destination, 'cache-control': 'no-store' }).end();
      return;
    }
    if (!guard.admits(request)) {
      if (request.headers.host === host) onNoCookie();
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

  server.on('upgrade', (request, socket, head) => {
    // Node leaves the socket to us, and whoever asked may be gone already.
    socket.on('error', () => undefined);
    const [, key] = /^\/~socket\?window=([\w-]+)$/.exec(request.url ?? '') ?? [];
    const link = key !== undefined && guard.admitsScript(request) ? linkOf(key) : undefined;
    if (!link) {
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
      return;
    }
    loadSockets().then((loaded) => loaded.handleUpgrade(request, socket, head, link.accept), report);
  });

  return {
    host,
    origin,
    cookie: guard.cookie,
    openingPages,
    listen: () =>
      new Promise((resolve, reject) => {
        server.on('error', reject);
        server.listen(0, '127.0.0.1', () => {
          const address = server.address();
          if (address && typeof address === 'object') resolve(address.port);
        });
      }),
    expectPages: () => void loadSockets().catch(report),
    close() {
      server.close();
      server.closeAllConnections();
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
