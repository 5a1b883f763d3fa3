import { join } from 'node:path';
import type { StorageStats } from '../../../shared/ipc/settings';
import { fewAtATime } from '../../../shared/values/lists/few-at-a-time';
import type { CompletedBytes, FileCounts } from '../../db/files/reads/file-counts';

/** What this application takes of the disk, by kind. A folder that is being emptied meanwhile counts as what is left of it. */
export type StorageFigures = () => Promise<StorageStats>;

export interface StorageFiguresPorts {
  readonly files: Pick<FileCounts, 'getCompletedBytes'>;
  /** The bytes of the pictures that are kept of the web. */
  pictureBytes(): number;
  /** Holds a folder an item, with its clips. */
  readonly previewsFolder: string;
  readonly databaseFiles: readonly string[];
  readonly disk: FiguresDisk;
}

/** Answers null for what can't be read. */
export interface FiguresDisk {
  list(folder: string): Promise<readonly string[] | null>;
  /** Null for a folder too. */
  sizeOf(path: string): Promise<number | null>;
}

type DownloadKind = 'library' | 'subscription' | 'stock';

/** The slides that play read from the same disk. */
const READ_AT_ONCE = 2;

export function createStorageFigures(ports: StorageFiguresPorts): StorageFigures {
  const { files, pictureBytes, previewsFolder, databaseFiles, disk } = ports;

  async function sizeOfAll(paths: readonly string[]): Promise<number> {
    let bytes = 0;
    await fewAtATime(paths, READ_AT_ONCE, async (path) => {
      const size = await disk.sizeOf(path);
      bytes += size ?? 0;
    });
    return bytes;
  }

  async function previewClips(): Promise<readonly string[]> {
    const clips: string[] = [];
    await fewAtATime((await disk.list(previewsFolder)) ?? [], READ_AT_ONCE, async (item) => {
      const names = (await disk.list(join(previewsFolder, item))) ?? [];
      clips.push(...names.map((name) => join(previewsFolder, item, name)));
    });
    return clips;
  }

  return async () => {
    const downloads = { library: 0, subscription: 0, stock: 0 };
    for (const group of files.getCompletedBytes()) {
      const kind = kindOf(group);
      if (kind) downloads[kind] += group.bytes;
    }
    const cache = pictureBytes() + (await sizeOfAll(await previewClips()));
    const database = await sizeOfAll(databaseFiles);
    const { library, subscription, stock } = downloads;
    return { ...downloads, cache, database, total: library + subscription + stock + cache + database };
  };
}

/** The operator's own media are no part of the application. */
function kindOf({ accessType, lapses }: CompletedBytes): DownloadKind | null {
  if (accessType === 'user_media') return null;
  if (accessType === 'stock') return 'stock';
  return accessType === 'store' && lapses === 1 ? 'subscription' : 'library';
}
