import type { KeepCopyState } from '../../../shared/ipc/user-media';
import { createFileRepository } from '../../db/files/file-repository';
import { projectFileRow } from '../../db/files/file-wire';
import { createUserMediaRepository } from '../../db/files/my-media/user-media-repository';
import { openTestDatabase } from '../../db/testing/open-test-database';
import { createSettingsRepository } from '../../settings/settings-repository';
import { createMyMediaCopies } from '../copies/my-media-copies';
import { createKeepCopy } from '../keep-copy/keep-copy';
import { createUserMediaService, type UserMediaPorts } from '../user-media-service';

/** What a test changes of the computer while something goes on. */
interface Computer {
  freeBytes: number | null;
  onAir: boolean;
  /** Runs when a file's bytes have been written, and before they are checked. */
  duringCopy(from: string): Promise<void>;
  /** When a file was written. */
  writtenMs(path: string): number;
  /** Time passes here alone. */
  whenWaited(): void;
  dialog: UserMediaPorts['showOpenDialog'];
}

/** A computer with media of the operator's own: the profile's real database, over a disk whose every step a test can script. */
export function createMediaRig() {
  const database = openTestDatabase();
  const { ports, log } = database;
  const media = createUserMediaRepository(ports);
  const files = createFileRepository(ports);
  /** What each file holds. Its length is its size, and it is its own hash. */
  const disk = new Map<string, string>();
  const stored = new Map<string, unknown>();
  const pushes: KeepCopyState[] = [];
  /** Files that hold something else now, as the windows and the running service hear of it. */
  const told: string[] = [];
  const computer: Computer = {
    freeBytes: null,
    onAir: false,
    duringCopy: async () => undefined,
    writtenMs: Date.now,
    whenWaited: () => undefined,
    dialog: async () => ({ canceled: true, filePaths: [] }),
  };
  let named = 0;

  const contentOf = (path: string): string => {
    const content = disk.get(path);
    if (content === undefined) throw new Error(`ENOENT: ${path}`);
    return content;
  };
  const sizeOf = async (path: string) => disk.get(path)?.length ?? null;
  const join = (dir: string, leaf: string) => `${dir}/${leaf}`;
  const hash = async (path: string) => contentOf(path);
  const removeFile = (path: string) => void disk.delete(path);

  const settings = createSettingsRepository({
    get: (key) => stored.get(key),
    set: (key, value) => void stored.set(key, value),
    delete: (key) => void stored.delete(key),
    has: (key) => stored.has(key),
  });
  /** The application, as it starts over this profile. */
  function open() {
    const copies = createMyMediaCopies({
      media,
      files,
      disk: {
        sizeOf,
        hash,
        removeFile,
        join,
        ensureDir: () => undefined,
        async copyFile(from, to) {
          disk.set(to, contentOf(from));
          await computer.duringCopy(from);
        },
        rename(from, to) {
          disk.set(to, contentOf(from));
          disk.delete(from);
        },
        writtenMs: (path) => computer.writtenMs(path),
        listFiles: (dir) => [...disk.keys()].filter((path) => path.startsWith(`${dir}/`)),
      },
      folders: { copies: '/profile/copies', pulled: '/profile/pulled' },
      newCopyName: () => `copy${++named}`,
      freeSpaceBytes: () => computer.freeBytes,
      log,
    });
    const ground = { media, files, copies, sizeOf, isServiceActive: () => computer.onAir, log };
    const keepCopy = createKeepCopy({
      ...ground,
      settings,
      wait: async () => computer.whenWaited(),
      push: (state) => void pushes.push(state),
    });
    const service = createUserMediaService({
      ...ground,
      projectRow: projectFileRow,
      disk: {
        hash,
        removeFile,
        join,
        stat: async (path) => ({ isFile: contentOf(path) !== 'folder', size: contentOf(path).length }),
        readHead: async (path, length) =>
          Buffer.from(contentOf(path).padEnd(length, '\0'), 'latin1').subarray(0, length),
        withBytes: async (path, use) => {
          const bytes = Buffer.from(contentOf(path), 'latin1');
          return use({ size: bytes.length, read: async (offset, length) => bytes.subarray(offset, offset + length) });
        },
        writePoster: (_, path, bytes) => void disk.set(path, Buffer.from(bytes).toString('latin1')),
      },
      posterCacheDir: () => '/profile/posters',
      takeChanged: (fileIds) => void told.push(...fileIds.map((fileId) => `on air: ${fileId}`)),
      tellChanged: (fileId) => void told.push(fileId),
      wait: async () => computer.whenWaited(),
      keepsCopies: () => settings.get('myMedia.keepCopy'),
      showOpenDialog: (options) => computer.dialog(options),
    });
    return {
      copies,
      keepCopy,
      service,
      async start(): Promise<void> {
        await copies.restoreMissingCopies();
        copies.sweepStrayCopies();
        await keepCopy.resume();
        await keepCopy.idle();
      },
    };
  }

  return {
    ...database,
    media,
    files,
    disk,
    settings,
    computer,
    pushes,
    told,
    ...open(),
    open,
    /** An item for each name, whose file holds its name. */
    addItems(...names: string[]): string[] {
      return names.map((name) => {
        const localPath = `/home/${name}`;
        disk.set(localPath, name);
        return media.add({ filename: name, localPath, contentHash: name, fileSize: name.length }).fileId;
      });
    },
    /** Where each item plays from, by its name. */
    played: () => Object.fromEntries(media.getAll().map(({ filename, localPath }) => [filename, localPath])),
    logged: () => log.lines.map(({ name }) => name),
  };
}
