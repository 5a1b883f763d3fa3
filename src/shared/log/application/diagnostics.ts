/** The logs on their way to support. */
export type DiagnosticsEvent =
  | 'diag.bundle.day-dropped'
  | 'diag.bundle.too-large'
  | 'diag.logs-folder.open-failed'
  | 'diag.poller.backoff'
  | 'diag.poller.clear-failed'
  | 'diag.poller.rate-limited'
  | 'diag.poller.request-found'
  | 'diag.poller.session-expired'
  | 'diag.poller.started'
  | 'diag.poller.stopped'
  | 'diag.upload.completed'
  | 'diag.upload.failed'
  | 'diag.upload.rejected'
  | 'diag.upload.started';
