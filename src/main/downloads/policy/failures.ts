import { CONNECTION_CODES, FOREIGN_ANSWER, SERVICE_DOWN } from '../../../shared/network/failure-codes';
import { extractProblemDetailCode, type ProblemDetail } from '../../../shared/network/problem-detail';
import { isContentRemovedProblem } from '../../../shared/store/refusals';
import { DownloadError } from './download-error';

export interface ClassifiedFailure {
  readonly willRetry: boolean;
  /** The seller has withdrawn the file or its item. */
  readonly contentRemoved: boolean;
}

/** Decides for one file alone: whatever the answer, the others go on. */
export function classifyFailure(failure: unknown, retryCount: number, maxRetries: number): ClassifiedFailure {
  const { problemDetail, final } = downloadErrorOf(failure);
  const contentRemoved = isContentRemovedProblem(problemDetail);
  // With an action, the service asks the customer to do something first.
  const isActionable = Boolean(problemDetail?.action);
  return { willRetry: retryCount < maxRetries && !final && !contentRemoved && !isActionable, contentRemoved };
}

export function downloadErrorOf(failure: unknown): Pick<DownloadError, 'problemDetail' | 'final'> {
  return failure instanceof DownloadError ? failure : { problemDetail: null, final: false };
}

/** Stored messages are read against these names, so they stay as they are. */
const NETWORK_ERROR_PATTERNS = [
  'aborted',
  'socket hang up',
  'Download idle for',
  'Response aborted',
  'Download incomplete',
  ...CONNECTION_CODES,
  FOREIGN_ANSWER,
  SERVICE_DOWN,
  // Both were stored as the sentences that customers read then.
  'This network answers in place of the online service.',
  "The online service can't answer right now.",
];

/** Whether a file failed for the network, so that its return may bring the file. */
export function isNetworkErrorMessage(message: string | null): boolean {
  return message !== null && NETWORK_ERROR_PATTERNS.some((pattern) => message.includes(pattern));
}

/** A short word for the field log: neither the service's sentences nor a path may reach it. */
export function failureReasonCode(message: string, problemDetail: ProblemDetail | null): string {
  if (problemDetail) return extractProblemDetailCode(problemDetail.type) ?? 'untyped-problem';
  const code = /\b(?:E[A-Z]{3,}|ERR_[A-Z_]+)\b/.exec(message)?.[0];
  if (code) return code;
  const status = /\bHTTP (\d{3})/.exec(message)?.[1];
  if (status) return `http-${status}`;
  return isNetworkErrorMessage(message) ? 'network' : 'unexplained';
}
