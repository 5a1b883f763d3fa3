import { mkdir, open, rename, rm } from 'node:fs/promises';

/** The disk that fetched files are written to. */
export function createTransferDisk() {
  return {
    makeFolder: async (path: string) => void (await mkdir(path, { recursive: true })),
    /** A new file, or one that is emptied; rejects when it can't be opened. */
    openToWrite: async (path: string) => (await open(path, 'w')).createWriteStream(),
    rename,
    /** Whether or not it is there. */
    remove: (path: string) => rm(path, { force: true }),
  };
}
