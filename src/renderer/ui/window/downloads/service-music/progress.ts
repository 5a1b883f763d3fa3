import type { StockRefreshRun } from '../../../../../shared/ipc/downloads';
import { isServiceMusicFileId } from '../../../../../shared/service-music/package-tracks';
import { type InFlight, inFlightThroughRefresh, isHeldThroughRefresh, refreshRunPercent } from '../queue/refresh-run';

interface Track {
  readonly fileId: string;
  readonly fileSize: number | null;
}

/** The music before and after a service, as the one thing it is downloaded as. */
export interface ServiceMusicProgress {
  /** Bytes on this computer. */
  readonly bytes: number;
  /** Bytes once all has landed. */
  readonly expected: number;
  /** How many of its files are still on their way. */
  readonly active: number;
  /** Whole, and 100 only when nothing is on its way. */
  readonly percent: number;
}

export function serviceMusicProgress({
  held,
  arriving,
  run,
}: {
  readonly held: readonly Track[];
  readonly arriving: readonly (Track & { readonly percent: number })[];
  readonly run: StockRefreshRun | null;
}): ServiceMusicProgress {
  const inFlight: InFlight = new Map(arriving.map(({ fileId, percent }) => [fileId, percent]));
  const isReplaced = ({ fileId }: Track) => isHeldThroughRefresh(run, fileId);
  const coming = arriving.filter((track) => !isReplaced(track));
  const bytes = bytesOf(held.filter(({ fileId }) => !inFlight.has(fileId))) + bytesOf(arriving.filter(isReplaced));
  const expected = bytes + bytesOf(coming);
  const owed = inFlightThroughRefresh(run, inFlight, isServiceMusicFileId);
  if (owed.size === 0) return { bytes, expected, active: 0, percent: 100 };

  const arrived = coming.reduce((total, { fileSize, percent }) => total + ((fileSize ?? 0) * percent) / 100, 0);
  const share = expected > 0 ? Math.min(99, Math.round(((bytes + arrived) / expected) * 100)) : 0;
  return { bytes, expected, active: owed.size, percent: refreshRunPercent(run, owed, isServiceMusicFileId) ?? share };
}

const bytesOf = (tracks: readonly Track[]): number =>
  tracks.reduce((total, { fileSize }) => total + (fileSize ?? 0), 0);
