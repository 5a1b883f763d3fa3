import { type FieldEventsCarrying, type Log, reasonOf } from '../../../shared/log';
import type { WipeStepFailure } from '../../../shared/log/facts';
import type { SessionRepository } from '../session/session-repository';
import type { SettingsStore } from '../session/token-vault';

/** How a customer's session ends. Each answers the names of the steps that failed: the others ran all the same. */
export interface SessionEnd {
  /** While the session's tokens still stand, since reports are posted with them. */
  stopSessionBeforeWipe(reason: EndReason): Promise<string[]>;
  /** Deletes what this computer holds of the customer. The operator's own media stays: it belongs to the people here. */
  wipeLocalData(reason: EndReason): Promise<string[]>;
  /** Whether a wipe has begun, maybe in an earlier run, and the customer's playlists are still here. */
  isWipeOwed(): boolean;
  /** Finishes it; answers whether nothing of the customer is left. */
  finishOwedWipe(): Promise<boolean>;
}

export type EndReason = 'sign-out' | 'account-switch';

/** What has to stop before anything is deleted. */
export interface TeardownSeams {
  stopPlayback(): unknown;
  flushReports(): unknown;
  stopReportTimer(): unknown;
}

export interface WipeSeams {
  /** Also what is still being pulled from the account. */
  endIncludedPlaylists(): unknown;
  deleteAllDownloads(): unknown;
  clearServiceMusicCache(): unknown;
  clearImageCaches(): unknown;
  forgetItemChecks(): unknown;
  clearTables(): unknown;
}

export interface SessionEndPorts {
  readonly teardown: TeardownSeams;
  readonly wipe: WipeSeams;
  readonly session: Pick<SessionRepository, 'clearCredentials' | 'clearProfileCache'>;
  readonly settings: SettingsStore;
  readonly log: Log;
}

type Step = readonly [name: string, run: () => unknown];

/** Stands from before the first deletion until the last: a power cut between them leaves playlists without their slides. */
const WIPE_OWED = 'auth.wipeOwed';

export function createSessionEnd({ teardown, wipe, session, settings, log }: SessionEndPorts): SessionEnd {
  let isOwed = settings.get(WIPE_OWED) === true;

  async function runEach(
    steps: readonly Step[],
    failedEvent: FieldEventsCarrying<WipeStepFailure>,
    reason: EndReason,
  ): Promise<string[]> {
    const failed: string[] = [];
    for (const [step, run] of steps) {
      try {
        await run();
      } catch (failure) {
        failed.push(step);
        log.warn(failedEvent, { step, reason, message: reasonOf(failure) });
      }
    }
    return failed;
  }

  function noteOwed(): void {
    isOwed = true;
    settings.set(WIPE_OWED, true);
  }

  /** It ends with the note: one that stays would have the next customer's playlists deleted. */
  function settleOwed(): void {
    settings.delete(WIPE_OWED);
    isOwed = false;
  }

  function forgetSession(reason: EndReason): void {
    // After a switch, the tokens are about to be those of the customer who comes.
    if (reason === 'sign-out') session.clearCredentials();
    session.clearProfileCache();
  }

  const runWipe = (steps: readonly Step[], reason: EndReason) => runEach(steps, 'auth.wipe.step-failed', reason);

  async function wipeLocalData(reason: EndReason): Promise<string[]> {
    const steps: readonly Step[] = [
      ['owed-wipe', noteOwed],
      ['included-playlists', wipe.endIncludedPlaylists],
      ['downloads', wipe.deleteAllDownloads],
      ['service-music-cache', wipe.clearServiceMusicCache],
      ['image-caches', wipe.clearImageCaches],
      ['item-checks', wipe.forgetItemChecks],
      ['tables', wipe.clearTables],
      ['session-keys', () => forgetSession(reason)],
    ];
    const failed = await runWipe(steps, reason);
    // Nobody else may come to see what is left.
    if (!failed.includes('tables')) failed.push(...(await runWipe([['owed-wipe', settleOwed]], reason)));
    log.event('auth.wipe.completed', { reason, failed: failed.length });
    return failed;
  }

  return {
    stopSessionBeforeWipe: (reason) =>
      runEach(
        [
          ['stop-playback', teardown.stopPlayback],
          ['flush-reports', teardown.flushReports],
          ['stop-report-timer', teardown.stopReportTimer],
        ],
        'auth.teardown.step-failed',
        reason,
      ),
    wipeLocalData,
    isWipeOwed: () => isOwed,
    async finishOwedWipe() {
      if (isOwed) await wipeLocalData('sign-out');
      return !isOwed;
    },
  };
}
