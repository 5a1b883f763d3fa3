/*
 * Checks a feed for another release, downloads it and makes it the current version when the
 * application quits. A check leaves its result in `found`, a download takes it from there and
 * leaves the version in `ready`, and the quit reads `ready`, so the calls have to come in that
 * order. The feed and the choices that steer it arrive through `configure`, without which no fetch
 * can start. A file fetched from the feed is accepted only when its hash matches the release's.
 */
import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { createEvents } from '../../events';
import type { DesktopNetwork, DesktopUpdater, UpdaterEvents } from '../../types';
import type { Installation } from './installation';
import { compareVersions, type Release, readRelease } from './release';

export interface Updater extends DesktopUpdater {
  /** The last step of a quit: makes a downloaded release the current one when that was asked for, or when every quit may. */
  installOnQuit(): void;
}

export interface UpdaterOptions {
  /** Null where there is nothing to update: the application runs from its source files. */
  readonly installation: Pick<Installation, 'version' | 'updateKey' | 'has' | 'add' | 'switchTo'> | null;
  readonly request: DesktopNetwork['request'];
  readonly quit: () => void;
  /** Has the quit end with a new start. */
  readonly relaunch: () => void;
  readonly report: (error: unknown) => void;
}

/** A feed that says nothing for so long fails the update, which can then be tried again. */
const SILENCE_MS = 60_000;

/** A failure is told by the event and by the promise alike. */
export function createUpdater(options: UpdaterOptions): Updater {
  const { installation, request, quit, report } = options;
  const events = createEvents<UpdaterEvents>(report);
  let settings: Parameters<DesktopUpdater['configure']>[0] | null = null;
  let found: Release | null = null;
  // Shared by callers that ask while a download runs, so that two never run at once; null again
  // once it settles either way.
  let downloading: Promise<void> | null = null;
  let ready: string | null = null;
  let relaunch = false;

  async function* fetchFrom(name: string): AsyncGenerator<string | Buffer> {
    if (!settings) throw new Error('The updater has no feed');
    const ending = new AbortController();
    // Each part that arrives starts the minute again, so a long download may go on while a stalled
    // one is aborted. The wait for the first answer counts too.
    const silence = setTimeout(() => ending.abort(), SILENCE_MS);
    try {
      const url = `${settings.feedUrl.replace(/\/$/, '')}/${name}`;
      const { status, body } = await request({ method: 'GET', url, signal: ending.signal });
      if (status !== 200) {
        // An unread body could keep its connection occupied, so it is drained before the failure
        // is thrown.
        body.resume();
        throw new Error(`The feed answered ${status} for ${name}`);
      }
      for await (const part of body) {
        silence.refresh();
        yield part;
      }
    } catch (failure) {
      // An abort surfaces as whatever error the request or the stream throws, so the signal is
      // what tells silence from other failures.
      throw ending.signal.aborted ? new Error('The feed has stopped answering') : failure;
    } finally {
      clearTimeout(silence);
    }
  }

  async function find(): Promise<void> {
    events.emit('checking');
    if (!installation?.updateKey) throw new Error('This build has no key to know its updates by');
    const release = readRelease(await text(fetchFrom('latest-linux.json')), installation.updateKey);
    const step = compareVersions(release.version, installation.version);
    // A step of 0, the same version again, is never an update, and a negative one needs
    // `allowDowngrade`. Without an update, an earlier find is cleared.
    found = step > 0 || (step < 0 && settings?.allowDowngrade) ? release : null;
    if (found) events.emit('available', found.version);
    else events.emit('not-available');
  }

  async function download(release: Release): Promise<void> {
    // A release that the installation already has isn't fetched again and is announced straight
    // away. Otherwise `ready` is cleared first, so a quit during the download, or after a failed
    // one, installs nothing.
    if (!installation?.has(release.version)) {
      ready = null;
      await installation?.add(release.version, async (archive) => {
        const target = createWriteStream(archive, { mode: 0o600 });
        await pipeline(fetchFrom(release.file), reportProgress(release.size), target);
        if (!(await isWhole(archive, release)))
          throw new Error('The downloaded file is not the one that was published');
      });
    }
    ready = release.version;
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
        // With a size of 1000, parts of 4 bytes tell 0 at the first, nothing at the second and 1
        // at the third, when 12 bytes make 1.2 percent.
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
      // A failed check throws here, so no automatic download starts from a release found earlier.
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
      if (ready && (relaunch || settings?.installOnQuit)) {
        try {
          installation?.switchTo(ready);
        } catch (error) {
          // The quit goes on, and the version that is there starts again.
          report(error);
        }
        if (relaunch) options.relaunch();
      }
      ready = null;
    },
  };
  return updater;
}

async function isWhole(path: string, { sha512 }: Release): Promise<boolean> {
  const hash = createHash('sha512');
  // Reads the file back from disk in pieces, so a large release never has to fit into memory.
  await pipeline(createReadStream(path), hash);
  return hash.digest('base64') === sha512;
}
