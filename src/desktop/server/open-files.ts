import { constants } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';

export interface OpenedFile {
  readonly handle: FileHandle;
  /** Once it has been read, or couldn't be. */
  release(how?: { failed: boolean }): Promise<void>;
}

/**
 * Keeps the files that pages play open between their requests: one that is deleted meanwhile plays to its end, and so
 * does one whose folder can't be reached for a moment.
 */
export interface OpenFiles {
  /** Null when there is no such file. `goesOn` is for somebody who has its beginning already, and is to have the rest of the same. */
  open(path: string, how: { readonly goesOn: boolean }): Promise<OpenedFile | null>;
  has(path: string): boolean;
}

/** A player with a compressed sound in hand asks for nothing more for minutes. */
const KEPT_MS = 15 * 60_000;

interface Kept {
  readonly path: string;
  readonly handle: FileHandle;
  users: number;
  closing: ReturnType<typeof setTimeout> | undefined;
}

export function createOpenFiles(keptMs = KEPT_MS): OpenFiles {
  const files = new Map<string, Kept>();

  async function drop(file: Kept) {
    if (files.get(file.path) === file) files.delete(file.path);
    clearTimeout(file.closing);
    if (file.users === 0) await close(file.handle);
  }

  function use(file: Kept): OpenedFile {
    clearTimeout(file.closing);
    file.users += 1;
    return {
      handle: file.handle,
      async release({ failed } = { failed: false }) {
        file.users -= 1;
        // What failed once may be a drive that has gone: whoever asks next has the file opened anew.
        if (failed || files.get(file.path) !== file) await drop(file);
        else if (file.users === 0) file.closing = setTimeout(() => void drop(file), keptMs).unref();
      },
    };
  }

  async function openAnew(path: string): Promise<OpenedFile | null> {
    const handle = await openFile(path).catch((failure: unknown) => {
      if (files.has(path)) return null;
      throw failure;
    });
    const known = files.get(path);
    if (!handle) return known ? use(known) : null;
    if (known && (await isSame(known.handle, handle))) {
      await close(handle);
      return use(known);
    }
    if (known) await drop(known);
    const file: Kept = { path, handle, users: 0, closing: undefined };
    files.set(path, file);
    return use(file);
  }

  return {
    async open(path, { goesOn }) {
      const known = files.get(path);
      return goesOn && known ? use(known) : openAnew(path);
    },
    has: (path) => files.has(path),
  };
}

/** For one answer. */
export async function openOnce(path: string): Promise<OpenedFile | null> {
  const handle = await openFile(path);
  return handle && { handle, release: () => close(handle) };
}

/** Of a drive that has gone, nothing can be closed any more, and nothing needs to be. */
async function close(handle: FileHandle): Promise<void> {
  await handle.close().catch(() => undefined);
}

async function isSame(one: FileHandle, other: FileHandle): Promise<boolean> {
  const [a, b] = await Promise.all([one.stat(), other.stat()]);
  return a.ino === b.ino && a.dev === b.dev && a.mtimeMs === b.mtimeMs && a.size === b.size;
}

async function openFile(path: string): Promise<FileHandle | null> {
  try {
    // Opening a named pipe would wait for somebody to write to it, on one of the few threads that read all files.
    return await open(path, constants.O_RDONLY | constants.O_NONBLOCK);
  } catch (error) {
    const isMissing = error instanceof Error && 'code' in error && /^(ENOENT|ENOTDIR)$/.test(String(error.code));
    if (isMissing) return null;
    throw error;
  }
}
