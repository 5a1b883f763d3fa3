import type { Connection } from '../../../db/connection';
import { timers } from '../../../host/timers';
import type { PlayReportsPorts } from '../../../playback/features/reports/play-reports';
import { createReportSender } from '../../../playback/features/reports/posting/report-sender';
import type { Ground } from '../application/ground';
import type { Online } from '../application/online';
import type { Repositories } from '../application/repositories';
import { steadyClock } from './steady-clock';

/** What the reports of plays are stored in, and sent by. */
export function composePlayReporting(
  { log }: Pick<Ground, 'log'>,
  { apiRequest, authManager }: Pick<Online, 'apiRequest' | 'authManager'>,
  { files, playbackReports }: Pick<Repositories, 'files' | 'playbackReports'>,
  { db, withoutWaiting }: Pick<Connection, 'db' | 'withoutWaiting'>,
): PlayReportsPorts {
  return {
    clock: steadyClock,
    now: Date.now,
    timers,
    random: Math.random,
    fileOf: files.getById,
    store: (events) => withoutWaiting(() => db.transaction(() => events.forEach(playbackReports.queue))),
    // A service doesn't wait for another program. What was posted is marked all the same, or it would be posted again.
    stored: { ...playbackReports, getUnsent: () => withoutWaiting(playbackReports.getUnsent) },
    send: createReportSender({ request: apiRequest, isAuthenticated: authManager.isAuthenticated, log }),
    log,
  };
}
