import { dirname } from 'node:path';
import type { Writable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { FOREIGN_ANSWER, strangerAnswer, strangerFailure } from '../../shared/network/failure-codes';
import { unfinishedPath } from '../utils/unfinished-file';
import { networkFailure } from './failure';
import type { ArmTimer, HttpClient, HttpResponse } from './http-client';
import { createIdleWatchdog } from './idle-watchdog';
import { refusalOf } from './refusal';

export interface FileTransfers {
  /** The file stands under its name only once it is whole; until then, and after a failure, what stood there stays. */
  downloadFile(url: string, path: string, options?: TransferOptions): Promise<{ filePath: string; totalBytes: number }>;
  /** Writes under the name itself, so the caller gives a temporary one. */
  downloadFileWithCancel(url: string, path: string, options?: TransferOptions): CancellableTransfer;
}

export interface TransferOptions {
  readonly headers?: Readonly<Record<string, string>>;
  readonly onProgress?: (progress: TransferProgress) => void;
  /** The least time between two reports, 250 ms when absent. */
  readonly progressThrottleMs?: number;
  /** The longest silence, a minute when absent. */
  readonly idleTimeoutMs?: number;
}

export interface TransferProgress {
  readonly downloadedBytes: number;
  /** As announced; 0 when it wasn't. */
  readonly totalBytes: number;
  /** A whole number. */
  readonly percent: number;
}

export interface CancellableTransfer {
  /** Rejects once nothing of the file is left on the disk. */
  readonly completion: Promise<TransferredFile>;
  /** Removes what was written, also of a transfer that has completed; settles when it is gone. */
  cancel(): Promise<void>;
  getProgress(): TransferProgress;
}

export interface TransferredFile {
  readonly filePath: string;
  /** As received. */
  readonly totalBytes: number;
  /** As announced; 0 when it wasn't. */
  readonly servedBytes: number;
  readonly contentType: string | null;
}

export interface TransferPorts {
  readonly client: Pick<HttpClient, 'request'>;
  readonly disk: {
    makeFolder(path: string): Promise<void>;
    openToWrite(path: string): Promise<Writable>;
    rename(from: string, to: string): Promise<void>;
    /** Whether or not it is there. */
    remove(path: string): Promise<void>;
  };
  readonly after: ArmTimer;
  now(): number;
}

const IDLE_TIMEOUT_MS = 60_000;
const PROGRESS_THROTTLE_MS = 250;
/** Without a version: the service's logs of served files are read by it. */
const USER_AGENT = 'VeziReraru/1.0';

/** Fetches files from signed addresses, which may redirect, straight onto the disk. */
export function createFileTransfers(ports: TransferPorts): FileTransfers {
  const { disk } = ports;
  let started = 0;
  return {
    async downloadFile(url, path, options = {}) {
      started += 1;
      const part = unfinishedPath(path, started);
      const { totalBytes } = await startTransfer(ports, url, part, options).completion;
      try {
        await disk.rename(part, path);
      } catch (failure) {
        await disk.remove(part).catch(() => undefined);
        throw failure;
      }
      return { filePath: path, totalBytes };
    },
    downloadFileWithCancel: (url, path, options = {}) => startTransfer(ports, url, path, options),
  };
}

function startTransfer(
  { client, disk, after, now }: TransferPorts,
  url: string,
  path: string,
  {
    headers = {},
    onProgress,
    progressThrottleMs = PROGRESS_THROTTLE_MS,
    idleTimeoutMs = IDLE_TIMEOUT_MS,
  }: TransferOptions,
): CancellableTransfer {
  const ending = new AbortController();
  const watchdog = createIdleWatchdog(after, idleTimeoutMs, () =>
    ending.abort(new Error(`Download idle for ${idleTimeoutMs}ms — aborted`)),
  );
  let progress: TransferProgress = { downloadedBytes: 0, totalBytes: 0, percent: 0 };
  let toldAt = Number.NEGATIVE_INFINITY;
  let hasWritten = false;

  function note(bytes: number, totalBytes: number): void {
    watchdog.reset();
    const downloadedBytes = progress.downloadedBytes + bytes;
    const percent = totalBytes > 0 ? Math.round((downloadedBytes / totalBytes) * 100) : 0;
    progress = { downloadedBytes, totalBytes, percent };
    if (!onProgress || now() - toldAt < progressThrottleMs) return;
    toldAt = now();
    onProgress(progress);
  }

  async function receive(): Promise<TransferredFile> {
    await disk.makeFolder(dirname(path));
    ending.signal.throwIfAborted();
    watchdog.reset();
    const response = await client.request({
      method: 'GET',
      url,
      headers: headersFor(headers),
      redirect: 'follow',
      signal: ending.signal,
    });
    // Nobody reads the body yet when the file can't be opened.
    response.body.on('error', () => undefined);
    if (isPage(response)) throw strangerFailure(strangerAnswer(response.status));
    if (response.status !== 200) {
      watchdog.clear();
      throw await refusalOf(response, url, after);
    }
    const servedBytes = Math.max(0, Number.parseInt(response.headers['content-length'] ?? '', 10) || 0);
    const file = await disk.openToWrite(path);
    hasWritten = true;
    // Only a closed file holds every byte, and can be removed on every system.
    const closed = new Promise<void>((resolve) => file.once('close', () => resolve()));
    async function* received() {
      for await (const chunk of response.body) {
        if (progress.downloadedBytes === 0 && beginsPage(chunk)) throw strangerFailure(FOREIGN_ANSWER);
        note(chunk.length, servedBytes);
        yield chunk;
      }
    }
    await pipeline(received, file, { signal: ending.signal }).finally(() => closed);
    // A cancel that comes with the last byte counts too.
    ending.signal.throwIfAborted();
    const { downloadedBytes: totalBytes } = progress;
    if (totalBytes < servedBytes || totalBytes === 0) {
      throw new Error(`Download incomplete — received ${totalBytes} of ${servedBytes} bytes`);
    }
    return { filePath: path, totalBytes, servedBytes, contentType: response.headers['content-type'] || null };
  }

  async function removeWritten(): Promise<void> {
    if (hasWritten) await disk.remove(path).catch(() => undefined);
  }

  async function run(): Promise<TransferredFile> {
    try {
      return await receive();
    } catch (failure) {
      const reason = ending.signal.aborted ? ending.signal.reason : transferFailure(failure);
      // What is left of a refusal isn't waited for.
      ending.abort();
      await removeWritten();
      throw reason;
    } finally {
      watchdog.clear();
    }
  }

  const completion = run();
  return {
    completion,
    async cancel() {
      ending.abort(new Error('Download cancelled'));
      await completion.catch(() => undefined);
      await removeWritten();
    },
    getProgress: () => progress,
  };
}

/** Nothing that is fetched so is text: pictures, films, sounds and packs of songs. A refusal may be, but is no page. */
function isPage({ status, headers }: HttpResponse): boolean {
  const type = headers['content-type'] ?? '';
  return status === 200 ? /^text\/|[/+]json\b/i.test(type) : /^text\/html\b/i.test(type);
}

/** Some filters don't say what their answer is, or call it by the file's own type. */
const beginsPage = (chunk: string | Uint8Array): boolean =>
  /^\s*<(!doctype html|html)\b/i.test(Buffer.from(chunk).toString('latin1', 0, 256));

/** The encoding too is fixed: a packed file would have another length than the one announced. */
function headersFor(headers: Readonly<Record<string, string>>): Record<string, string> {
  const others = Object.entries(headers).filter(([name]) => name.toLowerCase() !== 'user-agent');
  return {
    'Accept-Encoding': 'identity',
    'User-Agent': headers['User-Agent'] ?? USER_AGENT,
    ...Object.fromEntries(others),
  };
}

/** Failures are stored as texts, and a lost connection is known again by its name in them. */
function transferFailure(failure: unknown): unknown {
  const { message, code } = networkFailure(failure);
  const isNamed = code === null || message.includes(code) || message === 'Response aborted';
  const text = isNamed ? message : `${code}: ${message}`;
  if (failure instanceof Error && failure.message === text) return failure;
  return Object.assign(new Error(text, { cause: failure }), code === null ? {} : { code });
}
