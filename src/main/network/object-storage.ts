import { FOREIGN_ANSWER, strangerFailure } from '../../shared/network/failure-codes';
import { textOrNull } from '../../shared/values/json';
import type { HttpAnswer, HttpRequest, UploadSource } from '../utils/http';
import type { FileTransfers } from './file-transfers';

/**
 * Uploads to signed addresses of the storage, and downloads from them. A refusal has no lost connection's `code`: asked
 * again, the same address gives the same answer.
 */
export interface ObjectStorage {
  putFile(url: string, path: string, onBytes?: (sent: number) => void): Promise<void>;
  /** Sends the bytes from `start` to `end`, both included; answers the part's tag as it came. */
  putPart(url: string, path: string, start: number, end: number, onBytes?: (sent: number) => void): Promise<string>;
  downloadToFile(url: string, path: string): Promise<void>;
}

export interface ObjectStoragePorts {
  readonly request: HttpRequest;
  /** A file, or a part of it, to be read while it is sent; rejects when the file ends before the part does. */
  uploadSource(path: string, range?: { readonly start: number; readonly end: number }): Promise<UploadSource>;
  readonly downloadFile: FileTransfers['downloadFile'];
}

const IDLE_TIMEOUT_MS = 60_000;

export function createObjectStorage({ request, uploadSource, downloadFile }: ObjectStoragePorts): ObjectStorage {
  async function put(url: string, body: UploadSource, onBytes?: (sent: number) => void): Promise<HttpAnswer> {
    const onUploadProgress = onBytes && { onUploadProgress: (sent: number) => onBytes(sent) };
    const answer = await request(url, { method: 'PUT', body, timeoutMs: IDLE_TIMEOUT_MS, ...onUploadProgress });
    const { statusCode, headers, body: words } = answer;
    if (statusCode < 200 || statusCode >= 300) throw new Error(`R2 upload failed: HTTP ${statusCode}`);
    // Some storages call their empty answer a page; whoever has written one has taken nothing.
    if (words !== '' && /^text\/html\b/i.test(headers['content-type'] ?? '')) throw strangerFailure(FOREIGN_ANSWER);
    return answer;
  }

  return {
    async putFile(url, path, onBytes) {
      await put(url, await uploadSource(path), onBytes);
    },
    async putPart(url, path, start, end, onBytes) {
      const { headers } = await put(url, await uploadSource(path, { start, end }), onBytes);
      const tag = textOrNull(headers.etag);
      if (tag === null) throw new Error('R2 part upload succeeded but returned no ETag');
      return tag;
    },
    async downloadToFile(url, path) {
      await downloadFile(url, path);
    },
  };
}
