import { isObject, type JsonRecord } from '../../shared/values/json';
import type { ApiRequest } from '../utils/http';

/** The API for modules that take its data and handle a refusal as a failure: read as data, it would lack the expected fields. */
export interface ApiPort {
  /** Answers the data, null when there is none; rejects with an `ApiFailure`. */
  request(path: string, options?: { readonly method?: string; readonly body?: unknown }): Promise<unknown>;
}

export interface ApiFailure extends Error {
  /** 0 when no answer came. */
  readonly statusCode: number;
  /** Why none came, or what the refusal calls itself. */
  readonly code: string | undefined;
  readonly problemDetail?: JsonRecord;
}

/** With a prefix, for the part of the API whose paths all begin alike; without one, whole addresses may be asked too. */
export function createApiPort(apiRequest: ApiRequest, prefix = ''): ApiPort {
  return {
    async request(path, { method = 'GET', body } = {}) {
      const url = prefix === '' || path.startsWith('/') ? prefix + path : `${prefix}/${path}`;
      const answer = await apiRequest({ url, method, ...(body === undefined ? {} : { body }) });
      if (answer.success) return answer.data ?? null;
      const { error, status, data, code } = answer;
      const failure: ApiFailure = Object.assign(
        new Error(error ?? `HTTP ${status}`),
        { statusCode: status, code },
        isObject(data) ? { problemDetail: data } : {},
      );
      throw failure;
    },
  };
}
