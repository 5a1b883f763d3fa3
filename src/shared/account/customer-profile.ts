import type { CustomerProfile } from '../ipc/auth';
import { recordOf, stringOrNull } from '../values/json';

/** Whom a token belongs to is asked here. */
export const PROFILE_PATH = '/v2/me/profile';

/** The customer that the service's answer names; null when it names nobody. */
export function parseCustomerProfile(data: unknown): CustomerProfile | null {
  const profile = recordOf(recordOf(data).profile);
  const { username, email, name, initial } = recordOf(profile.user);
  if (typeof username !== 'string') return null;
  return {
    id: username,
    email: stringOrNull(email),
    name: stringOrNull(name),
    initial: stringOrNull(initial),
    countryCode: stringOrNull(recordOf(profile.preferences).country_code),
  };
}
