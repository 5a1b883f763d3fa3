/** Positions of the first and the last byte. */
export interface ByteRange {
  readonly start: number;
  readonly end: number;
}

/** The first range that a request names and the file has; null asks for the whole file. */
export function requestedRange(rangeHeader: string | undefined, totalSize: number): ByteRange | null {
  const [, from, to] = /bytes=(\d+)-(\d*)/.exec(rangeHeader ?? '') ?? [];
  if (from === undefined) return null;
  const start = Number(from);
  const last = totalSize - 1;
  const end = to ? Math.min(Number(to), last) : last;
  return start > end ? null : { start, end };
}
