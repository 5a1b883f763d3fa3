import type { DiagUploadAnswer } from '../../../shared/ipc/shell';
import { type Log, reasonOf } from '../../../shared/log';

/** Answers support's requests for this computer's logs. The service repeats a request with many answers until it is fulfilled. */
export interface SupportRequests {
  take(request: SupportRequest): Promise<void>;
}

export interface SupportRequest {
  readonly requestId: string;
  readonly note: string | null;
}

export interface SupportRequestPorts {
  /** Somebody is signed in, to a service that takes something of this version. */
  maySend(): boolean;
  upload(occasion: { readonly requestId: string }): Promise<DiagUploadAnswer>;
  /** Tells the service that the request is fulfilled; rejects when it can't be told. */
  clear(requestId: string): Promise<unknown>;
  now(): number;
  readonly log: Log;
}

const FIRST_HOLD_MS = 60_000;
const LONGEST_HOLD_MS = 4 * 3600_000;
/** A computer may send five bundles an hour. */
const RATE_LIMIT_HOLD_MS = 3600_000;
const REMEMBERED = 16;

export function createSupportRequests(ports: SupportRequestPorts): SupportRequests {
  const { maySend, upload, clear, now, log } = ports;
  let fulfilled: readonly string[] = [];
  let isBusy = false;
  let heldUntil = 0;
  /** Doubles with each failure in a row. */
  let lastHoldMs = 0;

  async function send({ requestId, note }: SupportRequest): Promise<void> {
    log.event('diag.poller.request-found', { requestId, note });
    const { success, errorCode, error } = await upload({ requestId });
    if (success) {
      lastHoldMs = 0;
      fulfilled = [...fulfilled, requestId].slice(-REMEMBERED);
      // The arrived bundle fulfils it too.
      await clear(requestId).catch((failure) => log.warn('diag.poller.clear-failed', { reason: reasonOf(failure) }));
    } else if (errorCode === 'rate_limited') {
      heldUntil = now() + RATE_LIMIT_HOLD_MS;
      const resumeAt = new Date(heldUntil).toISOString();
      log.warn('diag.poller.rate-limited', { reason: errorCode, backoffMs: RATE_LIMIT_HOLD_MS, resumeAt, requestId });
    } else {
      lastHoldMs = Math.min(lastHoldMs * 2 || FIRST_HOLD_MS, LONGEST_HOLD_MS);
      heldUntil = now() + lastHoldMs;
      log.warn('diag.poller.backoff', { delayMs: lastHoldMs, requestId, reason: errorCode ?? error ?? 'unknown' });
    }
  }

  return {
    async take(request) {
      if (isBusy || !maySend() || fulfilled.includes(request.requestId) || now() < heldUntil) return;
      isBusy = true;
      await send(request);
      isBusy = false;
    },
  };
}
