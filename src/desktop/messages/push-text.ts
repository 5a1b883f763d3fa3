import { encodeMessage } from '../wire/message';

/** Of frozen objects; null for one that holds more than plain JSON can say. */
const texts = new WeakMap<object, string | null>();

/**
 * The text of a push. A frozen part of the payload counts as unchanging all the way down, and is put into text once:
 * what is on air goes out ten times a second.
 */
export function pushText(channel: string, payload: unknown): string {
  const lasting: string[] = [];
  const changing: [string, unknown][] = [];
  for (const [key, part] of isPlain(payload) ? Object.entries(payload) : []) {
    const text = frozenText(part);
    if (text === null) changing.push([key, part]);
    else lasting.push(`${JSON.stringify(key)}:${text}`);
  }
  if (lasting.length === 0) return encodeMessage(['push', channel, payload]);

  const message = encodeMessage(['push', channel, Object.fromEntries(changing)]);
  const end = message.lastIndexOf('}]');
  const between = message[end - 1] === '{' ? '' : ',';
  return message.slice(0, end) + between + lasting.join() + message.slice(end);
}

function frozenText(part: unknown): string | null {
  if (typeof part !== 'object' || part === null || !Object.isFrozen(part)) return null;
  let text = texts.get(part);
  if (text === undefined) {
    const message = encodeMessage([part]);
    text = message.startsWith('[') ? message.slice(1, -1) : null;
    texts.set(part, text);
  }
  return text;
}

function isPlain(payload: unknown): payload is object {
  return typeof payload === 'object' && payload !== null && Object.getPrototypeOf(payload) === Object.prototype;
}
