import type { FileStatus } from '../../../../shared/files/file-status';
import { int01 } from '../../../../shared/values/json';
import type { RepositoryPorts } from '../../repository-ports';
import { type FileRow, files } from '../../schema';
import { insertInto } from '../../table';
import { DOWNLOADABLE_SQL, type DownloadedAccess } from '../my-media/live-user-media';
import { createVariantLinks } from '../variant-links';

type Given =
  | 'variantId'
  | 'storeTitle'
  | 'productTitle'
  | 'variantTitle'
  | 'filename'
  | 'extension'
  | 'mediaType'
  | 'fileSize'
  | 'durationSeconds'
  | 'durationFormatted'
  | 'resolution'
  | 'localPath'
  | 'previewImagePath'
  | 'previewEndpoint'
  | 'serveEndpoint'
  | 'serveId'
  | 'stockKey'
  | 'stockUpdatedAt';

export interface NewFile extends Partial<Pick<FileRow, Given>> {
  readonly fileId: string;
  readonly productId: string;
  readonly accessType: DownloadedAccess;
  /** A subscription holds it. */
  readonly lapses?: boolean;
  /** Left out, it waits to be downloaded. */
  readonly status?: FileStatus;
  /** Higher goes first. */
  readonly priority?: number;
}

export interface FileAdds {
  /**
   * Adds a file, or takes up a known one again: that keeps the product which first brought it and every title it isn't
   * given anew, and loses its status and its path. A file of the operator's own stays as it is.
   */
  add(file: NewFile): void;
}

const REPLACED = ['status', 'local_path', 'serve_endpoint', 'serve_id', 'access_type', 'lapses', 'updated_at'];
const REPLACED_IF_GIVEN = [
  'preview_image_path',
  'preview_endpoint',
  'store_title',
  'product_title',
  'variant_title',
  'media_type',
  'duration_seconds',
  'duration_formatted',
  'resolution',
  'stock_key',
  'stock_updated_at',
];
const ON_KNOWN = `ON CONFLICT (file_id) DO UPDATE SET ${[
  ...REPLACED.map((column) => `${column} = excluded.${column}`),
  ...REPLACED_IF_GIVEN.map((column) => `${column} = ifnull(excluded.${column}, ${column})`),
].join(', ')} WHERE ${DOWNLOADABLE_SQL}`;

export function createFileAdds({ db, clock }: RepositoryPorts): FileAdds {
  const { linkVariant } = createVariantLinks(db);

  return {
    add(file) {
      const now = clock();
      const variantId = file.variantId ?? '';
      const row = {
        status: 'pending',
        priority: 0,
        ...file,
        variantId,
        lapses: int01(file.lapses),
        createdAt: now,
        updatedAt: now,
      } as const;
      db.transaction(() => {
        const written = db.statement<[object]>(`${insertInto(files, row)} ${ON_KNOWN}`).run(row);
        if (written > 0) linkVariant(file.productId, variantId, file.fileId);
      });
    },
  };
}
