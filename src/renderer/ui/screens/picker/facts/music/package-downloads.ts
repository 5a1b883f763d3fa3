import { fileIdFor } from '../../../../../../shared/files/stock-files';
import { formatBytes, totalBytes } from '../../../../../../shared/service-music/package-size';
import { filterItems, type ServiceMusicFeedItem } from '../../../../../../shared/service-music/package-tracks';
import { packageLabel, type ServiceMusicSelection } from '../../../../../../shared/service-music/selection';
import { num } from '../../../../../../shared/values/json';
import { type DownloadQueueState, isOwedStatus, type QueueEntry } from '../../../../window/downloads/queue/queue-state';
import {
  inFlightThroughRefresh,
  isHeldThroughRefresh,
  refreshRunPercent,
} from '../../../../window/downloads/queue/refresh-run';

/** One piece of the music before and after services, as the brand's site tells it. */
export type Track = ServiceMusicFeedItem & { readonly download_url?: unknown };

/** How much of a package is on this computer. */
export interface PackageDownloads {
  readonly trackCount: number;
  /** That play from here, also while they are replaced. */
  readonly heldCount: number;
  /** Whole per cent while any of it is on its way, and never 100 then. */
  readonly percent: number | null;
  readonly remainingBytes: number;
}

export type Queue = Pick<DownloadQueueState, 'entries' | 'refreshRun'>;

export function packageDownloads(
  tracks: readonly Track[],
  selection: ServiceMusicSelection,
  { entries, refreshRun }: Queue,
  /** Files that are being asked for, and that the queue doesn't tell of yet. */
  asked: ReadonlySet<string>,
): PackageDownloads {
  const members = filterItems(tracks, selection);
  const inFlight = new Map<string, number>();
  let heldBytes = 0;
  let heldCount = 0;
  for (const { id, file_size } of members) {
    const fileId = fileIdFor(id);
    const bytes = num(file_size) ?? 0;
    const entry = entries.get(fileId);
    const percent = percentOnItsWay(entry, asked.has(fileId));
    if (percent !== null) inFlight.set(fileId, percent);
    const isHeld = entry?.status === 'completed' || (percent !== null && isHeldThroughRefresh(refreshRun, fileId));
    if (isHeld) heldCount += 1;
    heldBytes += isHeld ? bytes : (bytes * (percent ?? 0)) / 100;
  }

  const files = new Set(members.map(({ id }) => fileIdFor(id)));
  const owns = (fileId: string) => files.has(fileId);
  const owed = inFlightThroughRefresh(refreshRun, inFlight, owns);
  const total = totalBytes(members);
  const share = total > 0 ? Math.min(99, Math.round((heldBytes / total) * 100)) : 0;
  return {
    trackCount: members.length,
    heldCount,
    percent: owed.size === 0 ? null : (refreshRunPercent(refreshRun, owed, owns) ?? share),
    remainingBytes: Math.max(0, total - heldBytes),
  };
}

/** Null for a file that isn't on its way. */
function percentOnItsWay(entry: QueueEntry | undefined, isAsked: boolean): number | null {
  if (!entry) return isAsked ? 0 : null;
  return isOwedStatus(entry.status) ? entry.percent : null;
}

/** Why a package doesn't play whole here, and whether downloading it mends that; null while it does, or is on its way. */
export function packageIssue(
  selection: ServiceMusicSelection,
  { trackCount, heldCount, percent, remainingBytes }: PackageDownloads,
): { readonly text: string; readonly queueable: boolean } | null {
  if (trackCount === 0) {
    return { text: 'Music list unavailable — connect to the internet to fetch it', queueable: false };
  }
  if (percent !== null) return null;
  if (heldCount === 0) {
    return { text: `${packageLabel(selection)} music not downloaded to this device`, queueable: true };
  }
  // By its tracks: one of unknown size is missing all the same.
  if (heldCount === trackCount) return null;
  return { text: `About ${formatBytes(remainingBytes)} remaining to download`, queueable: true };
}
