import type { IncomingHttpHeaders } from 'node:http';
import type { Readable } from 'node:stream';

/** A request, as those who answer it read it. */
export interface Asked {
  readonly path: string;
  readonly query: URLSearchParams;
  /** What stands in the address where its route has a name. */
  readonly parts: Readonly<Record<string, string>>;
  readonly headers: IncomingHttpHeaders;
  readonly body: Readable;
}

export const part = ({ parts }: Asked, name: string): string => parts[name] ?? '';

/** All of a body, or null when it is longer than that. */
export async function readBytes({ body }: Pick<Asked, 'body'>, mostBytes: number): Promise<Buffer | null> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of body) {
    size += chunk.length;
    if (size <= mostBytes) chunks.push(chunk);
  }
  return size <= mostBytes ? Buffer.concat(chunks) : null;
}

const MOST_JSON_BYTES = 16 * 1024 * 1024;

/** The members of a JSON body; one that can't be read has none. */
export async function readMembers(asked: Pick<Asked, 'body'>): Promise<Readonly<Record<string, unknown>>> {
  const bytes = await readBytes(asked, MOST_JSON_BYTES);
  try {
    return membersOf(JSON.parse(bytes?.toString('utf8') ?? ''));
  } catch {
    return {};
  }
}

export async function readForm(asked: Pick<Asked, 'body'>): Promise<URLSearchParams> {
  const bytes = await readBytes(asked, 64 * 1024);
  return new URLSearchParams(bytes?.toString('utf8'));
}

/** A record's members; anything else has none. */
export function membersOf(value: unknown): Readonly<Record<string, unknown>> {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? { ...value } : {};
}

export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

export const textsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((one) => typeof one === 'string') : [];
