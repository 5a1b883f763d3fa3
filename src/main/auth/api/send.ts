import type { ApiRequestParams, ApiResponse } from '../../../shared/ipc/auth';
import { reasonOf } from '../../../shared/log';
import { strangerAnswer } from '../../../shared/network/failure-codes';
import { recordOf, textOrNull } from '../../../shared/values/json';
import type { HttpAnswer, HttpRequest } from '../../utils/http';
import { serviceAnswerOf } from '../../utils/service-answer';
import { type ApiTarget, resolveApiUrl } from './api-url';

export interface SendPorts {
  readonly http: HttpRequest;
  appVersion(): string;
  /** The one word by which the service knows this client, on every operating system. */
  readonly platform: string;
  getDeviceId(): string;
  /** Whether this version is too old to talk to the service. */
  isUpdateRequired(): boolean;
}

/** One request with the given token: no refresh, no second try. It never rejects, since its answers go to the windows. */
export type Send = (target: ApiTarget, params: ApiRequestParams, token: string) => Promise<ApiResponse>;

export const UPDATE_REQUIRED: ApiResponse = {
  success: false,
  status: 0,
  data: null,
  error: 'Update required — API calls blocked',
};

const METHODS_WITH_BODY = ['POST', 'PUT', 'PATCH', 'DELETE'];

export function createTargetedRequest({ http, appVersion, platform, getDeviceId, isUpdateRequired }: SendPorts): Send {
  return async ({ url, onApiOrigin }, { method = 'GET', body }, token) => {
    if (isUpdateRequired()) return UPDATE_REQUIRED;
    const hasBody = METHODS_WITH_BODY.includes(method) && body !== undefined && body !== null;
    const headers = {
      ...(onApiOrigin ? { Authorization: `Bearer ${token}`, 'X-Device-Id': getDeviceId() } : {}),
      Accept: 'application/json',
      'X-App-Version': appVersion(),
      'X-App-Platform': platform,
      ...(hasBody ? { 'Content-Type': 'application/json' } : {}),
    };
    try {
      return readAnswer(await http(url, { method, headers, ...(hasBody ? { body: JSON.stringify(body) } : {}) }));
    } catch (failure) {
      const code = textOrNull(recordOf(failure).code);
      return { success: false, status: 0, data: null, error: reasonOf(failure), ...(code && { code }) };
    }
  };
}

/** Asks with a token that isn't the session's yet: whom does it belong to? */
export function createBearerRequest(ports: SendPorts & { apiBaseUrl(): string | null }) {
  const send = createTargetedRequest(ports);
  return (params: ApiRequestParams, token: string): Promise<ApiResponse> =>
    send(resolveApiUrl(params.url, ports.apiBaseUrl()), params, token);
}

/** Only the service's own answers have a status. */
function readAnswer(answer: HttpAnswer): ApiResponse {
  const { statusCode: status } = answer;
  const data = serviceAnswerOf(answer);
  // It gives a reason for what it refuses, except for a token that has run out.
  const isSilent = data === null && status >= 400 && status !== 401;
  if (data === undefined || isSilent) {
    const code = strangerAnswer(status);
    return { success: false, status: 0, data: null, error: code, code };
  }
  return { success: status >= 200 && status < 300, status, data };
}
