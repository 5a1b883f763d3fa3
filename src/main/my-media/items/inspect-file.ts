import { MY_MEDIA_REFUSAL } from '../../../shared/customer-copy/files';
import type { MediaKind } from '../../../shared/files/media-kinds';
import { basenameOf, extensionOf } from '../../../shared/files/names/path-names';
import type { ByteSource } from '../../../shared/stem-audio/byte-source';
import { HEAD_BYTES, matchesMagicBytes, mediaTypeFor } from '../formats';

/** The operator's own files, read where they are. */
export interface MediaDisk {
  stat(path: string): Promise<{ readonly isFile: boolean; readonly size: number }>;
  /** Exactly `length` bytes, with zeros past the file's end. */
  readHead(path: string, length: number): Promise<Uint8Array>;
  /** Opens the file for as long as it is used. */
  withBytes<Answer>(path: string, use: (source: ByteSource) => Promise<Answer>): Promise<Answer>;
  /** SHA-256, in lower-case hexadecimal. */
  hash(path: string): Promise<string>;
}

/** A file that can be taken, as its row tells of it. */
export interface AcceptedFile {
  readonly filename: string;
  readonly extension: string;
  readonly mediaType: MediaKind;
  readonly fileSize: number;
}

/** Answers why a file isn't taken, in words for the operator; rejects when it can't be read. */
export async function inspectFile(disk: MediaDisk, path: string): Promise<AcceptedFile | string> {
  const { isFile, size } = await disk.stat(path);
  if (!isFile) return MY_MEDIA_REFUSAL.notAFile;
  const extension = extensionOf(path);
  const mediaType = mediaTypeFor(extension);
  if (!mediaType) return [MY_MEDIA_REFUSAL.format, ...(extension ? [`.${extension}`] : [])].join(': ');
  if (size === 0) return MY_MEDIA_REFUSAL.empty;
  const head = await disk.readHead(path, HEAD_BYTES);
  if (!matchesMagicBytes(extension, head)) return MY_MEDIA_REFUSAL.contents;
  return { filename: basenameOf(path), extension, mediaType, fileSize: size };
}
