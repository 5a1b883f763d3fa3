/*
 * Connects the channels of the Settings screen to the ports that measure, clear and fetch again
 * what this computer stores. Plain questions are handed straight on, while the handlers that
 * change something also log how it went. Nothing is remembered here between calls, so whether a
 * fetch is already running is for `downloads` to answer.
 */
import { contract } from '../../../shared/ipc';
import type { RedownloadStart, RedownloadStatus, StoreDownloadSummary } from '../../../shared/ipc/settings';
import type { Log } from '../../../shared/log';
import { type ChannelRegistry, register } from '../../utils/register';
import { createStorageFigures, type StorageFiguresPorts } from './storage-figures';

export interface SettingsChannelPorts extends StorageFiguresPorts {
  readonly ipc: ChannelRegistry;
  readonly downloads: Downloads;
  /** Removes the pictures that nothing shows any more and that were fetched before a time, in Unix seconds. */
  prunePictures(beforeSec: number): { readonly deleted: number };
  nowMs(): number;
  /** A service plays from the files that would be fetched again. */
  isServiceActive(): boolean;
  appVersion(): string;
  readonly log: Log;
}

/**
 * Some of these methods are handed to the registry detached from their object, so an
 * implementation must not rely on `this`.
 */
interface Downloads {
  cleanupOrphanedPreviews(maxAgeDays: number): { readonly deletedCount: number; readonly freedBytes: number };
  getStoreDownloadSummary(): StoreDownloadSummary;
  redownloadAllContent(): RedownloadStart;
  getRedownloadStatus(): RedownloadStatus | null;
  stopRedownloadAll(): { readonly stopping: boolean };
}

/** What the Settings screen asks of this computer's storage. */
export function registerSettingsNamespaces(ports: SettingsChannelPorts): void {
  const { ipc, downloads, log } = ports;

  register(ipc, contract.settings, {
    getStorageStats: createStorageFigures(ports),
    getAppVersion: ports.appVersion,
    clearDownloadCache() {
      const { deletedCount: deletedPreviews, freedBytes } = downloads.cleanupOrphanedPreviews(0);
      // What was fetched in this very second goes too.
      const { deleted: deletedImages } = ports.prunePictures(Math.floor(ports.nowMs() / 1000) + 1);
      log.event('settings.download-cache.cleared', { deletedPreviews, deletedImages, freedBytes });
      return { success: true, deletedPreviews, deletedImages, freedBytes };
    },
    getStoreDownloadSummary: downloads.getStoreDownloadSummary,
    redownloadAllContent() {
      // Asked first, so that `downloads` never hears of a request made during a service.
      if (ports.isServiceActive()) {
        log.event('settings.redownload-all.refused', { reason: 'playback-active' });
        return { started: false, refusal: 'playback-active' };
      }
      const answer = downloads.redownloadAllContent();
      // The defaults only fill the log line; the caller gets the answer as it came, without the
      // added null or 0.
      const { started, refusal = null, total = 0 } = answer;
      log.event('settings.redownload-all.requested', { started, refusal, total });
      return answer;
    },
    getRedownloadStatus: downloads.getRedownloadStatus,
    stopRedownload() {
      const answer = downloads.stopRedownloadAll();
      log.event('settings.redownload-all.stopped', answer);
      return answer;
    },
  });
}
