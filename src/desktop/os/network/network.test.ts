import { readFileSync } from 'node:fs';
import { createServer as createHttpServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { createServer as createHttpsServer } from 'node:https';
import { type AddressInfo, connect, type Server, type Socket } from 'node:net';
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { fileURLToPath } from 'node:url';
import { gzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createNetwork } from './network';

const file = (name: string) => fileURLToPath(new URL(`fixtures/${name}`, import.meta.url));
const trusting = { SSL_CERT_FILE: file('certificate.pem') };
const network = createNetwork(trusting);

let server: Server;
let origin: string;
const proxied: string[] = [];
let proxy: Server;

const listening = async (made: Server) => {
  await new Promise<void>((done) => made.listen(0, '127.0.0.1', done));
  return (made.address() as AddressInfo).port;
};

const answers: Record<string, (request: IncomingMessage, response: ServerResponse) => void> = {
  '/echo': async (request, response) => {
    response.setHeader('x-seen', JSON.stringify(request.headers));
    response.end(`${request.method} ${await text(request)}`);
  },
  '/packed': (_request, response) => {
    response.setHeader('content-encoding', 'gzip');
    response.end(gzipSync('unpacked'));
  },
  '/moved': (_request, response) => void response.writeHead(302, { location: '/echo' }).end('moved'),
  '/kept': (_request, response) => void response.writeHead(307, { location: '/echo' }).end(),
  '/round': (_request, response) => void response.writeHead(302, { location: '/round' }).end(),
  '/endless': (_request, response) => void response.write('begun'),
};

beforeAll(async () => {
  const secrets = { key: readFileSync(file('key.pem')), cert: readFileSync(file('certificate.pem')) };
  server = createHttpsServer(secrets, (request, response) => answers[request.url ?? '']?.(request, response));
  const port = await listening(server);
  origin = `https://localhost:${port}`;

  proxy = createHttpServer((request, response) => {
    proxied.push(`${request.url} ${request.headers['proxy-authorization']} ${request.headers.authorization}`);
    response.end('from the proxy');
  }).on('connect', ({ url, headers }: IncomingMessage, socket: Socket) => {
    proxied.push(`${url} ${headers['proxy-authorization']}`);
    if (url === 'refused.test:443') return socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
    const target = connect(port, '127.0.0.1');
    socket.write('HTTP/1.1 200 OK\r\n\r\n');
    socket.on('error', () => target.destroy());
    return socket.pipe(target).pipe(socket);
  });
});

afterAll(() => {
  server.close();
  proxy.close();
});

test.each([
  ['a text', 'żółw'],
  ['bytes', Buffer.from('żółw')],
  ['a stream', () => Readable.from([Buffer.from('żó'), Buffer.from('łw')])],
])('sends %s and reads the answer', async (_what, body) => {
  const sent = typeof body === 'function' ? body() : body;
  const response = await network.request({
    method: 'PUT',
    url: `${origin}/echo`,
    headers: { 'X-One': '1' },
    body: sent,
  });
  expect(response.status).toBe(200);
  expect(await text(response.body)).toBe('PUT żółw');
  const seen = JSON.parse(response.headers['x-seen'] ?? '');
  expect(seen).toMatchObject({ 'x-one': '1' });
  expect(seen.cookie).toBeUndefined();
});

test('unpacks a packed answer', async () => {
  const { headers, body } = await network.request({ method: 'GET', url: `${origin}/packed` });
  expect(await text(body)).toBe('unpacked');
  expect(headers['content-encoding']).toBeUndefined();
});

test('trusts the certificates of the computer and no others', async () => {
  const stranger = createNetwork({});
  const request = stranger.request({ method: 'GET', url: `${origin}/echo` });
  await expect(request).rejects.toMatchObject({ code: 'DEPTH_ZERO_SELF_SIGNED_CERT' });
  const administrator = createNetwork({ NODE_EXTRA_CA_CERTS: file('certificate.pem') });
  expect((await administrator.request({ method: 'GET', url: `${origin}/echo` })).status).toBe(200);
});

test('follows redirects, or hands them over', async () => {
  const get = (path: string, redirect?: 'manual') =>
    network.request({ method: 'POST', url: `${origin}${path}`, body: 'x', ...(redirect ? { redirect } : {}) });
  expect(await text((await get('/moved')).body)).toBe('GET ');
  expect(await text((await get('/kept')).body)).toBe('POST x');
  expect(await get('/moved', 'manual')).toMatchObject({ status: 302, headers: { location: '/echo' } });
  await expect(get('/round')).rejects.toThrow('redirects');
});

test('an abort ends the request, and the answer that is being read', async () => {
  const early = AbortSignal.abort();
  await expect(network.request({ method: 'GET', url: `${origin}/echo`, signal: early })).rejects.toThrow();

  const abort = new AbortController();
  const { body } = await network.request({ method: 'GET', url: `${origin}/endless`, signal: abort.signal });
  const read = text(body);
  setTimeout(() => abort.abort(), 20);
  await expect(read).rejects.toThrow();
});

test('goes through the proxy, which never sees what is sent to the server', async () => {
  const port = await listening(proxy);
  const through = createNetwork({
    ...trusting,
    https_proxy: `http://me:p%40ss@127.0.0.1:${port}`,
    HTTP_PROXY: `127.0.0.1:${port}`,
  });
  const secure = await through.request({ method: 'GET', url: 'https://service.test/echo' });
  expect(await text(secure.body)).toBe('GET ');
  expect(secure.headers['x-seen']).not.toContain('authorization');

  const plain = await through.request({
    method: 'GET',
    url: 'http://service.test/a?b',
    headers: { Authorization: 'Mine' },
  });
  expect(await text(plain.body)).toBe('from the proxy');
  await expect(through.request({ method: 'GET', url: 'https://refused.test/' })).rejects.toMatchObject({
    message: expect.stringContaining('status 403'),
    code: 'ERR_TUNNEL_CONNECTION_FAILED',
  });
  const unreachable = createNetwork({ ...trusting, https_proxy: 'http://127.0.0.1:1' });
  await expect(unreachable.request({ method: 'GET', url: 'https://service.test/' })).rejects.toMatchObject({
    code: 'ERR_PROXY_CONNECTION_FAILED',
  });
  const signIn = `Basic ${Buffer.from('me:p@ss').toString('base64')}`;
  expect(proxied).toEqual([
    `service.test:443 ${signIn}`,
    'http://service.test/a?b undefined Mine',
    `refused.test:443 ${signIn}`,
  ]);
});

test('finds the addresses of a host', async () => {
  expect(await network.resolveHost('localhost')).toContain('127.0.0.1');
  await expect(network.resolveHost('nowhere.invalid')).rejects.toMatchObject({ code: expect.stringMatching(/^E/) });
});
