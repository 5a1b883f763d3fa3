import { num } from '../values/json';

const MB = 1_000_000;
const GB = 1000 * MB;

/** The size of the items together; one of unknown size adds nothing. */
export function totalBytes(items: readonly { readonly file_size?: unknown }[] | null | undefined): number {
  return (items ?? []).reduce((total, { file_size }) => total + (num(file_size) ?? 0), 0);
}

/** A size as the operator reads it: whole MB, at least one for anything at all, and GB to one decimal. */
export function formatBytes(size: unknown): string {
  const bytes = num(size) ?? 0;
  // Rounding a count of tenths keeps an exact half exact: 1.15 GB would round down as a fraction.
  if (bytes >= GB) return `${Math.round(bytes / (GB / 10)) / 10} GB`;
  if (bytes > 0 && bytes < MB) return '1 MB';
  return `${Math.round(bytes / MB)} MB`;
}
