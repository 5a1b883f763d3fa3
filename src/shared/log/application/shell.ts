/*
 * Ties the log names of the application's own life to their facts: start and quit, windows, deep
 * links, the profile folder, reconnecting and the state of the computer. Shapes shared with other
 * log files come from `../facts`, while `RefusalCause` and `GraphicsCard` are declared here and
 * used by one line each. A few names begin with `composition`, `app` or `tenant` instead of
 * `shell`, so a search by prefix alone misses them.
 */
import type { BoundaryCatch, FieldFacts, NoFacts } from '../facts';

/** What keeps the database from opening, where that says nothing of the data. */
export type RefusalCause = 'engine-unloadable' | 'in-use' | 'disk-full';

/** The application itself: its start and end, its windows, its folder on disk, the brand that it was built for. */
export interface ShellEvents {
  'shell.after-ready.failed': { reason: string };
  'shell.audio-warmup.failed': { trigger: string; platform: string; message: string };
  'shell.audio-warmup.ok': { trigger: 'gesture' | 'startup'; previewCtx: string; platform: string };
  'shell.background-throttling.disabled': { switches: string };
  'shell.bootstrap.ready': { environment: string };
  'shell.boundary.caught': BoundaryCatch;
  'shell.compose.port-unbound': FieldFacts;
  'shell.database-incomplete.box-failed': { reason: string };
  'shell.database-incomplete.shown': { columns: string };
  'shell.deep-link.refused': { scheme: string | undefined };
  'shell.deep-link.routed': { to: string };
  'shell.focus.raise-failed': { reason: string };
  'shell.focus.refresh-failed': { reason: string };
  'shell.migration-abort.box-failed': { reason: string };
  'shell.migration-abort.diagnostics': { ok: boolean; folderOpened: boolean };
  'shell.migration-abort.failed': { reason: string };
  'shell.migration-abort.shown': {
    /**
     * Logged beside `abortLimit`, so that a line can be read without knowing the limit: attempt 2
     * of 3, for example.
     */
    attempt: number;
    abortLimit: number;
    stopped: boolean;
    everAborted: boolean;
    reason: string | null;
    /**
     * Null when none of the three causes in `RefusalCause` applies; those say nothing against the
     * data itself, so a reader can tell a full disk from a damaged file.
     */
    cause: RefusalCause | null;
  };
  'shell.network-activity.depth-ceiling': { depth: number; maxDepth: number };
  'shell.network-activity.push-failed': { message: string };
  'shell.open-external.failed': { scheme: string; host: string; reason: string };
  'shell.process.uncaught': { stack?: string; kind: 'uncaughtException' | 'unhandledRejection'; reason: string };
  'shell.profile-move.deferred': { code: string; profile: string };
  'shell.profile-move.moved': { setAside: string | null; markerError: string | null; linkError: string | null };
  'shell.profile-move.path-mismatch': { profile: string; expected: string };
  'shell.profile-move.skipped': { reason: string };
  'shell.protocol.registered': { scheme: string };
  'shell.quit.db-close-failed': { reason: string };
  'shell.quit.step-failed': { step: string; reason: string };
  'shell.reconnect.owed-full-packs-failed': { reason: string };
  'shell.reconnect.owed-song-pads-failed': { reason: string };
  'shell.reconnect.report-flush-failed': { reason: string };
  'shell.reconnect.retry-failed': { reason: string };
  'shell.reconnect.settled-offline': NoFacts;
  'shell.reconnect.sync': { retried: number };
  'shell.renderer.crashed': { reason: string; exitCode: number | null };
  'shell.renderer.unresponsive': NoFacts;
  'shell.single-instance.secondary': NoFacts;
  'shell.speaker-layout.all-outputs': { outputs: number; speakers: number };
  'shell.speaker-layout.put-back': { outputs: number };
  'shell.speaker-layout.read-failed': { reason: string };
  'shell.speaker-layout.write-failed': { reason: string };
  'shell.system.child-process-gone': { type: string; reason: string; exitCode: number | null };
  'shell.system.diagnostics': {
    /**
     * Either a record or the one word 'unavailable', so a failed reading differs from an empty
     * record. Test for the word before looking up a feature.
     */
    gpuFeatureStatus: Readonly<Record<string, string>> | 'unavailable';
    /**
     * Compare with 'unavailable' before using it as a list: a string has a `length` too, so the
     * word would count as 11 cards.
     */
    gpuDevices: readonly GraphicsCard[] | 'unavailable';
    /**
     * Optional, unlike the two readings above, which must always be given.
     */
    gpuStatusAfterMs?: number;
    cpuModel: string;
    cpuCores: number;
    totalMemGB: number;
    freeMemGB: number;
    osVersion: string;
    uptimeMin: number;
    appVersion: string;
    hwAccelDisabled: boolean;
    /**
     * Compare with true: 'unavailable' is a non-empty string, so a plain truth test would count it
     * as running on battery.
     */
    onBattery: boolean | 'unavailable';
  };
  'shell.system.power-source': { source: 'battery' | 'mains' };
  'shell.system.thermal-state': { state: string };
  'shell.user-data.overridden': { profile: string };
  'shell.will-navigate.denied': { scheme: string | null };
  'shell.window-open.denied': { scheme: string | null };
  'shell.window.created': { title: string };
  'shell.window.load-failed': { errorCode?: number; errorDescription?: string; reason?: string };
  'shell.window.page-missing': { pagePath: string };
  'composition.ipc.duplicate-claim': { channel: string };
  'composition.ipc.duplicates': { channels: readonly string[] };
  'app.version.package-json-unreadable': { path: '<path>' };
  'tenant.environment.normalised': { from: string; to: string };
  'tenant.environment.unknown': { environment: string; defined: readonly string[] };
}

/**
 * An alias and not an interface matters for typing: TypeScript lets an object type alias pass
 * where an index signature of unknown values is wanted, such as `LogPayload`, but refuses an
 * interface there.
 */
export type GraphicsCard = {
  /**
   * Null when there is no id. The key itself is required, whereas the two driver facts below may
   * be left out.
   */
  vendorId: number | null;
  deviceId: number | null;
  active: boolean;
  driverVendor?: string;
  driverVersion?: string;
};
