/*
 * Ties the name of a log line about updates to the facts that a caller must give with it.
 * FieldEvents in names.ts extends the interface, so an entry added here becomes a FieldEventName
 * with no other step. These are types alone: they bind callers when the code is built and check
 * nothing at run time.
 */
import type { FieldFacts } from '../facts';

/** Newer versions: found, downloaded, required. */
export interface UpdateEvents {
  'update.downloaded': { version: string };
  'update.location.not-installed': { platform: string };
  'update.manifest.fetch-failed': { reason: string; detail?: string; status?: number; bytes?: number };
  'update.manifest.invalid-version': { field: string; value: string };
  'update.os.below-floor': { latestVersion: string | null; platform: string; required: string; running: string };
  'update.pending-install.write-failed': { detail: string };
  'update.pipeline.failed': {
    stage: 'check' | 'download-start' | 'install' | 'pipeline';
    message: string;
    detail: string;
    /**
     * The key must be given, even as undefined. JSON.stringify leaves an undefined value out of
     * the line, while null is written as null.
     */
    stack: string | null | undefined;
  };
  'update.relaunch.failed': { current: string; target: string | null; elapsedMin: number; platform: string };
  'update.relaunch.succeeded': { from: string | null; to: string };
  'update.relaunch.unclear': { from: string | null; target: string | null; current: string };
  'update.required.locked-out': { currentVersion: string };
  'update.restart.ignored': { reason: string };
  'update.restart.requested': { from: string; to: string; platform: string };
  'update.updater.failed': FieldFacts;
  'update.updater.log': { level: string; message: string };
  'update.updater.warning': FieldFacts;
  'update.whats-new.shown': { version: string };
}
