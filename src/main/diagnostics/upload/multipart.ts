import type { UploadSource } from '../../utils/http';
import type { Archive } from '../bundle/archive';

export interface Multipart {
  readonly contentType: string;
  readonly body: UploadSource;
}

/** The service's reader of these bodies knows them by it: it never changes. */
const BOUNDARY_PREFIX = '----VeziReraruDiag';

/** A file with the facts of it, as a form would send them; `unique` is a text that neither holds. */
export function multipartOf(archive: Archive, filename: string, metadata: object, unique: string): Multipart {
  const boundary = BOUNDARY_PREFIX + unique;
  const lines = (...texts: readonly string[]) => Buffer.from(texts.join('\r\n'));
  const head = lines(
    `--${boundary}`,
    `Content-Disposition: form-data; name="file"; filename="${filename}"`,
    'Content-Type: application/zip',
    '',
    '',
  );
  const tail = lines(
    '',
    `--${boundary}`,
    'Content-Disposition: form-data; name="metadata"',
    'Content-Type: application/json',
    '',
    JSON.stringify(metadata),
    `--${boundary}--`,
    '',
  );
  return {
    contentType: `multipart/form-data; boundary=${boundary}`,
    body: {
      size: head.length + archive.bytes + tail.length,
      async *open() {
        yield head;
        yield* archive.pieces;
        yield tail;
      },
    },
  };
}
