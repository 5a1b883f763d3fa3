/*
 * Gives the shape of the log lines about files that are fetched, replaced, checked and removed.
 * Most entries spell out their facts, so a missing or misspelt key fails the build; those typed
 * FieldFacts accept any plain data, with path-like keys held to the blanked path. The file name in
 * 'downloads.queue.file-missing-id' is a free string, which the Revealing check in names.ts lets
 * through by that exact name. Another entry with a free string under such a key would stop the
 * build.
 */
import type { FieldFacts, NoFacts } from '../facts';

/** What is downloaded, kept and removed. */
export interface DownloadEvents {
  'downloads.alias.applied': {
    /**
     * Close to 'playlists.aliases.applied', which has the same counts but carries failed where
     * this one carries source. A search for alias work has to look for both names.
     */
    rewrote: number;
    merged: number;
    slides: number;
    playlists: number;
    source: string;
    aliases: number;
  };
  'downloads.alias.orphan-unlink-failed': FieldFacts;
  'downloads.complete': {
    fileId: string;
    bytesWritten: number;
    /**
     * Null means that the size is not known, which differs from 0 for an empty file. With 1000
     * bytes written, null here proves no loss, while 0 would.
     */
    bytesOnDisk: number | null;
    expectedBytes: number | null;
    servedBytes: number | null;
    /**
     * The types do not tie this flag to the byte counts, three of which may be null. The caller
     * decides it, and a line whose flag and counts disagree still compiles.
     */
    sizeMismatch: boolean;
    contentType: string | null;
    extension: string | null;
  };
  'downloads.duration-backfill.complete': { probed: number; backfilled: number; deferred: number };
  'downloads.duration-backfill.deferred-playing': NoFacts;
  'downloads.duration-backfill.failed': { reason: string };
  'downloads.duration-backfill.probe-failed': { fileId: string; reason: string };
  'downloads.duration.probe-failed': { fileId: string };
  'downloads.error-modal.action-pressed': { reason: string | null };
  'downloads.error-modal.dismissed': { reason: string | null };
  'downloads.error-modal.shown': { reason: string | null; hasAction: boolean };
  'downloads.failure-toast.shown': { fileId: string };
  'downloads.file.unlink-failed': { reason: string; fileId?: string };
  'downloads.image-cache.cleared': NoFacts;
  'downloads.image-cache.fetch-failed': { reason: string };
  'downloads.image-cache.prune-failed': { reason: string };
  'downloads.listener.failed': { channel: string; reason: string };
  'downloads.maintenance.sweep-failed': { sweep: string; reason: string };
  'downloads.metadata.refresh-failed': { fileId: string; reason: string };
  'downloads.preview.cache-failed': { fileId?: string; reason: string };
  'downloads.preview.corrupt': { fileId: string; endpoint: string };
  'downloads.preview.delete-failed': { fileId: string; reason: string };
  'downloads.preview.failed': { status?: number; reason: string };
  'downloads.preview.purge-failed': { fileId: string; reason: string };
  'downloads.preview.recover-failed': FieldFacts;
  'downloads.preview.sweep-failed': { fileId: string; reason: string };
  'downloads.publish.aside-failed': { fileId: string };
  'downloads.publish.aside-recover-failed': { fileId: string; reason: string };
  'downloads.publish.aside-recovered': { fileId: string };
  'downloads.publish.aside-restore-failed': { fileId: string };
  'downloads.queue.disk-full': { required: number; free: number; fileCount: number };
  'downloads.queue.file-missing-id': { filename: string | null; extension: string | null; hasAccess: boolean };
  'downloads.queue.pack-stray': { productId: string; fileId: string | null };
  'downloads.queue.requested': {
    /**
     * A closed list: a new way into the queue has to be added here before it can be logged.
     */
    door: 'cloud-pull' | 'missing-media' | 're-download' | 'store-item';
    fileCount: number;
    accessType: string | null;
  };
  'downloads.reconcile.requeued': { count: number };
  'downloads.reconcile.truncated': { expected: number; source: 'catalogue' | 'served'; fileId: string; actual: number };
  'downloads.redownload-all.crashed': { message: string };
  'downloads.redownload-all.finished': {
    /**
     * The total stands on the 'started' line, not here. With a total of 40, 25 refreshed and 5
     * failed, 10 files were left without either outcome, and stopReason helps to say why. No run
     * id joins the two lines, so they are paired by their order in the log.
     */
    refreshed: number;
    failed: number;
    stopReason: 'cancelled' | 'completed' | 'could-not-fetch' | 'did-not-finish' | 'stopped' | null;
  };
  'downloads.redownload-all.started': {
    total: number;
    sequential: number;
    /**
     * Must stay a plain object. A Map would be written by JSON.stringify as {} and lose its
     * counts, and it does not fit FieldValue either.
     */
    byAccessType: Readonly<Record<string, number>>;
  };
  'downloads.redownload-all.stop-requested': { started: number };
  'downloads.refresh.orphan-adopted': { fileId: string };
  'downloads.refresh.orphan-ambiguous': { fileId: string; count: number };
  'downloads.refresh.previous-copy-restored': { fileId: string };
  'downloads.refresh.replacement-failed-rolled-back': { fileId: string };
  'downloads.refresh.superseded-orphaned': { fileId: string };
  'downloads.refresh.superseded-retire-failed': { fileId: string };
  'downloads.removed': { access: string; files: number; refused: number; productId: string };
  'downloads.removed.arrangements-kept': { songId: string; reason: string };
  'downloads.removed.file': { fileId: string; productId: string; access: string };
  'downloads.removed.file-refused': { fileId: string; reason: string };
  'downloads.removed.song-unread': { fileId: string; reason: string };
  'downloads.replacement-check.cache-failed': { itemId: string; reason: string };
  'downloads.replacement-check.complete': { items: number; replaced: number; failed: number };
  'downloads.replacement-check.failed': { reason: string };
  'downloads.service-feed.empty': NoFacts;
  'downloads.service-feed.loaded': { tracks: number; file: string };
  'downloads.service-feed.persist-failed': { reason: string };
  'downloads.service-feed.unavailable': { reason: string; cached: boolean };
  'downloads.service-package.abandoned': { reached: string };
  'downloads.service-package.complete': { done: string; seconds: number };
  'downloads.service-package.ended': { reached: string };
  'downloads.service-package.progress': { percent: number; done: string; total: string };
  'downloads.signout.clear-failed': { reason: string };
  'downloads.song-list.failed': { reason: string };
  'downloads.song-list.save-failed': { reason: string };
  'downloads.song-pack.refused': { fileId: string; kind: string; detail: string };
  'downloads.start-failed': { reason: string };
  'downloads.stock-refresh.catalogue-failed': { occasion: string; reason: string };
  'downloads.stock-refresh.failed': { occasion: 'launch' | 'service-ended'; reason: string };
  'downloads.stock-refresh.finished': {
    /**
     * Any string is taken here, while 'downloads.stock-refresh.failed' accepts only 'launch' and
     * 'service-ended'. The compiler will not catch a misspelt occasion on this line.
     */
    occasion: string;
    changed: number;
    replaced: number;
    stoppedAt: string | null;
    /**
     * The same words as in 'downloads.redownload-all.finished', written out in both places. A word
     * added to one is not accepted by the other until it is added there too.
     */
    stopReason: 'cancelled' | 'completed' | 'could-not-fetch' | 'did-not-finish' | 'stopped' | null;
  };
  'downloads.transfer.disk-full': { fileId: string };
  'downloads.transfer.failed': {
    /**
     * Left out means not said, which is not the same as false. Count retries by true, and do not
     * read a line without the key as a final failure.
     */
    willRetry?: boolean;
    contentRemoved?: boolean;
    silent?: boolean;
    fileId: string;
    /**
     * Has three states: a missing key, null, and a string. JSON keeps the first two apart, because
     * null is written and a missing key is not.
     */
    accessType?: string | null;
    reason: string;
    attempt?: number;
  };
}
