/** A message of the D-Bus protocol, as far as a client needs it: it sends calls and reads replies, errors and signals. */
export interface BusMessage {
  /**
   * A type number that `types` doesn't know is read as 'call' too.
   */
  readonly type: 'reply' | 'error' | 'signal' | 'call';
  /** The number of the call that a reply or an error answers. */
  readonly replyTo: number;
  /**
   * Empty where the message has no such field, as is `errorName`; `replyTo` is then 0.
   */
  readonly interface: string;
  readonly member: string;
  readonly errorName: string;
  readonly values: readonly unknown[];
}

export interface BusCall {
  readonly destination: string;
  readonly path: string;
  readonly interface: string;
  readonly member: string;
  /** Texts and unsigned numbers. */
  readonly args?: readonly (string | number)[];
}

const types = { 1: 'call', 2: 'reply', 3: 'error', 4: 'signal' } as const;
/**
 * A name's place is the field's code on the wire, for instance 8 for the signature, so the order
 * must stay.
 */
const fieldNames = ['', 'path', 'interface', 'member', 'errorName', 'replyTo', 'destination', 'sender', 'signature'];
/**
 * Four single bytes and three numbers of four bytes: the body's size, the serial and the size of
 * the fields.
 */
const HEADER_SIZE = 16;

export function encodeCall(serial: number, call: BusCall): Buffer {
  const { args = [] } = call;
  // Body and fields are written apart, because their sizes come before them. Each pads from its
  // own start, which is right only because both begin at a multiple of 8 in the message.
  const body = createWriter();
  for (const value of args) {
    if (typeof value === 'string') body.text(value);
    else body.number(value);
  }
  const signature = args.map((value) => (typeof value === 'string' ? 's' : 'u')).join('');
  const fields = createWriter();
  const addField = (name: string, type: string, value: string) => {
    fields.align(8);
    fields.bytes([fieldNames.indexOf(name)]);
    fields.signature(type);
    if (type === 'g') fields.signature(value);
    else fields.text(value);
  };
  addField('path', 'o', call.path);
  addField('interface', 's', call.interface);
  addField('member', 's', call.member);
  addField('destination', 's', call.destination);
  // A call without arguments has no body and so no signature.
  if (signature) addField('signature', 'g', signature);

  const message = createWriter();
  const isCall = 1;
  const version = 1;
  // The 'l' declares little-endian numbers, as all writing and reading here assumes; the 0 sets no
  // flags, so a reply is expected.
  message.bytes([...Buffer.from('l'), isCall, 0, version]);
  for (const value of [body.size(), serial, fields.size()]) message.number(value);
  message.bytes(fields.result());
  // This padding belongs to neither size, and is needed even when the body is empty.
  message.align(8);
  message.bytes(body.result());
  return Buffer.from(message.result());
}

/** The size of the message that begins here; null while too little of it has come to tell. */
export function messageSize(bytes: Buffer): number | null {
  if (bytes.length < HEADER_SIZE) return null;
  const fieldsEnd = HEADER_SIZE + bytes.readUInt32LE(12);
  // With 50 bytes of fields and a body of 10, the fields end at 66, the body begins at 72 and the
  // message is 82 bytes long.
  return Math.ceil(fieldsEnd / 8) * 8 + bytes.readUInt32LE(4);
}

export function decodeMessage(bytes: Buffer): BusMessage {
  const fields = new Map<string, unknown>();
  // Byte 12 holds the size of the fields, which is just the length that an array begins with.
  // Offsets still count from the start of the message, as the padding does.
  const header = createReader(bytes, 12);
  for (const [code, value] of header.read('a(yv)') as [number, unknown][]) fields.set(fieldNames[code] ?? '', value);
  // Counted from the end, so `bytes` must hold exactly one message.
  const bodyStart = bytes.length - bytes.readUInt32LE(4);
  const body = createReader(bytes.subarray(bodyStart), 0);
  const text = (name: string) => String(fields.get(name) ?? '');
  return {
    type: types[bytes.readUInt8(1) as keyof typeof types] ?? 'call',
    replyTo: Number(fields.get('replyTo') ?? 0),
    interface: text('interface'),
    member: text('member'),
    errorName: text('errorName'),
    values: splitSignature(text('signature')).map((type) => body.read(type)),
  };
}

