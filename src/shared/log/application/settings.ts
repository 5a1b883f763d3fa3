/** What the operator sets, and the settings file. */
export interface SettingsEvents {
  'settings.download-cache.cleared': { deletedPreviews: number; deletedImages: number; freedBytes: number };
  'settings.file.not-set-aside': { reason: string };
  'settings.file.not-written': { reason: string };
  'settings.file.unreadable': { reason: string };
  'settings.redownload-all.refused': { reason: string };
  'settings.redownload-all.requested': {
    started: boolean;
    /**
     * Must be given even when nothing was refused, as null. The type does not link it to
     * `started`, so the caller keeps the two in agreement, such as false with 'playback-active'.
     */
    refusal: 'already-running' | 'playback-active' | null;
    total: number;
  };
  'settings.redownload-all.stopped': { stopping: boolean };
}
