/** What the operator sets, and the settings file. */
export type SettingsEvent =
  | 'settings.download-cache.cleared'
  | 'settings.file.not-set-aside'
  | 'settings.file.not-written'
  | 'settings.file.unreadable'
  | 'settings.redownload-all.refused'
  | 'settings.redownload-all.requested'
  | 'settings.redownload-all.stopped';
