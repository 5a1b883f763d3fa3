/*
 * Checks how a customer is read from the service's answer and from the stored settings, and how
 * the two are merged at a sign-in or a new reading. Damaged fields become null, while an id that
 * isn't text makes the whole record unreadable. The last table decides when a change of account
 * wipes local data.
 */
import { expect, test } from 'vitest';
import { parseCustomerProfile } from './customer-profile';
import { shouldWipeLocalData } from './session-rules';
import { readStoredCustomer, refreshedRecord, signedInRecord, spellingOfStoredCustomer } from './stored-customer';

const ann = { id: 'ann', email: 'ann@church.example', name: 'Ann', initial: 'A', countryCode: 'GB' };

test('reads the customer that the service names', () => {
  const user = { username: 'ann', email: 'ann@church.example', name: 'Ann', initial: 'A' };
  expect(parseCustomerProfile({ profile: { user, preferences: { country_code: 'GB' } } })).toEqual(ann);
  expect(parseCustomerProfile({ profile: { user: { username: 'ann', name: 4 } } })).toEqual({
    id: 'ann',
    email: null,
    name: null,
    initial: null,
    countryCode: null,
  });
  for (const data of [null, {}, { profile: { user: { username: 12 } } }]) expect(parseCustomerProfile(data)).toBeNull();
});

test('reads what any release stored', () => {
  expect(readStoredCustomer({ id: 12 })).toBeNull();
  expect(readStoredCustomer({ id: 'ann', name: 42, plan: 'x' })).toEqual({
    id: 'ann',
    email: null,
    name: null,
    initial: null,
    plan: 'x',
  });
});

// A blank country code counts as none, so the older place under preferences is asked; a written
// one wins over it. Without either the spelling is American.
test.each([
  [null, null],
  [{ id: 'ann' }, 'us'],
  [{ id: 'ann', countryCode: 'gb' }, 'uk'],
  [{ id: 'ann', countryCode: ' ', preferences: { country: { code: 'GB' } } }, 'uk'],
  [{ id: 'ann', countryCode: 'US', preferences: { country: { code: 'GB' } } }, 'us'],
])('%j reads %s English', (stored, spelling) => expect(spellingOfStoredCustomer(stored)).toBe(spelling));

// A readable id decides alone, so Ben's record is dropped despite the equal address. The id 7
// isn't text, so there the trimmed, lower-case address decides. An empty address matches nobody.
test.each([
  ['the same customer', { id: 'ann', plan: 'x', name: 'Old' }, { ...ann, plan: 'x' }],
  ['another one', { id: 'ben', email: 'ann@church.example', plan: 'x' }, ann],
  ['the same address without an id', { id: 7, email: ' ANN@church.example ', plan: 'x' }, { ...ann, plan: 'x' }],
  ['nobody', { email: '', plan: 'x' }, ann],
])('a sign-in over %s', (_, stored, record) => expect(signedInRecord(stored, ann)).toEqual(record));

test('a new reading clears a name, and keeps what an answer may lack', () => {
  const raw = {
    id: 'ann',
    email: 'ann@church.example',
    name: 'Ann',
    plan: 'x',
    preferences: { country: { code: 'GB' } },
  };
  const stored = readStoredCustomer(raw);
  if (!stored) throw new Error('unread');
  // Null clears the name and the initial, but a missing address or an empty country falls back to
  // what was stored.
  const empty = { id: 'ann', email: null, name: null, initial: null, countryCode: '' };
  expect(refreshedRecord(raw, stored, empty)).toEqual({
    record: { ...raw, name: null, initial: null, countryCode: 'GB' },
    countryCode: 'GB',
  });
});

// An empty text and 0 count as unknown, like null, and wipe nothing. Ids are compared without
// conversion, so 7 and "7" are two accounts.
test.each([
  ['ann', 'ann', false],
  [null, 'ann', false],
  ['', 'ann', false],
  [0, 'ann', false],
  ['ann', null, false],
  ['ann', 'ben', true],
  [7, '7', true],
])('from %j to %j', (previous, next, wipes) => expect(shouldWipeLocalData(previous, next)).toBe(wipes));
