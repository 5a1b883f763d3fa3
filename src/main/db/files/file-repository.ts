/*
 * Puts the file repository together from parts that each answer one kind of question or make one
 * kind of change. The parts hold no reference to one another here; what they share is the
 * connection, so they meet in the stored rows and in the transactions open on it.
 */
import { type RepositoryDeps, resolveDeps } from '../repository-ports';
import { createFileAdds, type FileAdds } from './queue/add-files';
import { createDownloadSteps, type DownloadSteps } from './queue/download-steps';
import { createQueueReads, type QueueReads } from './queue/queue-reads';
import { createFileCounts, type FileCounts } from './reads/file-counts';
import { createFileDecorations, type FileDecorations } from './reads/file-decorations';
import { createFileReads, type FileReads } from './reads/file-reads';
import { createFilesToCheck, type FilesToCheck } from './reads/files-to-check';
import { createNamedFiles, type NamedFiles } from './reads/named-files';
import { createStockReads, type StockReads } from './reads/stock-reads';
import { createVariantLinks, type VariantLinks } from './variant-links';
import { createFileEdits, type FileEdits } from './writes/edit-files';
import { createFileRemovals, type FileRemovals } from './writes/remove-files';
import { createFileReplacements, type FileReplacements } from './writes/replace-files';

/** Every file that this computer holds, held or is fetching; the download queue is its pending rows. */
export type FileRepository = FileReads &
  StockReads &
  FileCounts &
  FileDecorations &
  NamedFiles &
  FilesToCheck &
  QueueReads &
  FileAdds &
  DownloadSteps &
  FileEdits &
  FileRemovals &
  FileReplacements &
  VariantLinks;

/**
 * A new method belongs in one of the parts, and a new part has to be added both to the type above
 * and to the object below.
 */
export function createFileRepository(deps: RepositoryDeps): FileRepository {
  const ports = resolveDeps(deps);
  // Parts that need just the connection get it alone, the others get all the ports. Both come from
  // the same resolved set, so they write through one connection.
  const { db } = ports;
  // Spreading copies the methods into a new object, so they can't count on `this` being their own
  // part. Of two methods with the same name, the later part's would win.
  return {
    ...createFileReads(db),
    ...createStockReads(db),
    ...createFileCounts(db),
    ...createFileDecorations(db),
    ...createNamedFiles(db),
    ...createFilesToCheck(db),
    ...createQueueReads(db),
    ...createFileAdds(ports),
    ...createDownloadSteps(ports),
    ...createFileEdits(ports),
    ...createFileRemovals(ports),
    ...createFileReplacements(ports),
    ...createVariantLinks(db),
  };
}
