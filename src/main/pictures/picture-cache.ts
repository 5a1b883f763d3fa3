import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { type Log, reasonOf } from '../../shared/log';
import type { ImageCacheRepository } from '../db/caches/image-cache-repository';
import { unfinishedPath } from '../utils/unfinished-file';
import { PICTURE_HEAD_BYTES, pictureTypeOf } from './picture-type';

/** Pictures of the web as files of this computer, so that what is held is shown without a network. */
export interface PictureCache {
  /** The picture's file, without asking the network; null where there is none. */
  resolve(url: string | null): string | null;
  /** The same by address; one without a file is left out. */
  resolveMany(urls: readonly string[]): Readonly<Record<string, string>>;
  /** The picture's file, fetched if need be; null when it can't be. */
  ensure(url: string): Promise<string | null>;
  /** Fetches pictures anew; one that can't be fetched stays as it was. */
  refreshMany(urls: readonly string[]): Promise<void>;
  /** Removes what nothing shows any more and was fetched before a time, in Unix seconds. */
  prune(beforeSec: number): { readonly deleted: number; readonly freedBytes: number };
  /** For signing out: what is still on its way doesn't arrive either. */
  clearAll(): void;
}

export interface PictureCachePorts {
  readonly images: Pick<
    ImageCacheRepository,
    'resolve' | 'resolveMany' | 'get' | 'setCached' | 'setFailed' | 'touch' | 'getUnused' | 'delete' | 'clear'
  >;
  readonly transact: <Answer>(run: () => Answer) => Answer;
  /** The file stands there only once it is whole. */
  downloadFile(url: string, path: string): Promise<{ readonly totalBytes: number }>;
  readonly disk: PictureDisk;
  readonly folder: string;
  readonly log: Log;
}

export interface PictureDisk {
  exists(path: string): boolean;
  size(path: string): number;
  unlink(path: string): void;
  rename(from: string, to: string): void;
  removeTree(path: string): void;
  readHead(path: string, length: number): Promise<Uint8Array>;
}

const AT_ONCE = 3;

export function createPictureCache(ports: PictureCachePorts): PictureCache {
  const { images, transact, downloadFile, disk, folder, log } = ports;
  /** Those that are being fetched: the same picture may be wanted by many at once. */
  let fetching = new Map<string, Promise<string | null>>();
  /** Those shown since the last pruning: noting each at once would hold up the whole process until the disk has it. */
  const shown = new Set<string>();

  const forget = (urls: readonly string[]) => {
    if (urls.length > 0) transact(() => urls.forEach(images.delete));
  };

  function resolveMany(urls: readonly string[]): Readonly<Record<string, string>> {
    const known = [...images.resolveMany(urls)];
    forget(known.flatMap(([url, path]) => (disk.exists(path) ? [] : url)));
    return Object.fromEntries(known.filter(([, path]) => disk.exists(path)));
  }

  const resolve: PictureCache['resolve'] = (url) => (url && resolveMany([url])[url]) || null;

  async function fetchNow(url: string): Promise<string | null> {
    const term = fetching;
    const name = join(folder, createHash('sha256').update(url).digest('hex'));
    const arrived = unfinishedPath(name);
    try {
      const { totalBytes } = await downloadFile(url, arrived);
      const type = pictureTypeOf(await disk.readHead(arrived, PICTURE_HEAD_BYTES));
      if (type === null) throw new Error('It is no picture');
      if (term !== fetching) throw new Error('The pictures were cleared');
      // Under its real type: a page shows no file whose name says nothing of a picture.
      const path = `${name}.${type}`;
      disk.rename(arrived, path);
      images.setCached(url, path, totalBytes);
      return path;
    } catch (failure) {
      if (disk.exists(arrived)) disk.unlink(arrived);
      log.warn('downloads.image-cache.fetch-failed', { reason: reasonOf(failure) });
      const held = term === fetching ? resolve(url) : null;
      if (term === fetching && held === null) images.setFailed(url);
      return held;
    }
  }

  function fetchOnce(url: string): Promise<string | null> {
    const term = fetching;
    const started = term.get(url) ?? fetchNow(url).finally(() => term.delete(url));
    term.set(url, started);
    return started;
  }

  return {
    resolve,
    resolveMany,
    async ensure(url) {
      if (url === '') return null;
      const path = resolve(url);
      if (path === null) return fetchOnce(url);
      shown.add(url);
      return path;
    },
    async refreshMany(urls) {
      const waiting = [...new Set(urls)].filter((url) => url !== '');
      const runLane = async () => {
        for (let url = waiting.shift(); url; url = waiting.shift()) await fetchOnce(url);
      };
      await Promise.all(Array.from({ length: AT_ONCE }, runLane));
    },
    prune(beforeSec) {
      transact(() => shown.forEach(images.touch));
      shown.clear();
      const unused = images.getUnused(beforeSec);
      let freedBytes = 0;
      for (const { localPath } of unused) {
        if (!localPath || !disk.exists(localPath)) continue;
        try {
          const bytes = disk.size(localPath);
          disk.unlink(localPath);
          freedBytes += bytes;
        } catch (failure) {
          log.warn('downloads.image-cache.prune-failed', { reason: reasonOf(failure) });
        }
      }
      forget(unused.map(({ remoteUrl }) => remoteUrl));
      return { deleted: unused.length, freedBytes };
    },
    clearAll() {
      fetching = new Map();
      shown.clear();
      images.clear();
      disk.removeTree(folder);
      log.event('downloads.image-cache.cleared', {});
    },
  };
}