function createWriter() {
  const written: number[] = [];
  const writer = {
    align(to: number) {
      while (written.length % to !== 0) written.push(0);
    },
    bytes: (values: readonly number[]) => void written.push(...values),
    number(value: number) {
      writer.align(4);
      // The lowest byte goes first: 258 becomes 2, 1, 0, 0.
      writer.bytes([value & 255, (value >>> 8) & 255, (value >>> 16) & 255, value >>> 24]);
    },
    text(value: string) {
      const bytes = [...Buffer.from(value)];
      // The length counts UTF-8 bytes, without the closing zero: "Ö" has the length 2 and takes 3
      // bytes after it.
      writer.number(bytes.length);
      writer.bytes([...bytes, 0]);
    },
    signature(value: string) {
      // Unlike a text, a signature has a length of one byte and needs no padding.
      writer.bytes([value.length, ...Buffer.from(value), 0]);
    },
    size: () => written.length,
    result: (): readonly number[] => written,
  };
  return writer;
}

/** Sizes of the plain types, which are aligned to themselves. */
const sizes: Readonly<Record<string, number>> = { y: 1, n: 2, q: 2, b: 4, i: 4, u: 4, h: 4, x: 8, t: 8, d: 8 };

function createReader(bytes: Buffer, start: number) {
  // All nested reads move this one position, so values must be read in the order of their
  // signature.
  let at = start;
  const align = (to: number) => {
    at = Math.ceil(at / to) * to;
  };

  function plain(type: string, size: number): unknown {
    align(size);
    const from = at;
    at += size;
    if (type === 'd') return bytes.readDoubleLE(from);
    // A number is exact only up to 2 ** 53, so 64-bit integers are read as bigints.
    if (size === 8) return type === 'x' ? bytes.readBigInt64LE(from) : bytes.readBigUInt64LE(from);
    const value = type === 'n' || type === 'i' ? bytes.readIntLE(from, size) : bytes.readUIntLE(from, size);
    return type === 'b' ? value === 1 : value;
  }

  function text(length: number): string {
    const value = bytes.toString('utf8', at, at + length);
    // One more than the length, to skip the closing zero.
    at += length + 1;
    return value;
  }

  /** A dictionary is read as the list of its pairs, and a variant as what it holds. */
  function read(type: string): unknown {
    const size = sizes[type];
    if (size !== undefined) return plain(type, size);
    if (type === 's' || type === 'o') return text(Number(plain('u', 4)));
    if (type === 'g') return text(Number(plain('y', 1)));
    // A variant carries its own signature, which is read first and then says how to read the
    // value.
    if (type === 'v') return read(String(read('g')));
    if (type.startsWith('a')) {
      const length = Number(plain('u', 4));
      const item = type.slice(1);
      // The length leaves out the padding before the first item, so the end may be reckoned only
      // after this step; an empty array has the padding too.
      align(alignmentOf(item));
      const end = at + length;
      const items: unknown[] = [];
      while (at < end) items.push(read(item));
      return items;
    }
    // What is left is a struct or a dictionary's pair: the brackets are cut off and the members
    // read in turn.
    align(8);
    return splitSignature(type.slice(1, -1)).map(read);
  }

  return { read };
}

function alignmentOf(type: string): number {
  if (/^[({]/.test(type)) return 8;
  // Texts, paths and arrays get 4, because each begins with a length of four bytes.
  return /^[gv]/.test(type) ? 1 : (sizes[type] ?? 4);
}

/** "sa{sv}u" holds "s", "a{sv}" and "u". */
export function splitSignature(signature: string): string[] {
  const parts: string[] = [];
  let start = 0;
  let depth = 0;
  for (let index = 0; index < signature.length; index += 1) {
    const sign = signature.charAt(index);
    if (sign === '(' || sign === '{') depth += 1;
    if (sign === ')' || sign === '}') depth -= 1;
    // An 'a' is only the start of a type, and nothing inside brackets ends one. In "sa{sv}u" the
    // 'a' at 1 is passed over, the bracket at 5 brings the depth back to 0, and the part from 1 to
    // 5 is "a{sv}".
    if (depth > 0 || sign === 'a') continue;
    parts.push(signature.slice(start, index + 1));
    start = index + 1;
  }
  return parts;
}
