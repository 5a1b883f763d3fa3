import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FileRow } from '../../db/schema';
import type { MyMediaCopies } from '../copies/my-media-copies';
import type { SizeOf } from '../file-sizes';

export interface SizingPorts {
  readonly media: Pick<UserMediaRepository, 'getAll'>;
  readonly copies: Pick<MyMediaCopies, 'holdingOf'>;
  readonly sizeOf: SizeOf;
}

export interface SizedFile {
  readonly row: FileRow;
  readonly bytes: number;
}

/** The items that play the operator's own files, which a copy could be kept of. */
export interface Sizing {
  candidates(): FileRow[];
  /** Without those whose file can't be reached now. */
  uncopied(): Promise<SizedFile[]>;
}

export function createSizing({ media, copies, sizeOf }: SizingPorts): Sizing {
  const candidates = () => media.getAll().filter((row) => row.localPath && copies.holdingOf(row) === 'original');
  return {
    candidates,
    async uncopied() {
      const sized = await Promise.all(
        candidates().map(async (row) => ({ row, bytes: await sizeOf(row.localPath ?? '') })),
      );
      return sized.flatMap(({ row, bytes }) => (bytes === null ? [] : [{ row, bytes }]));
    },
  };
}
