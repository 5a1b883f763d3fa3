import { isObject } from '../values/json';

/** Stands for the play session that the report of a download doesn't have; it is never sent. */
export const DOWNLOAD_EVENT_SESSION_ID = 'download_event';

export const isDownloadReportRow = (sessionId: string): boolean => sessionId === DOWNLOAD_EVENT_SESSION_ID;

/**
 * Whether the service has refused a batch for good. Any other failure, such as a venue without a network, leaves it for
 * the next try. The service's word may stand within a longer text.
 */
export function isRejectionError(failure: unknown): boolean {
  const message = isObject(failure) ? failure.message : failure;
  return typeof message === 'string' && message.includes('serve_not_found');
}
