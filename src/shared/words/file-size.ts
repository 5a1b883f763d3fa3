const UNITS = ['Bytes', 'KB', 'MB', 'GB', 'TB'] as const;

/** "12.4 MB": in thousands, as disks are sold; "-" where the size isn't known. */
export function formatFileSize(bytes: number | null | undefined, places = 1): string {
  if (bytes === 0) return '0 Bytes';
  if (typeof bytes !== 'number' || !(bytes > 0)) return '-';
  // By its digits: the quotient of two logarithms falls short of a whole power.
  const unit = Math.min(UNITS.length - 1, Math.floor((Math.floor(bytes).toString().length - 1) / 3));
  const scale = 10 ** (unit < 2 ? 0 : places);
  return `${Math.round((bytes / 1000 ** unit) * scale) / scale} ${UNITS[unit]}`;
}

/** "2.5 MB", in the binary units of a transfer: what is still small doesn't change its unit on the way. */
export const megabytes = (bytes: number): string => `${(bytes / 2 ** 20).toFixed(1)} MB`;
