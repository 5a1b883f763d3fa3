import type { ArmTimer, HttpResponse } from './http-client';

/** Why a file wasn't served, in the server's own words. */
export interface TransferRefusal extends Error {
  readonly statusCode: number;
  readonly url: string;
  readonly responseBody: string;
  readonly responseTruncated: boolean;
}

const MAX_BODY_BYTES = 16_384;
const READ_WITHIN_MS = 10_000;

/** Reads no more of the answer than a reason needs, and for no longer; rejects when the answer breaks off. */
export async function refusalOf(
  { status, body }: HttpResponse,
  url: string,
  after: ArmTimer,
): Promise<TransferRefusal> {
  let kept = Buffer.alloc(0);
  async function read(): Promise<void> {
    for await (const chunk of body) {
      kept = Buffer.concat([kept, Buffer.from(chunk)]);
      if (kept.length >= MAX_BODY_BYTES) return;
    }
  }
  await new Promise<void>((resolve, reject) => {
    const stop = after(READ_WITHIN_MS, resolve);
    void read().then(resolve, reject).finally(stop);
  });
  return Object.assign(new Error(`Server returned ${status}`), {
    statusCode: status,
    url,
    responseBody: kept.subarray(0, MAX_BODY_BYTES).toString('utf8').trim(),
    responseTruncated: kept.length >= MAX_BODY_BYTES,
  });
}
