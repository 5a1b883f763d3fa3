import type { RedownloadStatus, StorageStats } from '../../../../../shared/ipc/settings';
import { formatFileSize } from '../../../../../shared/words/file-size';

/** What takes room on this computer, the operator's own media apart. */
export interface StorageKind {
  readonly label: string;
  /** The same on every screen and under every brand, as a chart's colours are. */
  readonly colour: string;
  readonly bytes: number;
  readonly size: string;
}

/** Only what there is. */
export function storageKinds({ library, subscription, stock, cache, database }: StorageStats): readonly StorageKind[] {
  return [
    { label: 'Library Content', colour: '#3b82f6', bytes: library + subscription },
    { label: 'Stock Media', colour: '#10b981', bytes: stock },
    { label: 'Cache', colour: '#8b5cf6', bytes: cache },
    { label: 'Database', colour: '#6b7280', bytes: database },
  ]
    .filter(({ bytes }) => bytes > 0)
    .map((kind) => ({ ...kind, size: formatFileSize(kind.bytes) }));
}

/** How far downloading everything again is, or how it ended; null before it ever began. */
export function sweepLine(sweep: RedownloadStatus | null): string | null {
  if (!sweep) return null;
  const { running, started, total, refreshed, stopReason } = sweep;
  if (running) return `Downloading again — ${started} of ${total}.`;
  const ending = stopReason && ENDINGS[stopReason];
  return `${refreshed} of ${total} files downloaded again.${ending ? ` ${ending}` : ''}`;
}

const ENDINGS: Readonly<Record<NonNullable<RedownloadStatus['stopReason']>, string>> = {
  'did-not-finish': 'A download did not finish — check your internet connection and try again.',
  cancelled: 'A download was cancelled — the copy you already had still plays.',
  'could-not-fetch': 'One file could not be downloaded — the copy you already had still plays.',
  stopped: 'Stopped. The files not yet reached are left exactly as they are.',
};
