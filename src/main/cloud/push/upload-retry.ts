import type { Log } from '../../../shared/log';
import { isConnectionCode } from '../../../shared/network/failure-codes';
import { recordOf } from '../../../shared/values/json';
import { describeError } from '../account/describe-failure';

export interface UploadRetryPorts {
  wait(ms: number): Promise<void>;
  readonly log: Log;
}

/** Which transfer it is. */
interface Transfer {
  readonly label: 'put' | 'part';
  readonly fileId: string | undefined;
  readonly hash: string;
}

const MOST_ATTEMPTS = 4;

/** Runs one transfer, again where the connection was lost. It reads its bytes anew each time. */
export async function withUploadRetry<Answer>(
  transfer: Transfer,
  { wait, log }: UploadRetryPorts,
  run: () => Promise<Answer>,
): Promise<Answer> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await run();
    } catch (failure) {
      if (attempt === MOST_ATTEMPTS || !isTransient(failure)) throw failure;
      const error = describeError(failure);
      log.warn('cloud.push.upload-retry', { ...transfer, attempt, maxAttempts: MOST_ATTEMPTS, error });
      await wait(attempt * 1000);
    }
  }
}

/** A refusal has no code: the same address would answer the same. */
function isTransient(failure: unknown): boolean {
  const { code } = recordOf(failure);
  return isConnectionCode(code) || code === 'ERR_SSL_PROTOCOL_ERROR';
}
