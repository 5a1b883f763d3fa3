import type { MediaRow } from './media-route';

/**
 * Reads what the route may serve. While a newer version of a held file is being fetched its row isn't complete;
 * the copy kept meanwhile goes on playing in its place.
 */
export const createMediaRowReader =
  ({
    fileRow,
    keptCopy,
  }: {
    fileRow(fileId: string): MediaRow | null;
    /** The path of the previous version, while one is kept. */
    keptCopy(fileId: string): string | null;
  }) =>
  (fileId: string): MediaRow | null => {
    const row = fileRow(fileId);
    const kept = row && row.status !== 'completed' ? keptCopy(fileId) : null;
    return row && kept !== null ? { ...row, localPath: kept, status: 'completed' } : row;
  };
