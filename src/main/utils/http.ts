import type { ApiRequestParams, ApiResponse } from '../../shared/ipc/auth';

/** One HTTPS request of the main process. Any HTTP status is an answer; it rejects with an `HttpError` when none arrives. */
export type HttpRequest = (url: string, options?: HttpOptions) => Promise<HttpAnswer>;

export interface HttpOptions {
  /** "GET" when absent. */
  readonly method?: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string | Uint8Array | UploadSource;
  /** The longest silence, 15 seconds when absent. What is sent and what arrives both end it. */
  readonly timeoutMs?: number;
  /** Called with 0 first, and with the total at the latest when the answer comes. */
  readonly onUploadProgress?: (sent: number, total: number) => void;
}

/** A body that is read while it is sent, so that a large file is never held. */
export interface UploadSource {
  readonly size: number;
  open(): AsyncIterable<Uint8Array>;
}

export interface HttpAnswer {
  /** A redirect is answered too, and not followed: a token never reaches another server. */
  readonly statusCode: number;
  /** Names in lower case; none for a redirect. */
  readonly headers: Readonly<Record<string, string>>;
  readonly body: string;
}

export interface HttpError extends Error {
  /** For example "ENOTFOUND"; "ERR_TIMED_OUT" after too long a silence. */
  readonly code?: string;
  /** How many addresses of each kind the host has; absent when its name wasn't resolved. */
  readonly families?: AddressFamilies;
}

export interface AddressFamilies {
  readonly ipv4: number;
  readonly ipv6: number;
}

/** One request to the brand's API with the session's token; never rejects. */
export type ApiRequest = (params: ApiRequestParams) => Promise<ApiResponse>;
