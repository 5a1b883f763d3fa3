import { isDiskFullCode } from '../../../../../shared/files/disk-full';
import type { QueueDownload } from '../../../../../shared/ipc/downloads';
import { reasonOf } from '../../../../../shared/log';
import { numberOrNull, recordOf, textOrNull } from '../../../../../shared/values/json';

/** What came of asking for a download. `message` is for the operator, `detail` is the reason given. */
export type QueueOutcome =
  | { readonly started: true; readonly addedCount: number | null }
  | {
      readonly started: false;
      readonly reason: 'refused' | 'not-admitted';
      readonly message: string;
      readonly detail: string | null;
    };

const refused = (detail: string | null, message = 'Could not start the download'): QueueOutcome => ({
  started: false,
  reason: 'refused',
  message,
  detail,
});

function readQueueAnswer(answer: unknown): QueueOutcome {
  const { success, addedCount, error, code } = recordOf(answer);
  const reason = textOrNull(error);
  // Nothing helps but to make room, and the reason says so.
  if (success !== true) return refused(reason, (isDiskFullCode(String(code)) && reason) || undefined);
  const count = numberOrNull(addedCount);
  if (count === null || count > 0) return { started: true, addedCount: count };
  return { started: false, reason: 'not-admitted', message: 'This cannot be downloaded right now.', detail: null };
}

/** Asks for a download; a request that fails is a refusal. */
export const startDownload = (
  door: { readonly queueDownload: (payload: QueueDownload) => Promise<unknown> },
  payload: QueueDownload,
): Promise<QueueOutcome> => door.queueDownload(payload).then(readQueueAnswer, (failure) => refused(reasonOf(failure)));
