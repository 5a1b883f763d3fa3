import type { FileRow } from '../../db/schema';
import type { HeldDisk } from '../held/held-disk';
import type { KeptCopies } from '../held/kept-copies';
import type { Places } from '../held/places';
import type { DownloadPorts } from '../ports';
import type { QueuePass } from '../queue/queue-pass';

/** Puts a row that is known already into the queue as if it were new. Its previous copy stays until the new one lands. */
export type QueueAgain = (row: FileRow, to: AgainTo) => void;

export interface AgainTo {
  readonly localPath: string;
  /** The copy is good, so a failure puts it back. */
  readonly restoreOnFailure?: boolean;
  /** A stock file's own address, where it is a new one. */
  readonly serveEndpoint?: string | undefined;
}

export interface QueueAgainParts {
  readonly held: HeldDisk;
  readonly kept: KeptCopies;
  readonly places: Places;
  readonly pass: QueuePass;
}

export function createQueueAgain(
  { files }: Pick<DownloadPorts, 'files'>,
  { held, kept, places, pass }: QueueAgainParts,
): QueueAgain {
  return ({ fileId, localPath: previousPath }, { localPath, restoreOnFailure = false, serveEndpoint }) => {
    kept.remember(fileId, previousPath, restoreOnFailure);
    held.deleteScratchSiblings(previousPath);
    pass.forgetFailure(fileId);
    files.updateStatus(fileId, 'pending', {
      localPath: places.freePath(fileId, localPath),
      serveId: null,
      progress: 0,
      downloadedBytes: 0,
      errorMessage: null,
      retryCount: 0,
      ...(serveEndpoint === undefined ? {} : { serveEndpoint }),
    });
  };
}
