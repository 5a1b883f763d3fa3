import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { PROFILE_PATH, parseCustomerProfile } from '../../../../../shared/account/customer-profile';
import {
  readStoredCustomer,
  refreshedRecord,
  type StoredCustomer,
} from '../../../../../shared/account/stored-customer';
import type { ApiResponse, CustomerProfile } from '../../../../../shared/ipc/auth';
import type { Log } from '../../../../../shared/log';
import type { ShellActions } from '../../../window/state/shell-store';
import { profileRefreshIsDue, readProfileFetchStamp } from '../facts/profile-stamp';

/** Shared with earlier releases, and with the main process, which reads the customer's country. */
export const CUSTOMER_KEY = 'customer';
const PROFILE_FETCHED_KEY = 'profileFetchedAt';
/** The main process tells it once, which a page that is still loading misses: its own questions tell it again. */
export const SESSION_EXPIRED = 'session-expired';

type Occasion = 'boot' | 'focus';

/** Reads the profile of who is signed in anew, as the window opens and now and then as it is come back to. */
export interface ProfileRefresh {
  refresh(occasion: Occasion): Promise<void>;
  /** The profile has been read just now. */
  stamp(customerId: string): void;
}

export interface ProfileRefreshPorts {
  readonly api: Pick<CorvaneAPI, 'api' | 'auth' | 'store'>;
  readonly session: Pick<ShellActions, 'hydrateCustomer' | 'requestReauth'> & { sessionInterrupted(): boolean };
  readonly isAuthenticated: () => boolean;
  /** The customer is remembered by another record now. */
  readonly remembered: (customer: StoredCustomer | null) => void;
  readonly log: Pick<Log, 'event' | 'warn'>;
  readonly now: () => number;
}

export function createProfileRefresh(ports: ProfileRefreshPorts): ProfileRefresh {
  const { api, session, isAuthenticated, remembered, log, now } = ports;
  let isRefreshing = false;

  const read = (key: string): Promise<unknown> => api.store.get(key).catch(() => null);

  function stamp(id: string): void {
    api.store.set(PROFILE_FETCHED_KEY, { id, at: now() }).catch(() => undefined);
  }

  async function refresh(occasion: Occasion): Promise<void> {
    const raw = await read(CUSTOMER_KEY);
    const stored = readStoredCustomer(raw);
    if (!stored) return;
    if (occasion === 'focus') {
      const fetched = readProfileFetchStamp(await read(PROFILE_FETCHED_KEY));
      if (!profileRefreshIsDue(fetched, stored.id, now())) return;
    }
    const answer = await api.api.request({ url: PROFILE_PATH }).catch(() => null);
    if (answer && (await isRefused(answer))) session.requestReauth();
    const profile = answer?.success ? parseCustomerProfile(answer.data) : null;
    if (profile) stamp(profile.id);
    if (isAuthenticated()) await take(occasion, raw, stored, profile);
  }

  /**
   * Whether the service takes this sign-in no more. A refusal that an earlier run has met counts only once the service has
   * refused it again: the credentials tell it from then on.
   */
  async function isRefused({ status, code }: ApiResponse): Promise<boolean> {
    if (code === SESSION_EXPIRED || status !== 401) return code === SESSION_EXPIRED;
    const credentials = await api.auth.getCredentials().catch(() => null);
    return credentials?.success === false && credentials.code === SESSION_EXPIRED;
  }

  async function take(
    occasion: Occasion,
    raw: unknown,
    stored: StoredCustomer,
    profile: CustomerProfile | null,
  ): Promise<void> {
    const unresolved = (reason: string) => log.warn('auth.profile-refresh.unresolved', { occasion, reason });
    if (profile?.id !== stored.id) {
      unresolved(profile ? 'identity-mismatch' : 'profile-unavailable');
      return;
    }
    const { record, countryCode } = refreshedRecord(raw, stored, profile);
    const isWritten = await api.store.set(CUSTOMER_KEY, record).then(
      () => true,
      () => false,
    );
    if (isWritten) remembered(readStoredCustomer(record));
    session.hydrateCustomer({ ...profile, email: profile.email ?? stored.email, countryCode });
    if (isWritten) log.event('auth.profile-refresh.applied', { occasion, countryCode });
    else unresolved('write-failed');
    if (countryCode === null) unresolved('no-country');
  }

  return {
    stamp,
    async refresh(occasion) {
      if (isRefreshing || session.sessionInterrupted()) return;
      isRefreshing = true;
      await refresh(occasion).finally(() => {
        isRefreshing = false;
      });
    },
  };
}
