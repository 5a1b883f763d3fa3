import { fileHasSomethingToSay, resolveFileBanner } from '../../../../../shared/files/file-notices';
import type { FileDownloadStatus } from '../../../../../shared/ipc/downloads';
import type { DownloadPhase, PrimaryActionKind } from '../../../kit/item/primary-action';
import { isOwedStatus, type QueueStatus } from '../../../window/downloads/queue/queue-state';

type Status = FileDownloadStatus | undefined;

export const isHere = (status: Status): boolean => status?.status === 'completed';

const bannerOf = (status: Status) =>
  resolveFileBanner({
    isDownloaded: isHere(status),
    needsRefresh: status?.needsRefresh === true,
    contentRemoved: status?.contentRemoved === true,
  });

/** The seller has put another file in its place. */
export const isReplaced = (status: Status): boolean => bannerOf(status) === 'seller';

/** Whether a song's file gets a card: one on its way is told of by the panel's main action. */
export function speaksForItself(status: Status, queued: QueueStatus | undefined): boolean {
  if (queued && isOwedStatus(queued)) return false;
  return fileHasSomethingToSay({
    banner: bannerOf(status),
    status: queued ?? status?.status,
    contentRemoved: false,
  });
}

export interface ActionFacts {
  readonly fileCount: number;
  readonly hereCount: number;
  readonly hasReplacement: boolean;
  /** A press of Download is being answered. */
  readonly isPressed: boolean;
  /** How the download queue gets on with the files; null while it owes none. */
  readonly phase: DownloadPhase | null;
  /** The queue has brought every file, which the count of those here may not know yet. */
  readonly hasAllLanded: boolean;
}

/** The one thing that the panel's main action says. */
export function primaryActionOf(facts: ActionFacts): PrimaryActionKind {
  const { fileCount, hereCount, hasReplacement, isPressed, phase, hasAllLanded } = facts;
  if (fileCount === 0) return 'none';
  if (phase !== null || (isPressed && !hasAllLanded)) return 'downloading';
  if (hereCount === fileCount && hasReplacement && !isPressed) return 'update';
  if (hereCount === fileCount || hasAllLanded) return 'downloaded';
  return fileCount > 1 ? 'download-all' : 'download';
}
