/** The name to print: the title that the operator gave a file of their own, else its filename; null with neither. */
export function shownMediaName(title: string | null, filename: string | null): string | null {
  return title || filename || null;
}

/**
 * A slide's own name, or null where its file's title shows instead: a slide pulled while its file was away is named by
 * the filename, which gives way once the file has a title.
 */
export function slideOwnName(
  slideTitle: string | null,
  file: { readonly isOwnMedia: boolean; readonly title: string | null; readonly filename: string | null },
): string | null {
  return file.isOwnMedia && file.title && slideTitle === file.filename ? null : slideTitle;
}
