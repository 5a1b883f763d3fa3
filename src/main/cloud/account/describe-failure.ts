import { extractProblemDetailCode, statusOfRejection } from '../../../shared/network/problem-detail';
import { nonEmptyString, recordOf, textOrNull } from '../../../shared/values/json';

/** What support needs to tell one failure of the account from another. */
export function describeError(failure: unknown): string {
  const { code, message } = recordOf(failure);
  const status = statusOfRejection(failure);
  const facts = [status ? `HTTP ${status}` : null, code, message].filter(nonEmptyString);
  return facts.length > 0 ? [...new Set(facts)].join(' ') : `unknown error (${typeof failure})`;
}

/** The word by which the service tells one refusal from another; they share their statuses. */
export const problemCodeOf = (failure: unknown): string | null => extractProblemDetailCode(problemOf(failure).type);

/** The service's own words for the customer. */
export const problemDetailOf = (failure: unknown): string | null => textOrNull(problemOf(failure).detail);

/** The session may not ask this of the account. Only the service itself says so: storage refuses an old address alike. */
export const lacksPermission = (failure: unknown): boolean => statusOfRejection(failure) === 403;

const problemOf = (failure: unknown) => recordOf(recordOf(failure).problemDetail);
