import type { CustomerProfile } from '../ipc/auth';
import { isObject, type JsonRecord, recordOf, stringOrNull } from '../values/json';
import { localeForCountry, type SpellLocale } from '../words/spelling';

/** The customer that this computer remembers, in the settings under `customer`. */
export interface StoredCustomer {
  readonly id: string;
  readonly email: string | null;
  readonly name: string | null;
  readonly initial: string | null;
  readonly countryCode?: unknown;
  /** Where earlier releases kept the country. */
  readonly preferences?: unknown;
  readonly [field: string]: unknown;
}

export function readStoredCustomer(value: unknown): StoredCustomer | null {
  if (!isObject(value) || typeof value.id !== 'string') return null;
  const { id, email, name, initial } = value;
  return { ...value, id, email: stringOrNull(email), name: stringOrNull(name), initial: stringOrNull(initial) };
}

export function countryOfStoredCustomer(stored: StoredCustomer | null): string | undefined {
  const earlier = recordOf(recordOf(stored?.preferences).country).code;
  return [stored?.countryCode, earlier].find(isWritten);
}

/** How the customer reads English; null while there is none. */
export function spellingOfStoredCustomer(value: unknown): SpellLocale {
  const stored = readStoredCustomer(value);
  return stored && localeForCountry(countryOfStoredCustomer(stored));
}

/** What a sign-in stores. What an earlier release kept of the same customer stays; nothing of another's does. */
export function signedInRecord(stored: unknown, profile: CustomerProfile): StoredCustomer {
  return { ...(isSameCustomer(stored, profile) ? recordOf(stored) : {}), ...profile };
}

/** What a new reading of the stored customer's own profile stores, and the country it then has. */
export function refreshedRecord(
  raw: unknown,
  stored: StoredCustomer,
  profile: CustomerProfile,
): { readonly record: JsonRecord; readonly countryCode: string | null } {
  const countryCode = isWritten(profile.countryCode) ? profile.countryCode : (countryOfStoredCustomer(stored) ?? null);
  // The address says whose record this is, also after an answer without one.
  const email = profile.email ?? stored.email;
  return {
    record: { ...recordOf(raw), email, name: profile.name, initial: profile.initial, countryCode },
    countryCode,
  };
}

/** By the id, or by the address where an earlier release stored no usable id. */
function isSameCustomer(stored: unknown, { id, email }: CustomerProfile): boolean {
  const read = readStoredCustomer(stored);
  if (read) return read.id === id;
  const address = addressOf(recordOf(stored).email);
  return address !== '' && address === addressOf(email);
}

const addressOf = (email: unknown): string => (stringOrNull(email) ?? '').trim().toLowerCase();

const isWritten = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';
