import { shownMediaName } from '../../../shared/files/names/media-title';
import type { MyMediaHeldItem, NamedFile, TurnOffPlan } from '../../../shared/ipc/user-media';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FileRow } from '../../db/schema';
import type { MyMediaCopies } from '../copies/my-media-copies';
import type { SizeOf } from '../file-sizes';

/** What the application holds of the operator's own media. */
export interface KeptFiles {
  withCopies(): FileRow[];
  /** What giving the copies back would free. */
  planTurnOff(): Promise<TurnOffPlan>;
  /** For the downloads, where media that came with a playlist is listed with it. */
  held(): Promise<MyMediaHeldItem[]>;
  /** The items whose copy is their only file now, as far as sizes tell. */
  originalsGone(): Promise<string[]>;
  /** Whether the application holds all that is left of an item's file. */
  isOnlyCopy(fileId: string): Promise<boolean>;
}

export interface KeptFilePorts {
  readonly media: Pick<UserMediaRepository, 'getAll' | 'getItem'>;
  readonly copies: Pick<MyMediaCopies, 'holdingOf'>;
  readonly sizeOf: SizeOf;
  wait(ms: number): Promise<void>;
}

const PATIENCE_MS = 2000;

export function createKeptFiles({ media, copies, sizeOf, wait }: KeptFilePorts): KeptFiles {
  const withCopies = () => media.getAll().filter((row) => copies.holdingOf(row) === 'copy');
  const bytesAt = async (path: string | null) => (path ? sizeOf(path) : null);

  const originals = () => Promise.all(withCopies().map(async (row) => ({ row, isGone: await isOriginalGone(row) })));

  /** One that holds something else by now is as good as gone: its copy isn't given up for it. */
  async function isOriginalGone({ localPath, originalPath }: FileRow): Promise<boolean> {
    const [original, copy] = await Promise.all([bytesAt(originalPath), bytesAt(localPath)]);
    return original === null || (copy !== null && copy !== original);
  }

  async function heldItem(row: FileRow): Promise<MyMediaHeldItem> {
    const { fileId, mediaType, localPath, contentHash, durationSeconds, extension, playbackFault } = row;
    return {
      ...namedFile(row),
      fileId,
      mediaType,
      localPath,
      contentHash,
      durationSeconds,
      extension,
      playbackFault,
      keptCopy: copies.holdingOf(row) === 'copy',
      addedAt: row.createdAt ?? 0,
      thumbnailPath: row.previewImagePath ?? (mediaType === 'image' ? localPath : null),
      inAppBytes: (await bytesAt(localPath)) ?? row.fileSize ?? 0,
    };
  }

  return {
    withCopies,
    async planTurnOff() {
      const all = await originals();
      const returned = all.filter(({ isGone }) => !isGone);
      const sizes = await Promise.all(
        returned.map(async ({ row }) => row.fileSize ?? (await bytesAt(row.localPath)) ?? 0),
      );
      return {
        copies: returned.length,
        bytes: sizes.reduce((total, bytes) => total + bytes, 0),
        originalsGone: all.flatMap(({ row, isGone }) => (isGone ? [namedFile(row)] : [])),
      };
    },
    held: () =>
      Promise.all(
        media
          .getAll()
          .filter((row) => copies.holdingOf(row) !== 'original' && !row.sourcePlaylistId)
          .map(heldItem),
      ),
    originalsGone: async () => (await originals()).flatMap(({ row, isGone }) => (isGone ? [row.fileId] : [])),
    async isOnlyCopy(fileId) {
      const row = media.getItem(fileId);
      if (!row || copies.holdingOf(row) === 'original') return false;
      // An original on a drive that doesn't answer counts as gone: somebody has pressed a button, and waits.
      return Promise.race([isOriginalGone(row), wait(PATIENCE_MS).then(() => true)]);
    },
  };
}

export const namedFile = ({ fileId, customTitle, filename }: FileRow): NamedFile => ({
  fileId,
  name: shownMediaName(customTitle, filename) ?? fileId,
});
