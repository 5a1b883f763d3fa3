/*
 * Gathers four named sweeps and hands them to one scheduler, which the caller starts and stops.
 * Three clear the disk of unfinished files, old pictures and orphaned preview clips; the fourth
 * looks for replaced files among the completed rows and passes what it learns to the same routine
 * that an item view uses.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { applyContentAnswer } from '../../../access/item-details/apply-content';
import type { ItemCache } from '../../../access/item-details/item-cache';
import type { DownloadManager } from '../../../downloads/manager';
import { previewsFolderIn } from '../../../downloads/policy/disk-names';
import type { DownloadPorts } from '../../../downloads/ports';
import { createMaintenance, type Maintenance } from '../../../downloads/upkeep/maintenance';
import { removeUnfinishedFiles } from '../../../host/disk/unfinished-files';
import { createReplacementCheck } from '../../../store/upkeep/replacement-check';
import type { Launch } from '../application/launch';
import type { LibraryGround } from './library-ground';
import { picturesFolder } from './pictures';

/**
 * What is looked after while the application runs: old pictures and clips go, and what was cut off on its way, and the store is
 * asked for replaced files.
 */
export function composeMaintenance(
  { shell, settings, controller, log }: Launch,
  { online, repositories, pictures }: LibraryGround,
  { manager, items }: { readonly manager: DownloadManager; readonly items: ItemCache },
  ports: Pick<
    DownloadPorts,
    'content' | 'library' | 'downloadsRoot' | 'ownMedia' | 'after' | 'nowMs' | 'isServiceActive'
  >,
): Maintenance {
  const { content, library, nowMs, isServiceActive } = ports;
  const replacements = createReplacementCheck({
    content,
    completedRows: repositories.files.getCompleted,
    applyAnswer: (answer, itemId) =>
      applyContentAnswer({ aliases: manager.aliases, library, log }, answer, itemId, 'daily-check'),
    keepAnswer: (answer, itemId) => library.cacheContent(answer, itemId, null),
    listsSongPackage: items.listsSongPackage,
    offerMoved: () => controller.push('song-upgrades:changed'),
    // The time lives in the settings under the same key that recordChecked writes, so it outlasts
    // a restart. The two keys must stay alike.
    lastCheckedAt: () => settings.get('downloads.replacementCheckedAt'),
    recordChecked: (atMs) => settings.set('downloads.replacementCheckedAt', atMs),
    nowMs,
    wait: (ms) => wait(ms),
    isServiceActive,
    isAuthenticated: online.authManager.isAuthenticated,
    log,
  });
  // Only these folders are searched for unfinished files. The downloads root itself is not among
  // them, just its previews folder, and neither is the folder of the operator's copies.
  const fetchedInto = [
    picturesFolder(shell.app.getPath('userData')),
    previewsFolderIn(ports.downloadsRoot),
    ports.ownMedia.pulled,
  ];
  // The picture cache is pruned by seconds while the clock gives milliseconds, hence the division.
  // At 1,700,000,000,000 ms the limit is 1,700,000,000 - 2,592,000 = 1,697,408,000.
  return createMaintenance({
    sweeps: {
      'unfinished-files': () => removeUnfinishedFiles(fetchedInto, nowMs()),
      'image-cache': () => pictures.prune(Math.floor(nowMs() / 1000) - PICTURES_KEPT_FOR_SEC),
      'preview-clips': () => manager.cleanupOrphanedPreviews(),
      'replacement-check': replacements.runIfDue,
    },
    isServiceActive,
    after: ports.after,
    log,
  });
}

/**
 * Thirty days, 2,592,000 seconds. It may stand below the function because it is read only when the
 * sweep runs, after the module has loaded.
 */
const PICTURES_KEPT_FOR_SEC = 30 * 86_400;
