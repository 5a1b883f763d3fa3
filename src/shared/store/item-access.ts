import { accessTypeOf, grantLapses } from '../files/access-type';
import type { AccessType } from '../playback/prepared-slide';
import { isObject, type JsonRecord, numberOrNull, recordOf, textOrNull } from '../values/json';
import { resourceOf } from './resource';

/** What the customer may do with an item. */
export interface AccessAnswer {
  readonly hasAccess: boolean;
  /** Null where the service named none that is known. */
  readonly accessType: AccessType | null;
  /** It goes when their subscription ends. */
  readonly lapses: boolean;
  /** What they may do with each file, as the service sent it. */
  readonly files: readonly unknown[];
  /** The item is gone from the store. */
  readonly notFound: boolean;
  /** Why they may not, as the service sent it. */
  readonly reason: JsonRecord | null;
}

/** Stands for an item that the store no longer has. */
export const NOT_FOUND_ACCESS: AccessAnswer = {
  hasAccess: false,
  accessType: null,
  lapses: false,
  files: [],
  notFound: true,
  reason: { code: 'content-removed' },
};

/** Fails for an answer that speaks of no access: it is no refusal. */
export function normaliseAccessAnswer(body: unknown): AccessAnswer {
  const { has_access, access, files, reason } = resourceOf(body, 'access');
  const { type } = recordOf(access);
  return {
    hasAccess: has_access === true,
    accessType: accessTypeOf(type),
    lapses: grantLapses(type),
    files: Array.isArray(files) ? files : [],
    notFound: false,
    reason: isObject(reason) ? reason : null,
  };
}

export interface StreamEndpoint {
  readonly stream: string;
  /** Unix seconds. */
  readonly endpointsExpire: number | null;
}

/** Where a file's stream is asked for. */
export function findStreamEndpoint(answer: AccessAnswer, fileId: string): StreamEndpoint | null {
  const { endpoints, endpoints_expire } = grantOfFile(answer, fileId);
  const stream = textOrNull(recordOf(endpoints).stream);
  return stream === null ? null : { stream, endpointsExpire: numberOrNull(endpoints_expire) };
}

/** Where a file's download is asked for. */
export function findDownloadEndpoint(answer: AccessAnswer, fileId: string): string | null {
  return textOrNull(recordOf(grantOfFile(answer, fileId).endpoints).download);
}

function grantOfFile({ files }: AccessAnswer, fileId: string): JsonRecord {
  return recordOf(files.map(recordOf).find(({ id }) => id === fileId)?.access);
}
