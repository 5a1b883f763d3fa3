import { isObject, numberOrNull, recordOf } from '../values/json';

/** Why the service refused, in words for the customer. */
export interface ProblemDetail {
  readonly type: string;
  readonly title: string;
  readonly detail: string;
  readonly status?: number;
  /** What the customer can do about it. */
  readonly action?: ProblemAction | null;
}

export interface ProblemAction {
  readonly url?: string;
  readonly title?: string;
  readonly description?: string;
}

/** The service's own origin. The types below are built and compared with it, whichever environment is asked. */
export const SERVICE_API_ORIGIN = 'https://api.lumaret.example';

export const problemType = (code: string): string => `${SERVICE_API_ORIGIN}/errors/${code}`;

/** The word by which the service's refusals are told apart: what follows "/errors/" at the end of a problem's `type`. */
export function extractProblemDetailCode(type: unknown): string | null {
  if (typeof type !== 'string') return null;
  return /\/errors\/([a-z_][a-z0-9_-]*)\/?$/i.exec(type)?.[1] ?? null;
}

/** What the service says in words of a request that it refused; null for any other failure. */
export function problemDetailOfRejection(failure: unknown): ProblemDetail | null {
  const { problemDetail } = recordOf(failure);
  return isProblemDetail(problemDetail) ? problemDetail : null;
}

/** The HTTP status of a failed request, 0 when no answer came; null for any other failure. */
export const statusOfRejection = (failure: unknown): number | null => numberOrNull(recordOf(failure).statusCode);

const isProblemDetail = (body: unknown): body is ProblemDetail =>
  isObject(body) && [body.type, body.title, body.detail].every((text) => typeof text === 'string');
