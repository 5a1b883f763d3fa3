import { type Log, reasonOf } from '../../shared/log';
import { statusOfRejection } from '../../shared/network/problem-detail';
import {
  type AccessAnswer,
  findStreamEndpoint,
  NOT_FOUND_ACCESS,
  normaliseAccessAnswer,
  type StreamEndpoint,
} from '../../shared/store/item-access';
import { isItemGone } from '../../shared/store/refusals';
import { attempt } from '../../shared/values/attempt';
import { recordOf } from '../../shared/values/json';
import { type DiagnosticsRequest, readPendingDiagnosticsRequest } from './diagnostics-request';

/** What the signed-in customer may do with the items of the store. */
export interface AccessService {
  /** Answers what was read within the last minutes, unless that is to be skipped. Rejects when the service can't be asked. */
  checkAccess(itemId: string, options?: { readonly skipCache?: boolean }): Promise<AccessAnswer>;
  /** What is being read still reaches whoever asked for it, and nobody else. */
  clearAccessCache(): void;
  /** Where a file streams from, asked anew; null when it may not, or doesn't stream. */
  getFreshStreamEndpoint(itemId: string, fileId: string): Promise<StreamEndpoint | null>;
}

export interface AccessPorts {
  readonly api: { request(path: string): Promise<unknown> };
  nowMs(): number;
  /** Support asks for this computer's diagnostics beside any of these answers. */
  onDiagnosticsRequest(request: DiagnosticsRequest): void;
  readonly log: Log;
}

const FRESH_FOR_MS = 5 * 60_000;

export function createAccessService({ api, nowMs, onDiagnosticsRequest, log }: AccessPorts): AccessService {
  let answers = new Map<string, { readonly answer: AccessAnswer; readonly readAtMs: number }>();
  let reads = new Map<string, Promise<AccessAnswer>>();

  async function read(itemId: string): Promise<AccessAnswer> {
    // The maps of now: a clear while the answer travels replaces them.
    const held = answers;
    try {
      const answer = normaliseAccessAnswer(await ask(itemId));
      held.set(itemId, { answer, readAtMs: nowMs() });
      return answer;
    } catch (failure) {
      const status = statusOfRejection(failure);
      if (isItemGone(failure)) {
        log.event('access.check.not-found', { itemId, status });
        return NOT_FOUND_ACCESS;
      }
      log.warn('access.check.failed', { itemId, status, reason: reasonOf(failure) });
      throw failure;
    }
  }

  async function ask(itemId: string): Promise<unknown> {
    try {
      const body = await api.request(`/v2/me/access/${encodeURIComponent(itemId)}`);
      passOnDiagnostics(body);
      return body;
    } catch (failure) {
      if (statusOfRejection(failure) === 404) passOnDiagnostics(recordOf(failure).problemDetail);
      throw failure;
    }
  }

  function passOnDiagnostics(body: unknown): void {
    const request = readPendingDiagnosticsRequest(body);
    if (request) attempt(() => onDiagnosticsRequest(request), undefined);
  }

  function shared(itemId: string): Promise<AccessAnswer> {
    const running = reads;
    const started = read(itemId).finally(() => running.delete(itemId));
    running.set(itemId, started);
    return started;
  }

  const checkAccess: AccessService['checkAccess'] = async (itemId, { skipCache = false } = {}) => {
    if (skipCache) return read(itemId);
    const known = answers.get(itemId);
    if (known && nowMs() - known.readAtMs < FRESH_FOR_MS) return known.answer;
    return reads.get(itemId) ?? shared(itemId);
  };

  return {
    checkAccess,
    clearAccessCache() {
      answers = new Map();
      reads = new Map();
    },
    async getFreshStreamEndpoint(itemId, fileId) {
      const answer = await checkAccess(itemId, { skipCache: true });
      return answer.hasAccess ? findStreamEndpoint(answer, fileId) : null;
    },
  };
}
