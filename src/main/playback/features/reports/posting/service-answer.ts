import { isObject, numberOrNull, recordOf } from '../../../../../shared/values/json';
import type { ReportEvent } from './report-events';

/** What the service says of a batch that it took: it judges each report by itself. */
export interface ReportAnswer {
  readonly accepted: number | null;
  readonly rejected: number | null;
  readonly rejections: readonly Rejection[];
}

interface Rejection {
  /** Of the report, as it was sent; empty when the service names none. */
  readonly id: string;
  readonly code: string;
}

/** How many reports of an event were refused for one reason. */
export interface RejectionSummary {
  readonly event: string;
  readonly code: string;
  readonly count: number;
}

/** An answer that can't be read says nothing: the batch has arrived all the same. */
export function readReportAnswer(data: unknown): ReportAnswer {
  const answer = recordOf(data);
  const body = isObject(answer.data) ? answer.data : answer;
  const errors = Array.isArray(body.errors) ? body.errors.map(recordOf) : [];
  return {
    accepted: numberOrNull(body.accepted),
    rejected: numberOrNull(body.rejected),
    rejections: errors.flatMap(({ id, error }) =>
      typeof error === 'string' ? { id: typeof id === 'string' ? id : '', code: error } : [],
    ),
  };
}

/** In the order in which they first occur. */
export function summariseRejections(
  { rejections }: ReportAnswer,
  sent: readonly Pick<ReportEvent, 'id' | 'event'>[],
  most = 5,
): RejectionSummary[] {
  const summaries = new Map<string, RejectionSummary>();
  for (const { id, code } of rejections) {
    const event = eventNamed(id, sent);
    const key = JSON.stringify([event, code]);
    summaries.set(key, { event, code, count: (summaries.get(key)?.count ?? 0) + 1 });
  }
  return [...summaries.values()].slice(0, most);
}

/** All events of one play have its id. */
function eventNamed(id: string, sent: readonly Pick<ReportEvent, 'id' | 'event'>[]): string {
  const [event = 'unknown', ...others] = new Set(sent.filter((one) => one.id === id).map((one) => one.event));
  return others.length > 0 ? 'several' : event;
}
