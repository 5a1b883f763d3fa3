import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { Zip, type ZipInputFile } from 'fflate';

/** A zip file in pieces, ready to be sent one after the other. */
export interface Archive {
  readonly pieces: readonly Uint8Array[];
  readonly bytes: number;
}

/** One file of an archive, compressed. */
export type ArchiveEntry = Pick<ZipInputFile, 'filename' | 'size' | 'crc'> & {
  readonly deflated: Uint8Array<ArrayBuffer>;
};

const compress = promisify(gzip);
const GZIP_HEADER_BYTES = 10;
const GZIP_TRAILER_BYTES = 8;
const DEFLATED = 8;

/** The work is done beside the event loop: gzip brings the same bytes as a zip entry, and its checksum with them. */
export async function compressEntry(filename: string, content: Uint8Array): Promise<ArchiveEntry> {
  const zipped = await compress(content, { level: 6 });
  const trailer = zipped.length - GZIP_TRAILER_BYTES;
  return {
    filename,
    size: content.length,
    crc: zipped.readUInt32LE(trailer),
    deflated: zipped.subarray(GZIP_HEADER_BYTES, trailer),
  };
}

export function archiveOf(entries: readonly ArchiveEntry[]): Archive {
  const pieces: Uint8Array[] = [];
  const zip = new Zip((failure, piece) => {
    if (failure) throw failure;
    pieces.push(piece);
  });
  for (const { deflated, ...entry } of entries) {
    const file: ZipInputFile = { ...entry, compression: DEFLATED };
    zip.add(file);
    file.ondata?.(null, deflated, true);
  }
  zip.end();
  return { pieces, bytes: pieces.reduce((bytes, piece) => bytes + piece.length, 0) };
}
