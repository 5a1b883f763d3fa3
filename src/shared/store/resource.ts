import { isObject, type JsonRecord } from '../values/json';

/** What an answer of the service is about: it stands in a member of that name. An answer without it is a failed read. */
export function resourceOf(body: unknown, name: string): JsonRecord {
  const resource = isObject(body) ? body[name] : undefined;
  if (!isObject(resource)) throw new Error(`The answer carried no ${name}`);
  return resource;
}

/** Unix seconds, from a number or a text that spells one. */
export function secondsOrNull(value: unknown): number | null {
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : null;
}
