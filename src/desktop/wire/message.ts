/**
 * Messages between the main process and the pages, as text. They are JSON, which is fastest, with a list beside it of
 * what JSON can't say: `Infinity`, `NaN`, `-0`, an absent entry of a list, and bytes.
 */
export type Message = readonly unknown[];

export function encodeMessage(message: Message): string {
  const specials: Special[] = [];
  collectSpecials(message, [], specials);
  if (specials.length === 0) return JSON.stringify(message);
  const hasBytes = specials.some(([kind]) => kind === 'bytes');
  const json = hasBytes ? JSON.stringify(message, withoutBytes) : JSON.stringify(message);
  return `{"specials":${JSON.stringify(specials)},"message":${json}}`;
}

export function decodeMessage(text: string): Message {
  const decoded: unknown = JSON.parse(text);
  if (Array.isArray(decoded)) return decoded;
  if (!isRecord(decoded) || !Array.isArray(decoded.message) || !Array.isArray(decoded.specials)) {
    throw new Error('Not a message');
  }
  for (const special of decoded.specials) restore(decoded.message, special);
  return decoded.message;
}

type Special = readonly [kind: string, path: readonly (string | number)[], bytes?: string];

/**
 * Adds what JSON can't carry in the value; an absent property stays absent by itself. It reads every state that is
 * pushed, so it makes nothing on its way but what it finds.
 */
function collectSpecials(value: object, path: (string | number)[], found: Special[]): void {
  if (Array.isArray(value)) {
    for (let index = 0; index < value.length; index += 1) {
      const entry: unknown = value[index];
      if (entry === undefined) found.push(['absent', [...path, index]]);
      else if (typeof entry === 'object' || typeof entry === 'number') collectFrom(entry, index, path, found);
    }
  } else {
    for (const key in value) {
      const entry: unknown = Reflect.get(value, key);
      if (typeof entry === 'object' || typeof entry === 'number') collectFrom(entry, key, path, found);
    }
  }
}

function collectFrom(entry: object | number | null, key: string | number, path: (string | number)[], found: Special[]) {
  if (entry === null) return;
  if (typeof entry === 'number') {
    if (Number.isFinite(entry) && !Object.is(entry, -0)) return;
    found.push([Object.is(entry, -0) ? '-0' : String(entry), [...path, key]]);
  } else if (isBytes(entry)) {
    found.push(['bytes', [...path, key], toBase64(entry)]);
  } else {
    path.push(key);
    collectSpecials(entry, path, found);
    path.pop();
  }
}

function restore(message: unknown[], special: unknown): void {
  if (!Array.isArray(special) || !Array.isArray(special[1])) return;
  const [kind, path, bytes]: unknown[] = special;
  let holder: unknown = message;
  const keys = Array.isArray(path) ? path : [];
  const last = keys.pop();
  for (const key of keys) holder = ownValue(holder, key);
  // A page could name a path that leads to a shared prototype.
  if (!isRecord(holder) || !Object.hasOwn(holder, last)) return;
  holder[last] = specialValue(kind, bytes);
}

function ownValue(holder: unknown, key: PropertyKey): unknown {
  return isRecord(holder) && Object.hasOwn(holder, key) ? Reflect.get(holder, key) : undefined;
}

function specialValue(kind: unknown, bytes: unknown): unknown {
  if (kind === 'absent') return undefined;
  return kind === 'bytes' ? fromBase64(String(bytes)) : Number(kind);
}

const isRecord = (value: unknown): value is Record<PropertyKey, unknown> => typeof value === 'object' && value !== null;

const isBytes = (value: unknown): value is ArrayBuffer | ArrayBufferView =>
  value instanceof ArrayBuffer || ArrayBuffer.isView(value);

function withoutBytes(this: unknown, key: string, value: unknown): unknown {
  // A Buffer has turned itself into a list of numbers before it gets here.
  return isBytes(ownValue(this, key)) ? null : value;
}

/** Both sides have these two functions, and neither has a faster one in common. */
function toBase64(value: ArrayBuffer | ArrayBufferView): string {
  const bytes = ArrayBuffer.isView(value)
    ? new Uint8Array(value.buffer, value.byteOffset, value.byteLength)
    : new Uint8Array(value);
  let characters = '';
  for (let start = 0; start < bytes.length; start += 0x8000) {
    characters += String.fromCharCode(...bytes.subarray(start, start + 0x8000));
  }
  return btoa(characters);
}

function fromBase64(text: string): Uint8Array {
  const characters = atob(text);
  const bytes = new Uint8Array(characters.length);
  for (let index = 0; index < bytes.length; index += 1) bytes[index] = characters.charCodeAt(index);
  return bytes;
}
