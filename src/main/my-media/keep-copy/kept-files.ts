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
}

export interface KeptFilePorts {
  readonly media: Pick<UserMediaRepository, 'getAll'>;
  readonly copies: Pick<MyMediaCopies, 'holdingOf'>;
  readonly sizeOf: SizeOf;
}

export function createKeptFiles({ media, copies, sizeOf }: KeptFilePorts): KeptFiles {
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
  };
}

export const namedFile = ({ fileId, customTitle, filename }: FileRow): NamedFile => ({
  fileId,
  name: shownMediaName(customTitle, filename) ?? fileId,
});
