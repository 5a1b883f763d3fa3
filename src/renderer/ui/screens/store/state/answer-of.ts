/*
 * Turns a catalogue read into either its data or a reason, so that callers have one failure to
 * handle, whether the service refused or the promise was rejected.
 */
import type { CatalogueAnswer } from '../../../../../shared/ipc/catalogue';
import { reasonOf } from '../../../../../shared/log';
import { SERVICE_DOWN } from '../../../../../shared/network/failure-codes';

/** A read of the catalogue, however it ended. */
export const answerOf = <Data>(
  answer: Promise<CatalogueAnswer<Data>>,
): Promise<{ readonly ok: true; readonly data: Data } | { readonly ok: false; readonly reason: string }> =>
  answer.then(
    (read) => (read.ok ? read : { ok: false, reason: read.error ?? refusalIn(read.status) }),
    (failure) => ({ ok: false, reason: reasonOf(failure) }),
  );

/**
 * Used only when the answer carries no error text: 503 gives SERVICE_DOWN, 404 gives 'request
 * failed (404)'.
 */
const refusalIn = (status: number): string => (status >= 500 ? SERVICE_DOWN : `request failed (${status})`);
