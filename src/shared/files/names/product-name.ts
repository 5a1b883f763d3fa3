export interface FileProduct {
  readonly productId: string | null;
  readonly productTitle: string | null;
  readonly variantTitle: string | null;
}

/** A file's product with its variant; null for a file that has none. */
export function productName({ productTitle, variantTitle }: Omit<FileProduct, 'productId'>): string | null {
  return productTitle && variantTitle ? `${productTitle} — ${variantTitle}` : productTitle || null;
}

/** The product as the reports of plays name it: a file queued before its product was known carries the id as title. */
export function playLogProductName(file: FileProduct): string | null {
  return file.productTitle === file.productId ? null : productName(file);
}
