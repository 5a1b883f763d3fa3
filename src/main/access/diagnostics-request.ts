import { secondsOrNull } from '../../shared/store/resource';
import { recordOf, textOrNull } from '../../shared/values/json';

/** Support has asked for this computer's diagnostics. */
export interface DiagnosticsRequest {
  readonly requestId: string;
  readonly note: string | null;
  /** Unix seconds. */
  readonly dateRequested: number | null;
}

/** The request stands beside an answer about something else, or beside a refusal; null without one. */
export function readPendingDiagnosticsRequest(body: unknown): DiagnosticsRequest | null {
  const { requested, request_id, note, requested_at } = recordOf(recordOf(body).diagnostics);
  const requestId = textOrNull(request_id);
  if (requested !== true || requestId === null) return null;
  return { requestId, note: textOrNull(note), dateRequested: secondsOrNull(requested_at) };
}
