import { isObject, recordOf, textOrNull } from '../../../../../shared/values/json';
import type { DownloadAlert } from './queue-state';

/** What the service says of a refused download; null when it says nothing that could be shown. */
export function alertOf(problem: unknown): DownloadAlert | null {
  if (!isObject(problem)) return null;
  const title = textOrNull(problem.title);
  const detail = textOrNull(problem.detail);
  if (!title && !detail) return null;
  const action = recordOf(problem.action);
  const url = textOrNull(action.url);
  return {
    type: textOrNull(problem.type),
    title,
    detail,
    action: url ? { url, title: textOrNull(action.title), description: textOrNull(action.description) } : null,
  };
}
