import type { Db } from '../db';
import { type ProductVariantFileRow, productVariantFiles } from '../schema';
import { rowColumns } from '../table';

/** The products and variants that a file serves beside the one that brought it. */
export interface VariantLinks {
  linkVariant(productId: string, variantId: string | null, fileId: string): void;
  getVariantsForFile(fileId: string): ProductVariantFileRow[];
  /** The file has taken a new id. */
  relinkVariantsForAlias(oldFileId: string, newFileId: string): void;
}

export function createVariantLinks(db: Db): VariantLinks {
  return {
    linkVariant: (productId, variantId, fileId) =>
      void db
        .statement<[string, string, string]>(
          'INSERT INTO product_variant_files (product_id, variant_id, file_id) VALUES (?, ?, ?) ON CONFLICT DO NOTHING',
        )
        .run(productId, variantId ?? '', fileId),
    getVariantsForFile: (fileId) =>
      db
        .statement<[string], ProductVariantFileRow>(
          `SELECT ${rowColumns(productVariantFiles)} FROM product_variant_files WHERE file_id = ?`,
        )
        .all(fileId),
    // A link that the new id has already takes the place of the old id's.
    relinkVariantsForAlias: (oldFileId, newFileId) =>
      void db
        .statement<[string, string]>('UPDATE OR REPLACE product_variant_files SET file_id = ? WHERE file_id = ?')
        .run(newFileId, oldFileId),
  };
}
