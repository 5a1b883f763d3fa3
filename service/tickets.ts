import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';

/** Texts that only this service can have written: tokens, codes and addresses that run out. */
export interface Tickets {
  issue(use: string, value: string, lifeSec: number): string;
  /** What a ticket for this use holds; null for any other text, and after its time. */
  read(use: string, ticket: string): string | null;
}

export function createTickets(key: string, nowMs: () => number): Tickets {
  const sign = (text: string) => createHmac('sha256', key).update(text).digest('base64url');
  return {
    issue(use, value, lifeSec) {
      const endsMs = Math.round(nowMs() + lifeSec * 1000);
      // No two are alike, so that each can be used up by itself.
      const parts = [use, value, endsMs, randomBytes(6).toString('base64url')];
      const text = Buffer.from(JSON.stringify(parts)).toString('base64url');
      return `${text}.${sign(text)}`;
    },
    read(use, ticket) {
      const [text = '', signature = ''] = ticket.split('.');
      const wanted = Buffer.from(sign(text));
      const given = Buffer.from(signature);
      if (given.length !== wanted.length || !timingSafeEqual(given, wanted)) return null;
      const [madeFor, value, endsMs]: [string, string, number] = JSON.parse(Buffer.from(text, 'base64url').toString());
      return madeFor === use && nowMs() < endsMs ? value : null;
    },
  };
}
