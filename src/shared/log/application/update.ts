/** Newer versions: found, downloaded, required. */
export type UpdateEvent =
  | 'update.downloaded'
  | 'update.location.not-installed'
  | 'update.manifest.fetch-failed'
  | 'update.manifest.invalid-version'
  | 'update.os.below-floor'
  | 'update.pending-install.write-failed'
  | 'update.pipeline.failed'
  | 'update.relaunch.failed'
  | 'update.relaunch.succeeded'
  | 'update.relaunch.unclear'
  | 'update.required.locked-out'
  | 'update.restart.ignored'
  | 'update.restart.requested'
  | 'update.updater.failed'
  | 'update.updater.log'
  | 'update.updater.warning'
  | 'update.whats-new.shown';
