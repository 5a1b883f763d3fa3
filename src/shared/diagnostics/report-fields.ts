/** What a customer writes into a report to support: the window judges it before it is sent, the main process as it stores it. */
export interface ReportFields {
  readonly message: string;
  /** Another address for the reply than the account's. */
  readonly replyTo?: string;
}

/** The message without the empty space round it, its line breaks made one kind; null when nothing is left. */
export function diagnosticsDescription(message: string): string | null {
  return trimEdges(message.replace(/\r\n?/g, '\n'));
}

/** The address without the empty space round it; null when nothing is left. */
export const diagnosticsReplyTo = (replyTo: string): string | null => trimEdges(replyTo);

/** No address is one too: the reply then goes to the account's. */
export function isDiagnosticsReplyToUsable(replyTo: string): boolean {
  const address = diagnosticsReplyTo(replyTo);
  return address === null || ADDRESS.test(address);
}

export const canSendDiagnosticsReport = ({ message, replyTo = '' }: ReportFields): boolean =>
  diagnosticsDescription(message) !== null && isDiagnosticsReplyToUsable(replyTo);

const ADDRESS = /^[^\p{White_Space}@]+@[^\p{White_Space}@]+\.[^\p{White_Space}@]+$/u;

/** Spelled out: `trim` would also take a byte order mark, and leave the "next line" of older systems. */
const EDGE = /[\p{Zs}\t\n\v\f\r\u0085\u2028\u2029]/u;

/** The text without the empty space round it; null when nothing is left. */
export function trimEdges(text: string): string | null {
  let [start, end] = [0, text.length];
  while (start < end && EDGE.test(text.charAt(start))) start += 1;
  while (end > start && EDGE.test(text.charAt(end - 1))) end -= 1;
  return text.slice(start, end) || null;
}
