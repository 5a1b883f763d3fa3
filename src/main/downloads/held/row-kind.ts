import type { FileRow } from '../../db/schema';
import type { ExpectedSize } from '../policy/row-rules';

/** How the rows of a kind are kept: plain files, and the packs of songs. */
export interface RowKind {
  /** The row's path is a folder. */
  readonly isFolder: boolean;
  /** Where a file of the item is kept. */
  pathIn(folder: string, file: NamedRowFile): string;
  /** Where a newer version is kept; without a name of its own it takes that of the old one. */
  refreshedPath(localPath: string, filename: string | null): string;
  /** Where a row is kept that is fetched again. */
  retryPath(row: FileRow, folder: string): string;
  /** What the disk must have room for. */
  bytesNeeded(bytes: number): number;
  /** Null where no size can be compared. */
  bytesExpected(row: FileRow): ExpectedSize | null;
  bytesOnDisk(row: FileRow): number | null;
  /** The rows that go with it. */
  deletedWith(row: FileRow): readonly FileRow[];
}

export interface NamedRowFile {
  readonly id: string;
  readonly filename: string | null;
  readonly extension: string | null;
}

export type KindOf = (file: Pick<FileRow, 'filename'>) => RowKind;
