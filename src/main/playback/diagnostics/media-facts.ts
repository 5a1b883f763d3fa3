import { attempt } from '../../../shared/values/attempt';
import type { MediaFacts } from './media-source';
import type { MediaFactsReader } from './playback-diagnostics';

export interface MediaFactsPorts {
  readonly getRow: (fileId: string) => MediaFactsRow | null;
  readonly fs: {
    sizeOf(path: string): number | null;
    /** Fewer bytes where the file has no more. */
    readFirstBytes(path: string, count: number): Uint8Array | null;
  };
}

export interface MediaFactsRow extends Pick<MediaFacts, 'extension' | 'status' | 'variantId'> {
  readonly localPath: string | null;
  /** As the download was served. */
  readonly totalBytes: number | null;
  /** As the catalogue lists it. */
  readonly fileSize: number | null;
}

const HEADER_BYTES = 16;

/** The facts of a file for the log, which a fault never keeps from playing: what can't be read is null. */
export function createMediaFacts({ getRow, fs }: MediaFactsPorts): MediaFactsReader {
  const rowOf = (fileId: string) => attempt(() => getRow(fileId), null);

  return {
    describe(fileId) {
      const row = rowOf(fileId);
      if (!row) return null;
      const { extension, status, variantId, localPath } = row;
      const bytesOnDisk = localPath ? attempt(() => fs.sizeOf(localPath), null) : null;
      const expectedBytes = [row.totalBytes, row.fileSize].find((bytes) => bytes !== null && bytes > 0) ?? null;
      const sizeMismatch = bytesOnDisk !== null && expectedBytes !== null && bytesOnDisk !== expectedBytes;
      return { bytesOnDisk, expectedBytes, extension, status, variantId, sizeMismatch };
    },
    headerHex(fileId) {
      const path = rowOf(fileId)?.localPath;
      const bytes = path ? attempt(() => fs.readFirstBytes(path, HEADER_BYTES), null) : null;
      return bytes && Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
    },
  };
}
