import type { Log } from '../../shared/log';
import { hostOf, schemeOf } from '../utils/external-url';
import type { AddressFamilies, HttpAnswer, HttpError, HttpOptions, HttpRequest } from '../utils/http';
import { networkFailure } from './failure';
import type { ArmTimer, HttpClient, HttpResponse } from './http-client';
import { createIdleWatchdog } from './idle-watchdog';
import { createUploadBody } from './upload-body';

export interface TransportPorts {
  readonly client: HttpClient;
  /** Read for every request. */
  userAgent(): string;
  readonly timers: { readonly after: ArmTimer; readonly every: ArmTimer };
  readonly log: Log;
}

const TIMEOUT_MS = 15_000;
const PROGRESS_EVERY_MS = 100;

/** The one way to the web for all requests of the main process but file transfers. */
export function createTransport({ client, userAgent, timers, log }: TransportPorts): HttpRequest {
  return async (url, options = {}) => {
    const { method = 'GET', headers = {}, timeoutMs = TIMEOUT_MS } = options;
    const host = allowedHost(url, log);
    const families = lookUpFamilies(client, host);
    const ending = new AbortController();
    let fallSilent: (error: HttpError) => void = () => undefined;
    const silence = new Promise<never>((_, reject) => {
      fallSilent = reject;
    });
    const watchdog = createIdleWatchdog(timers.after, timeoutMs, () =>
      fallSilent(httpError(`request timed out after ${timeoutMs} ms without progress`, 'ERR_TIMED_OUT')),
    );
    const upload = followUpload(options, timers.every, watchdog.reset);

    async function exchange(): Promise<HttpAnswer> {
      const response = await client.request({
        method,
        url,
        headers: { ...withoutOwned(headers), ...upload.headers, 'User-Agent': userAgent() },
        ...upload.body,
        redirect: 'manual',
        signal: ending.signal,
      });
      upload.answered();
      watchdog.reset();
      return readAnswer(response, watchdog.reset);
    }

    watchdog.reset();
    try {
      return await Promise.race([exchange(), silence]);
    } catch (failure) {
      ending.abort();
      const { message, code } = networkFailure(failure);
      throw httpError(message, code, families.found);
    } finally {
      watchdog.clear();
      upload.stop();
    }
  };
}

/** The host of an address that may be asked: what is sent holds tokens, so nothing goes out in clear text. */
function allowedHost(url: string, log: Log): string {
  if (!URL.canParse(url)) throw httpError('invalid request URL');
  const host = hostOf(url).toLowerCase();
  const protocol = schemeOf(url);
  // Nobody listens in between this computer and itself.
  if (protocol === 'https:' || (protocol === 'http:' && isLoopbackHost(host))) return host;
  log.warn('auth.http.insecure-url-refused', { host, protocol });
  throw httpError(`insecure request URL refused (${host}): requests require https`);
}

function isLoopbackHost(hostname: string): boolean {
  return ['127.0.0.1', '::1', 'localhost'].includes(hostname.replace(/^\[(.*)\]$/, '$1').toLowerCase());
}

/** Finds how many addresses of each kind the host has, beside the request, for whoever reads of its failure. */
function lookUpFamilies(client: HttpClient, host: string): { readonly found: AddressFamilies | null } {
  const lookup: { found: AddressFamilies | null } = { found: null };
  const fill = (addresses: readonly string[]) => {
    const ipv6 = addresses.filter((address) => address.includes(':')).length;
    lookup.found = { ipv4: addresses.length - ipv6, ipv6 };
  };
  client.resolveHost(host.replace(/^\[(.*)\]$/, '$1')).then(fill, () => undefined);
  return lookup;
}

/** Set by the client or here; a caller's own would break the request. */
const OWNED_HEADERS = [
  'content-length',
  'host',
  'connection',
  'keep-alive',
  'transfer-encoding',
  'upgrade',
  'trailer',
  'te',
  'cookie2',
  'user-agent',
];

function withoutOwned(headers: Readonly<Record<string, string>>): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !OWNED_HEADERS.includes(name.toLowerCase())));
}

/** Tells how far an upload has got, and keeps the request alive while it moves. */
function followUpload({ body, onUploadProgress }: HttpOptions, every: ArmTimer, onProgress: () => void) {
  if (body === undefined) return { headers: {}, body: {}, answered: () => undefined, stop: () => undefined };
  const upload = createUploadBody(body);
  let told = 0;
  const tell = (sent: number) => {
    if (sent <= told) return;
    told = sent;
    onProgress();
    onUploadProgress?.(sent, upload.size);
  };
  onUploadProgress?.(0, upload.size);
  const stop = every(PROGRESS_EVERY_MS, () => tell(Math.min(upload.sent, upload.size)));
  return {
    headers: { 'Content-Length': String(upload.size) },
    body: { body: upload.outgoing },
    answered() {
      stop();
      tell(upload.size);
    },
    stop,
  };
}

async function readAnswer({ status, headers, body }: HttpResponse, onChunk: () => void): Promise<HttpAnswer> {
  if (status >= 300 && status < 400 && headers.location !== undefined) {
    // Read to its end, so that the connection can be used again.
    body.on('error', () => undefined).resume();
    return { statusCode: status, headers: {}, body: '' };
  }
  const chunks: Buffer[] = [];
  for await (const chunk of body) {
    onChunk();
    chunks.push(Buffer.from(chunk));
  }
  return { statusCode: status, headers, body: Buffer.concat(chunks).toString('utf8') };
}

function httpError(message: string, code: string | null = null, families: AddressFamilies | null = null): HttpError {
  return Object.assign(new Error(message), code === null ? {} : { code }, families === null ? {} : { families });
}
