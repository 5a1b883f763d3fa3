export const clampPercent = (percent: number): number => Math.min(100, Math.max(0, percent));

/** How far several files have got together, 0 to 100: by their bytes where every size is known, else file by file. */
export function filesPercent(parts: readonly { readonly percent: number; readonly fileSize: number | null }[]): number {
  const isSized = parts.every(({ fileSize }) => (fileSize ?? 0) > 0);
  let total = 0;
  let done = 0;
  for (const { percent, fileSize } of parts) {
    const weight = isSized ? (fileSize ?? 0) : 1;
    total += weight;
    done += weight * percent;
  }
  return total === 0 ? 0 : clampPercent(done / total);
}
