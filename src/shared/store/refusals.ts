import { CONTENT_REMOVED_COPY } from '../customer-copy/files';
import {
  extractProblemDetailCode,
  type ProblemAction,
  type ProblemDetail,
  problemType,
  statusOfRejection,
} from '../network/problem-detail';
import { isObject, type JsonRecord, recordOf, textOrNull } from '../values/json';

const CONTENT_REMOVED_TYPE = problemType('content-removed');

/** What the seller has withdrawn. */
export type RemovedScope = 'item' | 'file';

const REMOVED: Record<RemovedScope, Pick<ProblemDetail, 'title' | 'detail'>> = {
  item: { title: CONTENT_REMOVED_COPY.itemTitle, detail: CONTENT_REMOVED_COPY.itemDetail },
  file: { title: CONTENT_REMOVED_COPY.fileTitle, detail: CONTENT_REMOVED_COPY.fileDetail },
};

/** The seller has withdrawn it; the service's own words take the place of ours. */
export function buildContentRemovedProblem(scope: RemovedScope, words: JsonRecord | null = null): ProblemDetail {
  const { title, detail } = REMOVED[scope];
  return {
    type: CONTENT_REMOVED_TYPE,
    title: textOrNull(words?.title) ?? title,
    status: 404,
    detail: textOrNull(words?.description) ?? detail,
  };
}

/** Whether asking again is in vain. */
export const isContentRemovedProblem = (problem: ProblemDetail | null): boolean =>
  problem !== null && (problem.type === CONTENT_REMOVED_TYPE || saysGone(problem.status ?? null, problem.type));

/** Whether a request failed since the service has the item no longer. */
export function isItemGone(failure: unknown): boolean {
  return saysGone(statusOfRejection(failure), recordOf(recordOf(failure).problemDetail).type);
}

/** Anything on the way may answer so too, but only the service names its refusals; and what is withdrawn stays so. */
const saysGone = (status: number | null, type: unknown): boolean =>
  (status === 404 || status === 410) && extractProblemDetailCode(type) !== null;

/** Why the customer may not have an item, from the reason that the service gave; null where it gave none. */
export function accessDeniedProblem(reason: JsonRecord | null): ProblemDetail | null {
  if (!reason) return null;
  const description = textOrNull(reason.description);
  return {
    type: problemType(textOrNull(reason.code) ?? 'access-denied'),
    title: textOrNull(reason.title) ?? 'Access Denied',
    status: 403,
    detail: description ?? 'You do not have access to this content.',
    ...(isObject(reason.action) ? { action: actionOf(reason.action, description) } : {}),
  };
}

function actionOf(action: JsonRecord, otherwise: string | null): ProblemAction {
  const words = { url: action.url, title: action.title, description: textOrNull(action.description) ?? otherwise };
  return Object.fromEntries(Object.entries(words).filter(([, text]) => textOrNull(text) !== null));
}
