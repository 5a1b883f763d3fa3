import { isUserMedia } from '../../../shared/files/access-type';
import { basenameOf } from '../../../shared/files/names/path-names';
import type { FileRepository } from '../../db/files/file-repository';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FileLookup } from '../references/file-references';

/** A file of the operator's own, as its bytes are now. */
export interface OwnFile {
  /** All items that hold these bytes. */
  readonly fileIds: readonly string[];
  readonly path: string;
  readonly hash: string;
  readonly filename: string;
  readonly extension: string | null;
  readonly size: number;
}

export interface OwnFilePorts {
  readonly files: Pick<FileRepository, 'update'>;
  readonly userMedia: Pick<UserMediaRepository, 'getItem'>;
  readonly disk: {
    /** Null for a file that can't be reached. */
    sizeOf(path: string): Promise<number | null>;
    /** SHA-256, in lower-case hexadecimal. */
    hash(path: string): Promise<string>;
  };
  /** The windows show the file as it was. */
  tellChanged(fileId: string): void;
}

/** The operator's own files that a playlist names, from one look at it to the next. */
export interface NamedOwnFiles {
  /** Notes every file of theirs that is looked up. */
  watching(lookup: FileLookup): FileLookup;
  /**
   * Reads those that weren't read yet, and stores what their items didn't know: they play where they lie, and may have
   * been edited since. Answers whether there were any, and the playlist has to be written anew.
   */
  read(): Promise<boolean>;
  /** Null for one that isn't on this computer. */
  behind(hash: string): OwnFile | null;
}

/** A window takes these anew of what the file holds now. */
const UNTRIED = { previewImagePath: null, durationSeconds: null, durationFormatted: null };

export function createNamedOwnFiles({ files, userMedia, disk, tellChanged }: OwnFilePorts): NamedOwnFiles {
  const named = new Set<string>();
  const known = new Set<string>();
  const byHash = new Map<string, OwnFile>();

  async function readFile(fileId: string): Promise<void> {
    const item = userMedia.getItem(fileId);
    const path = item?.localPath;
    const size = path ? await disk.sizeOf(path) : null;
    if (!path || size === null) return;
    const hash = await disk.hash(path);
    const now = userMedia.getItem(fileId);
    // The item was given another file meanwhile.
    if (now?.localPath !== path) return readFile(fileId);
    if (hash !== now.contentHash) {
      // Earlier versions stored no hash: the first one tells of no change.
      files.update(fileId, { contentHash: hash, fileSize: size, r2Key: null, ...(now.contentHash && UNTRIED) });
      tellChanged(fileId);
    } else if (size !== now.fileSize) files.update(fileId, { fileSize: size });
    const { extension, filename } = item;
    const fileIds = [...(byHash.get(hash)?.fileIds ?? []), fileId];
    byHash.set(hash, { fileIds, path, hash, size, extension, filename: filename || basenameOf(path) });
  }

  return {
    watching: (lookup) => ({
      ...lookup,
      byId(fileId) {
        const file = lookup.byId(fileId);
        if (file && isUserMedia(file.accessType)) named.add(fileId);
        return file;
      },
    }),
    async read() {
      const unread = [...named].filter((fileId) => !known.has(fileId));
      for (const fileId of unread) {
        known.add(fileId);
        await readFile(fileId);
      }
      return unread.length > 0;
    },
    behind: (hash) => byHash.get(hash) ?? null,
  };
}
