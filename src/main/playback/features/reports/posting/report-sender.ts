/*
 * Sends one batch of stored rows to the reporting endpoint and reduces the answer to an outcome
 * that the caller acts on. It marks nothing in the database: the caller does that from the
 * outcome. Without a sign-in no request is made. An error thrown by `request` isn't caught here
 * and reaches the caller.
 */
import type { ApiResponse } from '../../../../../shared/ipc/auth';
import type { Log } from '../../../../../shared/log';
import { isRejectionError } from '../../../../../shared/playback/playback-report-rules';
import type { UnsentEvent } from '../../../../db/playback/playback-report-repository';
import type { ApiRequest } from '../../../../utils/http';
import { reportEventOf } from './report-events';
import { readReportAnswer, summariseRejections } from './service-answer';

/** Posts one batch. Only one that was `sent` has reached the service. */
export type SendReports = (rows: readonly UnsentEvent[]) => Promise<SendOutcome>;

export type SendOutcome =
  | { readonly kind: 'sent' | 'signed-out' | 'session-expired' }
  /** The service doesn't know one of the serve ids, and has taken none of the reports. */
  | { readonly kind: 'refused' }
  | { readonly kind: 'failed'; readonly reason: string };

const REPORTING_PATH = '/v2/me/reporting';
const DETAIL_LENGTH = 500;

export function createReportSender({
  request,
  isAuthenticated,
  log,
}: {
  /** Renews the sign-in where it must. */
  readonly request: ApiRequest;
  readonly isAuthenticated: () => boolean;
  readonly log: Log;
}): SendReports {
  // Shared by all calls of this sender, so that repeated tries log one line for each stretch
  // without a sign-in.
  let toldSignedOut = false;

  return async (rows) => {
    if (!isAuthenticated()) {
      if (!toldSignedOut) log.event('playback.reporting.signed-out', { queued: rows.length });
      toldSignedOut = true;
      return { kind: 'signed-out' };
    }
    toldSignedOut = false;
    const events = rows.map(reportEventOf);
    const answer = await request({ url: REPORTING_PATH, method: 'POST', body: { events } });
    if (!answer.success) return failureOf(answer);

    // The batch counts as sent even when the service rejects single reports in it; those are only
    // logged, in summary.
    const judged = readReportAnswer(answer.data);
    const { accepted, rejected } = judged;
    log.event('playback.reporting.batch-sent', { count: rows.length, status: answer.status, accepted, rejected });
    for (const summary of summariseRejections(judged, events)) log.event('playback.reporting.rejected', { ...summary });
    return { kind: 'sent' };
  };
}

function failureOf({ code, status, error, data }: ApiResponse): SendOutcome {
  // Comes first, so that an expired session is never taken for a refusal, which would have the
  // batch split and its reports given up.
  if (code === 'session-expired') return { kind: 'session-expired' };
  // The service's own reason may stand in either.
  const detail = `${error ?? ''} ${data ? JSON.stringify(data) : ''}`.trim().slice(0, DETAIL_LENGTH);
  // Reads the shortened text, so `DETAIL_LENGTH` also bounds where a refusal can be found.
  if (isRejectionError(detail)) return { kind: 'refused' };
  return { kind: 'failed', reason: `reporting POST failed (status ${status}): ${detail}` };
}
