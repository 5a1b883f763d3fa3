import { attempt } from './attempt';

/**
 * A record as `JSON.parse` gives it: members in the order of their text, unknown until a reader has read them.
 * A member that is `undefined` counts as absent, everywhere.
 */
export type JsonRecord = Record<string, unknown>;

export function isObject(value: unknown): value is JsonRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The members of a record; nothing else has any. */
export function recordOf(value: unknown): JsonRecord {
  return isObject(value) ? value : {};
}

/** True for what says nothing: absent, null, a list without elements, a record without members. */
export function isEmptySlot(value: unknown): boolean {
  if (value === undefined || value === null) return true;
  if (Array.isArray(value)) return value.length === 0;
  return typeof value === 'object' && Object.keys(value).length === 0;
}

/** A deep copy; absent stays absent. */
export function clone<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.map(clone) as Value;
  if (!isObject(value)) return value;
  // The spread makes every member the copy's own, one named `__proto__` too; assigning it later is then safe.
  const copy: JsonRecord = { ...value };
  for (const key of Object.keys(copy)) {
    const member = copy[key];
    if (typeof member === 'object' && member !== null) copy[key] = clone(member);
  }
  return copy as Value;
}

/** A cell of a row: absent reads as null. */
export function cell(value: unknown): unknown {
  return value ?? null;
}

/**
 * A stored number, or null. A text that spells a number counts, true and false are 1 and 0; an empty text is no zero.
 */
export function num(value: unknown): number | null {
  if (typeof value === 'number') return numberOrNull(value);
  if (typeof value === 'boolean') return Number(value);
  if (typeof value !== 'string' || value === '') return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
}

/** A finite number; anything else is null, a text that spells one too. */
export function numberOrNull(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
}

/** A stored number above 0, or null. */
export function positiveNum(value: unknown): number | null {
  const number = num(value);
  return number !== null && number > 0 ? number : null;
}

/** A stored flag: set when it is true, 1 or "1". */
export function bool(value: unknown): boolean {
  return value === true || value === 1 || value === '1';
}

/** The stored form of a flag: 0 for false, 0, null, absent and the empty text, else 1. */
export function int01(value: unknown): 0 | 1 {
  return value ? 1 : 0;
}

export function nonEmptyString(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}

/** A text, an empty one too; anything else is null. */
export function stringOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

/** A text of at least one character; anything else is null. */
export function textOrNull(value: unknown): string | null {
  return nonEmptyString(value) ? value : null;
}

/** A record's own member: a key from outside, such as `constructor`, never finds what every object inherits. */
export function ownMember<Member>(record: Readonly<Record<string, Member>>, key: string): Member | undefined {
  return Object.hasOwn(record, key) ? record[key] : undefined;
}

/** Sets a record's own member: assigning to a key from outside named `__proto__` would change what it inherits. */
export function setMember(record: JsonRecord, key: string, value: unknown): void {
  Object.defineProperty(record, key, { value, writable: true, enumerable: true, configurable: true });
}

/** The value a JSON text holds; `undefined` when it holds none. */
export function parseJson(text: string): unknown {
  return attempt((): unknown => JSON.parse(text), undefined);
}

/** JSON with the members of every record sorted by name: equal content gives equal text. */
export function canonicalJson(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonicalJson).join(',')}]`;
  if (isObject(value)) {
    const members = Object.keys(value)
      .filter((key) => value[key] !== undefined)
      .sort()
      .map((key) => `${JSON.stringify(key)}:${canonicalJson(value[key])}`);
    return `{${members.join(',')}}`;
  }
  if (typeof value === 'number' && !Number.isFinite(value)) return `"${value}"`;
  return JSON.stringify(value ?? null);
}
