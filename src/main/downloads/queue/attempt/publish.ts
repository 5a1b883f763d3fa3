import { codeOf, type Log } from '../../../../shared/log';
import type { HeldDisk } from '../../held/held-disk';
import { asidePathFor } from '../../policy/disk-names';
import { DownloadError } from '../../policy/download-error';
import type { DownloadDisk } from '../../ports';

/** Fails for a file that the disk, or another program, has cut short: it would play so for ever. */
export function verifyOnDiskSize(disk: Pick<DownloadDisk, 'size'>, path: string, expectedBytes: number): void {
  const size = sizeOf(disk, path);
  if (expectedBytes <= 0 || size === expectedBytes) return;
  throw new DownloadError(`Download verification failed — ${size} bytes on disk, expected ${expectedBytes}`);
}

function sizeOf(disk: Pick<DownloadDisk, 'size'>, path: string): number {
  try {
    return disk.size(path);
  } catch (failure) {
    throw new DownloadError(`Download verification failed — file missing from disk (${codeOf(failure)})`);
  }
}

export interface PublishPorts {
  readonly disk: DownloadDisk;
  readonly held: HeldDisk;
  readonly log: Log;
}

/** Puts a whole file under its name. What stood there before is gone only once the new one stands there. */
export function publishByRename({ disk, held, log }: PublishPorts, fileId: string, from: string, to: string): void {
  const aside = asidePathFor(to);
  try {
    disk.rename(from, to);
  } catch (failure) {
    // Some systems don't rename over a file that is there, or open.
    if (!['EPERM', 'EEXIST', 'EACCES'].includes(codeOf(failure))) throw failure;
    publishByMovingAside();
  }
  held.deleteIfExists(aside);

  function publishByMovingAside(): void {
    const isAside = moveAside();
    try {
      disk.rename(from, to);
    } catch (failure) {
      if (isAside) moveBack();
      throw failure;
    }
  }

  function moveAside(): boolean {
    if (!disk.exists(to)) return false;
    held.deleteIfExists(aside);
    try {
      disk.rename(to, aside);
      return true;
    } catch {
      log.warn('downloads.publish.aside-failed', { fileId });
      return false;
    }
  }

  function moveBack(): void {
    try {
      disk.rename(aside, to);
    } catch {
      log.error('downloads.publish.aside-restore-failed', { fileId });
    }
  }
}
