/*
 * Bundles the recent logs into a zip, posts it as a multipart form with metadata, and turns what
 * happens into one answer. The returned function makes an id that ties together the progress, the
 * log lines and the answer of one upload. It has `send` do the bundling and the request, then
 * `refusalOf` judge the HTTP answer. Progress runs from preparing through uploading and finalising
 * to done, or breaks off with failed. When bundling refuses, no request is made.
 */
import type { DiagnosticsReport, DiagUploadAnswer, DiagUploadProgress } from '../../../shared/ipc/shell';
import { type Log, reasonOf } from '../../../shared/log';
import { FOREIGN_ANSWER } from '../../../shared/network/failure-codes';
import { extractProblemDetailCode } from '../../../shared/network/problem-detail';
import { numberOrNull, parseJson, recordOf, textOrNull } from '../../../shared/values/json';
import type { HttpAnswer, HttpRequest } from '../../utils/http';
import { serviceAnswerOf } from '../../utils/service-answer';
import { bundleLogs, type LogBundlePorts } from '../bundle/log-bundle';
import { utcDay } from '../bundle/recent-logs';
import { multipartOf } from './multipart';

/** Sends support the recent logs; never rejects. Its last progress is "done" or "failed", and the answer comes after it. */
export type UploadDiagnostics = (
  occasion: UploadOccasion,
  onProgress?: (progress: DiagUploadProgress) => void,
) => Promise<DiagUploadAnswer>;

/** The customer writes to support, or support has asked. */
export type UploadOccasion = { readonly report: DiagnosticsReport } | { readonly requestId: string };

export interface UploadPorts extends LogBundlePorts {
  readonly request: HttpRequest;
  /**
   * Asked anew for each upload, as are the headers, while the brand, the facts and the clock are
   * taken once at creation.
   */
  address(): string;
  /** Whose upload this is. */
  headers(): Promise<Readonly<Record<string, string>>>;
  /** The brand's word in the names of its files. */
  readonly brand: string;
  /** What runs here. */
  readonly facts: Readonly<Record<'app_version' | 'platform' | 'arch', string>>;
  newId(): string;
  readonly log: Log;
}

/**
 * One shape for a bundle that can't be made, a request that throws and a status that says no. It
 * is told from an HTTP answer by having `errorCode`, and is spread into the final answer, so its
 * field names must match that answer's.
 */
interface Refusal {
  readonly errorCode: string;
  readonly error: string;
}

/** The longest silence: a large bundle on a slow line still arrives. */
const TIMEOUT_MS = 60_000;

export function createDiagnosticsUpload(ports: UploadPorts): UploadDiagnostics {
  const { request, brand, facts, now, log } = ports;

  async function send(
    progressId: string,
    occasion: UploadOccasion,
    tell: (progress: Omit<DiagUploadProgress, 'progressId'>) => void,
  ): Promise<HttpAnswer | Refusal> {
    // A customer's report is handed to the bundling; a request from support has none and passes
    // null.
    const bundle = await bundleLogs(ports, 'report' in occasion ? occasion.report : null);
    if ('errorCode' in bundle) return bundle;
    // With `{ requestId: 'r1' }` this says `triggered_by: 'server'` and `request_id: 'r1'`; with a
    // report it says 'user' and null.
    const metadata = {
      ...facts,
      // Earlier releases had one.
      electron_version: null,
      brand,
      date_uploaded: new Date(now()).toISOString(),
      days_included: bundle.daysIncluded,
      days_dropped: bundle.daysDropped,
      triggered_by: 'report' in occasion ? 'user' : 'server',
      request_id: 'report' in occasion ? null : occasion.requestId,
    };
    const filename = `${brand}-diagnostics-${utcDay(now())}.zip`;
    // The id without its dashes goes into the form's boundary: 'id-1' ends it as 'id1'.
    const { contentType, body } = multipartOf(bundle.archive, filename, metadata, progressId.replaceAll('-', ''));
    let isSent = false;
    // The form's own Content-Type comes after the spread, so it wins over an entry of that name.
    // It carries the boundary, without which the form can't be split into its parts.
    return request(ports.address(), {
      method: 'POST',
      headers: { ...(await ports.headers()), 'Content-Type': contentType },
      body,
      timeoutMs: TIMEOUT_MS,
      // Reports of 0, 5, 10 and 10 bytes out of 10 tell 'uploading' three times and 'finalising'
      // once; the repeated last report is dropped by `isSent`.
      onUploadProgress(bytesSent, bytesTotal) {
        if (isSent) return;
        tell({ phase: 'uploading', bytesSent, bytesTotal });
        isSent = bytesSent >= bytesTotal;
        if (isSent) tell({ phase: 'finalising' });
      },
    });
  }

  return async (occasion, onProgress) => {
    const progressId = ports.newId();
    const tell = (progress: Omit<DiagUploadProgress, 'progressId'>) => onProgress?.({ ...progress, progressId });
    log.event('diag.upload.started', { progressId, triggeredBy: 'report' in occasion ? 'user' : 'server' });
    tell({ phase: 'preparing' });
    // Whatever rejects inside `send`, be it the bundling, the headers or the request, becomes a
    // `network_error` with its reason.
    const outcome = await send(progressId, occasion, tell).catch(
      (failure: unknown): Refusal => ({ errorCode: 'network_error', error: reasonOf(failure) }),
    );
    if ('errorCode' in outcome) {
      const { errorCode, error: reason } = outcome;
      log.error('diag.upload.failed', { progressId, reason, errorCode });
      tell({ phase: 'failed' });
      return { success: false, progressId, ...outcome };
    }
    const refusal = refusalOf(outcome);
    if (refusal) {
      const { statusCode } = outcome;
      log.warn('diag.upload.rejected', { progressId, statusCode, errorCode: refusal.errorCode });
      tell({ phase: 'failed' });
      return { success: false, progressId, ...refusal };
    }
    const { bundle_id, id } = recordOf(parseJson(outcome.body));
    // A text is tried before a number, and a number stays one: `{"bundle_id":42}` gives 42, not
    // '42'.
    const bundleId = idOf(bundle_id) ?? idOf(id);
    tell({ phase: 'done' });
    log.event('diag.upload.completed', { progressId, bundleId });
    // Without an id the key is left out altogether, since spreading `false` adds nothing.
    return { success: true, progressId, ...(bundleId !== null && { bundleId }) };
  };
}

const idOf = (value: unknown) => textOrNull(value) ?? numberOrNull(value);

/** Null for a bundle that support has now: a page in the service's place has taken nothing. */
function refusalOf(answer: HttpAnswer): Refusal | null {
  const { statusCode, body } = answer;
  const isSuccess = statusCode >= 200 && statusCode < 300;
  // A 2xx status alone is not enough: 200 with '<h1>Blocked' ends here as a `network_error`.
  if (isSuccess && serviceAnswerOf(answer) === undefined) return { errorCode: 'network_error', error: FOREIGN_ANSWER };
  if (isSuccess) return null;
  // Comes before the body is read, so a 429 has this fixed code and text whatever its body says.
  if (statusCode === 429) return { errorCode: 'rate_limited', error: 'Too many uploads' };
  const { type, detail } = recordOf(parseJson(body));
  // The two fall back separately: 422 with only a detail gives 'unknown' and that detail, 302 with
  // an empty body gives 'unknown' and 'HTTP 302'.
  return {
    errorCode: extractProblemDetailCode(type) ?? 'unknown',
    error: textOrNull(detail) ?? `HTTP ${statusCode}`,
  };
}
