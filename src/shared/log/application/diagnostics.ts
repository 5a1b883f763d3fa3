import type { FieldFacts, NoFacts } from '../facts';

/** The logs on their way to support. */
export interface DiagnosticsEvents {
  'diag.bundle.day-dropped': { bytes: number; dropped: string };
  'diag.bundle.too-large': { bytes: number };
  'diag.logs-folder.open-failed': { reason: string };
  'diag.poller.backoff': { delayMs: number; requestId: string; reason: string };
  'diag.poller.clear-failed': { reason: string };
  'diag.poller.rate-limited': { reason: string; backoffMs: number; resumeAt: string; requestId: string };
  'diag.poller.request-found': { requestId: string; note: string | null };
  'diag.poller.session-expired': FieldFacts;
  'diag.poller.started': FieldFacts;
  'diag.poller.stopped': NoFacts;
  'diag.upload.completed': { progressId: string; bundleId: number | string | null };
  'diag.upload.failed': { progressId: string; reason: string; errorCode: string };
  'diag.upload.rejected': { progressId: string; statusCode: number; errorCode: string };
  'diag.upload.started': { progressId: string; triggeredBy: string };
}
