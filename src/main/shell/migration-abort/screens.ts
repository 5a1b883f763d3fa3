/*
 * Shows the operator a box about a launch in trouble and, if they choose Send diagnostics, opens
 * the logs folder and a prepared mail, then confirms what worked. Both screens take their ports
 * once and return a function that logs, picks the copy and hands over to `offerDiagnostics`. A
 * rejected box, folder or mail becomes a log line or a flag, so the screen still settles. Nothing
 * here quits the application: `closing` only labels a button, and acting on it is left to the
 * caller.
 */
import { type FieldEventsCarrying, type Log, reasonOf } from '../../../shared/log';
import type { RefusalCause } from '../../../shared/log/application/shell';
import {
  type BoxCopy,
  blockedCopy,
  confirmationCopy,
  databaseIncompleteCopy,
  diskFullCopy,
  inUseCopy,
  migrationAbortCopy,
  SEND_DIAGNOSTICS,
  type SupportBrand,
} from './copy';
import { diagnosticsMailto } from './diagnostics-mail';

export interface SupportPorts {
  whenReady(): Promise<void>;
  /** Settles after that time; it never keeps the process running. */
  wait(ms: number): Promise<void>;
  /** Answers the index of the pressed button. */
  showMessageBox(box: BoxCopy): Promise<number>;
  /** Answers null, or what went wrong. */
  openLogsFolder(): Promise<string | null>;
  openExternal(url: string): Promise<void>;
  readonly appVersion: string;
  readonly deviceId: string | null;
  readonly brand: SupportBrand;
  readonly log: Log;
}

/** Why the launch can't go on, as the migration gate tells it. */
export interface MigrationAbort {
  readonly reason: string | null;
  readonly cause?: RefusalCause;
  readonly attempt: number;
  readonly retry: 'stopped' | 'will-retry';
  readonly abortLimit: number;
  readonly everAborted: boolean;
}

const READINESS_TIMEOUT_MS = 20_000;

/** Tells the operator that the application can't open over their content; settles once they have read it. */
export const createMigrationAbortScreen = (ports: SupportPorts) => async (abort: MigrationAbort) => {
  // Whichever settles first lets the box through, so a readiness that never comes delays it by
  // twenty seconds instead of hiding it.
  await Promise.race([ports.whenReady(), ports.wait(READINESS_TIMEOUT_MS)]);
  const { reason, cause = null, attempt, retry, abortLimit, everAborted } = abort;
  // Written before the box, so the line is there even if the box fails or is never answered.
  ports.log.error('shell.migration-abort.shown', {
    attempt,
    abortLimit,
    stopped: retry === 'stopped',
    everAborted,
    reason,
    cause,
  });
  await offerDiagnostics(copyOf(abort, ports.brand), ports, {
    closing: 'Quit',
    failure: 'shell.migration-abort.box-failed',
  });
};

/**
 * A new `RefusalCause` needs an entry here, because `copyOf` calls whatever it finds under the
 * cause.
 */
const COPY_BY_CAUSE = { 'engine-unloadable': blockedCopy, 'in-use': inUseCopy, 'disk-full': diskFullCopy };

const copyOf = (abort: MigrationAbort, brand: SupportBrand): BoxCopy =>
  abort.cause ? COPY_BY_CAUSE[abort.cause](brand) : migrationAbortCopy(abort, brand);

/** Tells the operator that columns of the database are missing; the application carries on behind it. */
export const createDatabaseIncompleteScreen =
  (ports: Omit<SupportPorts, 'whenReady' | 'wait'>) =>
  async ({ columns }: { columns: readonly string[] }) => {
    // An empty list leaves no box and no log line, so callers needn't check it first.
    if (columns.length === 0) return;
    ports.log.error('shell.database-incomplete.shown', { columns: columns.join(',') });
    await offerDiagnostics(databaseIncompleteCopy(ports.brand), ports, {
      closing: 'Continue',
      failure: 'shell.database-incomplete.box-failed',
    });
  };

type DiagnosticsPorts = Omit<SupportPorts, 'whenReady' | 'wait'>;

async function offerDiagnostics(
  copy: BoxCopy,
  ports: DiagnosticsPorts,
  { closing, failure }: { closing: 'Quit' | 'Continue'; failure: FieldEventsCarrying<{ reason: string }> },
): Promise<void> {
  // Answers null for a failed box, which equals no button index, so it ends like a dismissed one.
  // The comparison below has to stay exact: a test for falsy values would confuse null with 0, the
  // sending button.
  const showBox = (box: BoxCopy) =>
    ports.showMessageBox(box).catch((problem) => {
      ports.log.error(failure, { reason: reasonOf(problem) });
      return null;
    });
  if ((await showBox(copy)) !== SEND_DIAGNOSTICS) return;
  const outcome = await sendDiagnostics(ports);
  await showBox(confirmationCopy(outcome, ports.brand, ports.appVersion, closing));
}

/**
 * The ports' functions are taken out of their object here and called without it, so they can't
 * rely on `this`.
 */
async function sendDiagnostics({ openLogsFolder, openExternal, brand, deviceId, appVersion, log }: DiagnosticsPorts) {
  // Comes before the mail, whose text depends on whether the folder opened. An answered problem
  // and a rejection both count as not opened.
  const folderOpened = await openLogsFolder().then(
    (problem) => problem === null,
    () => false,
  );
  const mailOpened = await openExternal(diagnosticsMailto({ ...brand, deviceId, appVersion, folderOpened })).then(
    () => true,
    () => false,
  );
  // `ok` follows the mail alone, so a folder that stayed closed is seen only in `folderOpened`.
  // Both screens share this event.
  log.event('shell.migration-abort.diagnostics', { ok: mailOpened, folderOpened });
  return { mailOpened, folderOpened };
}
