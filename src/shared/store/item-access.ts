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

/** Before anything is known of an item. */
export const NO_ITEM_ACCESS: AccessAnswer = {
  hasAccess: false,
  accessType: null,
  lapses: false,
  files: [],
  notFound: false,
  reason: null,
};

/** Fails for an answer that speaks of no access: it is no refusal. */
export const normaliseAccessAnswer = (body: unknown): AccessAnswer => readAccess(resourceOf(body, 'access'));

/** The same as the windows are told it, and as an item's content carries it. An item that they may not have grants nothing. */
export function decodeItemAccess(body: unknown): AccessAnswer {
  const answer = readAccess(recordOf(body));
  return answer.hasAccess ? answer : { ...NO_ITEM_ACCESS, reason: answer.reason };
}

function readAccess({ has_access, access, files, reason }: JsonRecord): AccessAnswer {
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
  const { endpoints, endpoints_expire } = recordOf(fileGrantOf(answer, fileId));
  const stream = textOrNull(recordOf(endpoints).stream);
  return stream === null ? null : { stream, endpointsExpire: numberOrNull(endpoints_expire) };
}

/** Where a file's download is asked for. */
export function findDownloadEndpoint(answer: AccessAnswer, fileId: string): string | null {
  return textOrNull(recordOf(recordOf(fileGrantOf(answer, fileId)).endpoints).download);
}

/** What they may do with a file, as the service sent it; null where it says nothing of the file. */
export function fileGrantOf({ files }: Pick<AccessAnswer, 'files'>, fileId: string): JsonRecord | null {
  const access = files.map(recordOf).find(({ id }) => id === fileId)?.access;
  return isObject(access) ? access : null;
}

/** Whether they may keep the file on this computer: the download queue passes over any other without a word. */
export function grantAllowsDownload(grant: unknown): boolean {
  const { permissions } = recordOf(grant);
  return Array.isArray(permissions) && permissions.includes('download');
}
