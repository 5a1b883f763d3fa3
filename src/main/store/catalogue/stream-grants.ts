import type { StreamUrlAnswer, StreamUrlRequest } from '../../../shared/ipc/catalogue';
import { type Log, reasonOf } from '../../../shared/log';
import { statusOfRejection } from '../../../shared/network/problem-detail';
import { grantFromAnswer } from '../../../shared/store/grant';
import type { StreamEndpoint } from '../../../shared/store/item-access';

/** Turns the endpoint of a stream into an address that plays. It never rejects. */
export type GetStreamUrl = (request: StreamUrlRequest) => Promise<StreamUrlAnswer>;

export interface StreamGrantPorts {
  /** Takes an endpoint as a path or as a whole address. */
  readonly api: { request(endpoint: string): Promise<unknown> };
  readonly access: { getFreshStreamEndpoint(itemId: string, fileId: string): Promise<StreamEndpoint | null> };
  sameEndpoint(a: string, b: string): boolean;
  nowMs(): number;
  readonly log: Log;
}

/** An endpoint that ends so soon might end while it is asked. */
const RENEWED_BEFORE_SEC = 300;

export function createStreamGrants({ api, access, sameEndpoint, nowMs, log }: StreamGrantPorts): GetStreamUrl {
  async function serve(endpoint: string): Promise<StreamUrlAnswer> {
    const { id, url, expiresAt, reportPlayback } = grantFromAnswer(await api.request(endpoint));
    if (url === null) throw new Error('Failed to get stream URL from API');
    return { serveId: id ?? '', streamUrl: url, expiresAt, reportPlayback };
  }

  return async ({ streamEndpoint, itemId, fileId, endpointsExpire }) => {
    const renew = itemId && fileId ? () => access.getFreshStreamEndpoint(itemId, fileId) : null;
    let failure: unknown;
    let endpoint = streamEndpoint;

    const secondsToExpiry = (endpointsExpire ?? Number.POSITIVE_INFINITY) - Math.floor(nowMs() / 1000);
    if (renew && secondsToExpiry < RENEWED_BEFORE_SEC) {
      try {
        const fresh = await renew();
        if (fresh) {
          endpoint = fresh.stream;
          const expired = secondsToExpiry <= 0;
          log.event('stream.grant.reminted', { fileId, secondsToExpiry, endpointsExpire, expired });
        }
      } catch (refusal) {
        log.warn('stream.grant.remint-failed', { fileId, reason: reasonOf(refusal) });
      }
    }

    try {
      return await serve(endpoint);
    } catch (refusal) {
      failure = refusal;
    }
    if (renew && statusOfRejection(failure) === 403) {
      log.warn('stream.serve.403', { fileId });
      const fresh = await renew().catch(() => null);
      if (fresh && !sameEndpoint(fresh.stream, endpoint)) {
        try {
          const answer = await serve(fresh.stream);
          log.event('stream.serve.recovered', { fileId });
          return answer;
        } catch (refusal) {
          failure = refusal;
          log.warn('stream.serve.retry-failed', { fileId });
        }
      }
    }
    const [message, statusCode] = [reasonOf(failure), statusOfRejection(failure)];
    log.warn('stream.serve.failed', { fileId, status: statusCode, canRemint: renew !== null, reason: message });
    return { streamError: { message, statusCode } };
  };
}
