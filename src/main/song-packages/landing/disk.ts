import type { ZipDisk } from '../stored-zip';

/** The disk that packs are unpacked on. What can't be done fails with the system's error. */
export interface LandingDisk extends ZipDisk {
  exists(path: string): boolean;
  /** At once, so that nobody finds the folder gone while it is swapped for another. */
  rename(from: string, to: string): void;
  readText(path: string): Promise<string>;
  writeText(path: string, text: string): Promise<void>;
  /** Removes whatever is there. */
  erase(path: string): Promise<void>;
  makeFolder(path: string): Promise<void>;
  /** The files of the folder, or the file itself, at a second place too; it takes no room where the disk can do that. */
  share(from: string, to: string): Promise<void>;
}
