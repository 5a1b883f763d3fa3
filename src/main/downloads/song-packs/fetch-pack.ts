/*
 * Fetches a song's pack as a temporary zip and unpacks it into the folder that the row names. The
 * shared transfer does the network part; after it the attempt is marked as unpacking, the queue is
 * run again, and the zip is checked and landed. Success is reported to the outcomes, while errors
 * go up to whoever runs the attempt.
 */
import { SONG_PACKAGE_COPY } from '../../../shared/customer-copy/songs';
import type { FileRow } from '../../db/schema';
import type { Emit } from '../events';
import { tempPathFor } from '../policy/disk-names';
import { DownloadError } from '../policy/download-error';
import type { DownloadPorts } from '../ports';
import type { FetchParts, FetchRow } from '../queue/attempt/fetch-file';
import { verifyOnDiskSize } from '../queue/attempt/publish';
import type { QueuePass } from '../queue/queue-pass';
import { tellProgress } from '../queue/tell';
import { isFullPack } from './song-packs';

export interface PackFetchParts extends FetchParts {
  readonly emit: Emit;
  readonly pass: QueuePass;
}

/** The network fills the progress nearly up to where the pack is unpacked. */
const NETWORK_SHARE = 0.9;
const UNPACKING_PERCENT = 95;

/** Fetches a song's pack, and unpacks it to the folder that is the row's path. */
export function createPackFetch(
  { disk, songPackages, log }: Pick<DownloadPorts, 'disk' | 'songPackages' | 'log'>,
  { emit, held, kept, pass, transfer, outcomes }: PackFetchParts,
): FetchRow {
  // Answers the bytes that were landed. A failure that `refusalOf` recognises lies in the pack
  // itself, so it becomes a final error that isn't retried; any other failure is passed on
  // unchanged.
  async function land(row: FileRow, zip: string, folder: string): Promise<number> {
    const { landFull, landStandard, refusalOf } = songPackages;
    try {
      return (await (isFullPack(row) ? landFull : landStandard)(zip, folder)).bytes;
    } catch (failure) {
      const refusal = refusalOf(failure);
      if (!refusal) throw failure;
      const { kind, detail } = refusal;
      log.event('downloads.song-pack.refused', { fileId: row.fileId, kind, detail });
      throw new DownloadError(SONG_PACKAGE_COPY.refused, null, { final: true });
    }
  }

  return async (attempt, row, url) => {
    const { fileId } = row;
    const folder = row.localPath ?? '';
    const zip = tempPathFor(folder);
    // Must be read before landing, which is what fills the folder.
    const wasHere = disk.exists(folder);
    const served = await transfer(attempt, row, { url, to: zip, share: NETWORK_SHARE });
    // The attempt changes state before the queue is run again, so that the pass already finds it
    // unpacking.
    attempt.unpack();
    pass.processQueue();
    try {
      const { totalBytes } = served;
      // The size on disk is checked against what was served before anything is unpacked.
      verifyOnDiskSize(disk, zip, totalBytes);
      tellProgress(emit, row, { downloadedBytes: totalBytes, totalBytes, percent: UNPACKING_PERCENT }, 'unpacking');
      const bytes = await land(row, zip, folder);
      // `retire` stands first because `||` would skip it whenever the folder had been here before.
      const replacedHeldCopy = kept.retire(fileId, folder) || wasHere;
      // Deleted meanwhile: whoever runs the attempt clears its folder away.
      if (!attempt.signal.aborted) outcomes.complete(fileId, bytes, served, replacedHeldCopy);
    } finally {
      // Runs after success, refusal and abort alike, so the zip doesn't outlive the unpacking.
      held.deleteIfExists(zip);
    }
  };
}
