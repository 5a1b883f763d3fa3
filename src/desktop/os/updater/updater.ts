import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { createEvents } from '../../events';
import type { DesktopNetwork, DesktopUpdater, NetworkResponse, UpdaterEvents } from '../../types';
import { compareVersions, type Release, readRelease } from './release';

export interface Updater extends DesktopUpdater {
  /** The last step of a quit: hands a downloaded release over when it was asked for, or when every quit may install. */
  installOnQuit(): void;
}

export interface UpdaterOptions {
  readonly version: string;
  /** The publisher's Ed25519 key in PEM form; without one no release is taken. */
  readonly publicKey: string | null;
  /** A folder of this updater's own: what else lies there is deleted. */
  readonly folder: () => string;
  readonly request: DesktopNetwork['request'];
  /** Starts a verified file's installation, which goes on after this process has ended. */
  readonly install: (file: string, options: { relaunch: boolean }) => void;
  readonly quit: () => void;
  readonly report: (error: unknown) => void;
}

/** A failure is told by the event and by the promise alike. */
export function createUpdater(options: UpdaterOptions): Updater {
  const { version, publicKey, folder, request, install, quit, report } = options;
  const events = createEvents<UpdaterEvents>(report);
  let settings: Parameters<DesktopUpdater['configure']>[0] | null = null;
  let found: Release | null = null;
  let downloading: Promise<void> | null = null;
  let ready: string | null = null;
  let relaunch = false;

  async function fetchFrom(name: string): Promise<NetworkResponse> {
    if (!settings) throw new Error('The updater has no feed');
    const response = await request({ method: 'GET', url: `${settings.feedUrl.replace(/\/$/, '')}/${name}` });
    if (response.status === 200) return response;
    response.body.resume();
    throw new Error(`The feed answered ${response.status} for ${name}`);
  }

  async function find(): Promise<void> {
    events.emit('checking');
    if (!publicKey) throw new Error('This build has no key to know its updates by');
    const { body } = await fetchFrom('latest-linux.json');
    const release = readRelease(await text(body), publicKey);
    const step = compareVersions(release.version, version);
    found = step > 0 || (step < 0 && settings?.allowDowngrade) ? release : null;
    if (found) events.emit('available', found.version);
    else events.emit('not-available');
  }

  async function download(release: Release): Promise<void> {
    const path = join(folder(), release.file);
    if (!(await isWhole(path, release))) {
      ready = null;
      await rm(folder(), { recursive: true, force: true });
      await mkdir(folder(), { recursive: true, mode: 0o700 });
      const partial = `${path}.partial`;
      const { body } = await fetchFrom(release.file);
      await pipeline(body, reportProgress(release.size), createWriteStream(partial, { mode: 0o600 }));
      if (!(await isWhole(partial, release))) throw new Error('The downloaded file is not the one that was published');
      await rename(partial, path);
    }
    ready = path;
    events.emit('downloaded', release.version);
  }

  /** Counts what passes, and ends a download that grows beyond what was announced. */
  function reportProgress(size: number) {
    return async function* (parts: AsyncIterable<string | Buffer>) {
      let received = 0;
      let told = -1;
      for await (const part of parts) {
        received += Buffer.byteLength(part);
        if (received > size) throw new Error('The downloaded file is larger than the one that was published');
        const percent = Math.floor((received / size) * 100);
        if (percent > told) events.emit('progress', percent);
        told = percent;
        yield part;
      }
    };
  }

  async function told(work: Promise<void>): Promise<void> {
    try {
      await work;
    } catch (error) {
      events.emit('error', error instanceof Error ? error : new Error(String(error)));
      throw error;
    }
  }

  const updater: Updater = {
    on: events.on,
    configure(next) {
      settings = next;
    },
    async check() {
      await told(find());
      if (found && settings?.autoDownload) await updater.download();
    },
    download() {
      if (!found) return told(Promise.reject(new Error('No update was found')));
      downloading ??= told(download(found)).finally(() => {
        downloading = null;
      });
      return downloading;
    },
    quitAndInstall() {
      if (!ready) return events.emit('error', new Error('No update has been downloaded'));
      relaunch = true;
      quit();
    },
    installOnQuit() {
      if (ready && (relaunch || settings?.installOnQuit)) install(ready, { relaunch });
      ready = null;
    },
  };
  return updater;
}

async function isWhole(path: string, { sha512 }: Release): Promise<boolean> {
  const hash = createHash('sha512');
  try {
    await pipeline(createReadStream(path), hash);
  } catch {
    // Not there, or not readable: to be downloaded.
    return false;
  }
  return hash.digest('base64') === sha512;
}
