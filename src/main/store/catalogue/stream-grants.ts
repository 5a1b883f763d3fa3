/*
 * Asks an endpoint for the address that plays a stream, and renews the endpoint at two points.
 * Before the request, `lastingEndpoint` swaps one that ends soon; after a 403, `serveAnother`
 * fetches a fresh one and tries once more. Both need the ids of the item and the file. Whatever
 * still fails is logged and answered as `streamError`.
 */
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
  /**
   * The same endpoint may be written as a path or as a whole address, so comparing is left to the
   * port.
   */
  sameEndpoint(a: string, b: string): boolean;
  nowMs(): number;
  readonly log: Log;
}

type RenewEndpoint = () => Promise<StreamEndpoint | null>;

/** An endpoint that ends so soon might end while it is asked. */
const RENEWED_BEFORE_SEC = 300;

export function createStreamGrants({ api, access, sameEndpoint, nowMs, log }: StreamGrantPorts): GetStreamUrl {
  async function serve(endpoint: string): Promise<StreamUrlAnswer> {
    const { id, url, expiresAt, reportPlayback } = grantFromAnswer(await api.request(endpoint));
    // An answer without an address counts as a failure, so that a `streamUrl` is never null.
    if (url === null) throw new Error('Failed to get stream URL from API');
    return { serveId: id ?? '', streamUrl: url, expiresAt, reportPlayback };
  }

  /** The endpoint as it was named, or a fresh one where that ends soon. */
  async function lastingEndpoint(
    { streamEndpoint, fileId, endpointsExpire }: StreamUrlRequest,
    renew: RenewEndpoint,
  ): Promise<string> {
    // An endpoint with no known end counts as lasting forever and is renewed only after a refusal.
    // The end is in seconds and the clock in milliseconds. At 1000 s, an end at 1299 leaves 299
    // and is renewed; 1300 is kept.
    const secondsToExpiry = (endpointsExpire ?? Number.POSITIVE_INFINITY) - Math.floor(nowMs() / 1000);
    if (secondsToExpiry >= RENEWED_BEFORE_SEC) return streamEndpoint;
    try {
      const fresh = await renew();
      // Neither a missing renewal nor a failed one stops the stream: the old endpoint is still
      // tried, and a 403 on it leads to a second attempt at renewal.
      if (!fresh) return streamEndpoint;
      const expired = secondsToExpiry <= 0;
      log.event('stream.grant.reminted', { fileId, secondsToExpiry, endpointsExpire, expired });
      return fresh.stream;
    } catch (refusal) {
      log.warn('stream.grant.remint-failed', { fileId, reason: reasonOf(refusal) });
      return streamEndpoint;
    }
  }

  /** For an endpoint that was refused before its time; without another one, the refusal stands. */
  async function serveAnother(
    { endpoint, refusal }: { readonly endpoint: string; readonly refusal: unknown },
    renew: RenewEndpoint,
    fileId: StreamUrlRequest['fileId'],
  ): Promise<StreamUrlAnswer> {
    log.warn('stream.serve.403', { fileId });
    // A failed renewal is dropped here so that the caller gets the first refusal, which is what
    // went wrong with the stream.
    const fresh = await renew().catch(() => null);
    // Asking the same endpoint again would only repeat the refusal.
    if (!fresh || sameEndpoint(fresh.stream, endpoint)) throw refusal;
    try {
      const answer = await serve(fresh.stream);
      log.event('stream.serve.recovered', { fileId });
      return answer;
    } catch (failure) {
      log.warn('stream.serve.retry-failed', { fileId });
      throw failure;
    }
  }

  return async (request) => {
    const { streamEndpoint, itemId, fileId } = request;
    // Null without both ids. The endpoint is then asked as it is, even past its end, and a 403 is
    // final.
    const renew = itemId && fileId ? () => access.getFreshStreamEndpoint(itemId, fileId) : null;
    const endpoint = renew ? await lastingEndpoint(request, renew) : streamEndpoint;
    try {
      // This inner catch deals with the first request alone. What `serveAnother` throws goes on to
      // the outer catch, so there is no third request.
      return await serve(endpoint).catch((refusal) => {
        if (!renew || statusOfRejection(refusal) !== 403) throw refusal;
        return serveAnother({ endpoint, refusal }, renew, fileId);
      });
    } catch (failure) {
      const [message, statusCode] = [reasonOf(failure), statusOfRejection(failure)];
      log.warn('stream.serve.failed', { fileId, status: statusCode, canRemint: renew !== null, reason: message });
      return { streamError: { message, statusCode } };
    }
  };
}
