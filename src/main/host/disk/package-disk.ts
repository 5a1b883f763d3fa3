import { readdirSync, readFileSync, statSync } from 'node:fs';
import { copyFile, link, mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { attempt } from '../../../shared/values/attempt';
import { createNodeFsPort } from './node-ports';
import { withBytes, withFile } from './one-file/file-bytes';

const PIECE_BYTES = 1024 * 1024;

/** The disk that song packages are unpacked on: nothing large is held in memory, and nobody is held up. */
export function createLandingDisk() {
  const { exists, rename, erase } = createNodeFsPort();
  return {
    exists,
    rename,
    erase,
    readText: (path: string) => readFile(path, 'utf8'),
    writeText: (path: string, text: string) => writeFile(path, text),
    makeFolder: async (path: string) => void (await mkdir(path, { recursive: true })),
    share,
    withBytes,
    async copyRange(from: string, { offset, length }: { offset: number; length: number }, to: string): Promise<number> {
      // One piece of memory for the whole file: a stream takes a new one each time, and clearing those up takes a while.
      const piece = Buffer.allocUnsafe(Math.min(PIECE_BYTES, length));
      let copied = 0;
      await withFile(from, (source) =>
        withFile(
          to,
          async (target) => {
            while (copied < length) {
              const wanted = Math.min(piece.length, length - copied);
              const { bytesRead } = await source.read(piece, 0, wanted, offset + copied);
              if (bytesRead === 0) return;
              await target.writeFile(piece.subarray(0, bytesRead));
              copied += bytesRead;
            }
            // No launch measures a song's files again: a power cut must not leave them empty under their names.
            await target.datasync();
          },
          'w',
        ),
      );
      return copied;
    },
  };
}

/** The disk that the songs of a playlist are read from, all in one go. */
export function createLandedFolders() {
  return {
    changedMs: (path: string) => attempt(() => statSync(path, { throwIfNoEntry: false })?.mtimeMs, null) ?? null,
    namesIn: (folder: string): readonly string[] => attempt(() => readdirSync(folder), []),
    readText: (path: string, maxBytes: number): string | null =>
      attempt(() => (statSync(path).size > maxBytes ? null : readFileSync(path, 'utf8')), null),
  };
}

/** A second name for the same file, or a copy where the disk knows no such thing. */
async function share(from: string, to: string): Promise<void> {
  if (!(await stat(from)).isDirectory()) return link(from, to).catch(() => copyFile(from, to));
  await mkdir(to);
  for (const name of await readdir(from)) await share(join(from, name), join(to, name));
}
