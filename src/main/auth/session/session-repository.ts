import { type Log, reasonOf } from '../../../shared/log';
import { nonEmptyString, num, textOrNull } from '../../../shared/values/json';
import { createTokenVault, type Sealer, type SettingsStore } from './token-vault';

/** What this computer keeps of the sign-in, and of the customer who signed in. */
export interface SessionRepository {
  getCredentials(): StoredCredentials;
  /** Writes what the patch holds; throws when the disk can't. */
  setCredentials(patch: CredentialsPatch): void;
  /** Forgets the sign-in. The service that it was made with stays known: the next launch needs it before any window. */
  clearCredentials(): void;
  /** Whether there are any, also ones that can't be opened, or not yet. */
  hasStoredTokens(): boolean;
  sealStoredTokens(): void;
  /** Which refresh token the service has refused, as a fingerprint, and when. */
  getRefreshRejection(): { readonly fingerprint: string; readonly at: number | null } | null;
  setRefreshRejection(fingerprint: string | null): void;
  /** Forgets the customer, whom the controller window stores. */
  clearProfileCache(): void;
  /** This installation's name towards the service; made on first need. */
  getDeviceId(): string;
}

export interface StoredCredentials {
  readonly accessToken: string | null;
  readonly refreshToken: string | null;
  readonly expiresAt: number | null;
  /** When the refresh token was first stored. */
  readonly tokenStoredAt: number | null;
  readonly apiBaseUrl: string | null;
  readonly tokenUrl: string | null;
  readonly clientId: string | null;
}

export type CredentialsPatch = Partial<Omit<StoredCredentials, 'tokenStoredAt'>>;

export interface SessionRepositoryPorts {
  readonly settings: SettingsStore;
  readonly sealer: Sealer;
  now(): number;
  randomId(): string;
  readonly log: Log;
}

const ACCESS_TOKEN = 'auth.accessToken';
const REFRESH_TOKEN = 'auth.refreshToken';
const STORED_AT = 'auth.tokenStoredAt';
const REJECTED_FINGERPRINT = 'auth.refreshRejectedFingerprint';
const REJECTED_AT = 'auth.refreshRejectedAt';
const DEVICE_ID = 'device_id';

/** In the order of writing: the refresh token first, since the service takes the old one no more. */
const CREDENTIAL_KEYS = {
  refreshToken: REFRESH_TOKEN,
  accessToken: ACCESS_TOKEN,
  expiresAt: 'auth.expiresAt',
  apiBaseUrl: 'auth.apiBaseUrl',
  tokenUrl: 'auth.tokenUrl',
  clientId: 'auth.clientId',
} as const satisfies Record<keyof CredentialsPatch, string>;

/** Earlier releases stored the granted scope too. */
const CLEARED_ON_SIGN_OUT = [ACCESS_TOKEN, REFRESH_TOKEN, CREDENTIAL_KEYS.expiresAt, 'auth.scope'];
const PROFILE_CACHE_KEYS = ['customer', 'stores', 'profileFetchedAt'];

export function createSessionRepository(ports: SessionRepositoryPorts): SessionRepository {
  const { settings, sealer, now, randomId, log } = ports;
  const vault = createTokenVault({ settings, secretKeys: [ACCESS_TOKEN, REFRESH_TOKEN], sealer, log });
  let deviceId: string | null = null;

  const text = (key: string) => readText(vault.get(key));
  // None of these numbers is ever 0.
  const number = (key: string) => num(vault.get(key)) || null;

  function makeDeviceId(): string {
    const made = randomId();
    try {
      settings.set(DEVICE_ID, made);
    } catch (failure) {
      log.warn('auth.device-id.not-kept', { message: reasonOf(failure) });
    }
    return made;
  }

  return {
    getCredentials: () => ({
      accessToken: text(CREDENTIAL_KEYS.accessToken),
      refreshToken: text(CREDENTIAL_KEYS.refreshToken),
      expiresAt: number(CREDENTIAL_KEYS.expiresAt),
      tokenStoredAt: number(STORED_AT),
      apiBaseUrl: text(CREDENTIAL_KEYS.apiBaseUrl),
      tokenUrl: text(CREDENTIAL_KEYS.tokenUrl),
      clientId: text(CREDENTIAL_KEYS.clientId),
    }),
    setCredentials(patch) {
      const isNewToken = nonEmptyString(patch.refreshToken) && patch.refreshToken !== text(REFRESH_TOKEN);
      if (isNewToken) settings.set(STORED_AT, now());
      for (const field of fieldsOf(CREDENTIAL_KEYS)) {
        const value = patch[field];
        if (value !== undefined) vault.set(CREDENTIAL_KEYS[field], value);
      }
    },
    clearCredentials() {
      for (const key of [...CLEARED_ON_SIGN_OUT, REJECTED_FINGERPRINT, REJECTED_AT]) vault.delete(key);
    },
    hasStoredTokens: () => vault.has(ACCESS_TOKEN) || vault.has(REFRESH_TOKEN),
    sealStoredTokens: vault.sealPlainCopies,
    getRefreshRejection() {
      const fingerprint = text(REJECTED_FINGERPRINT);
      return fingerprint === null ? null : { fingerprint, at: number(REJECTED_AT) };
    },
    setRefreshRejection(fingerprint) {
      if (fingerprint === null) {
        settings.delete(REJECTED_FINGERPRINT);
        settings.delete(REJECTED_AT);
        return;
      }
      settings.set(REJECTED_FINGERPRINT, fingerprint);
      settings.set(REJECTED_AT, now());
    },
    clearProfileCache() {
      for (const key of PROFILE_CACHE_KEYS) settings.delete(key);
    },
    getDeviceId() {
      deviceId ??= textOrNull(settings.get(DEVICE_ID)) ?? makeDeviceId();
      return deviceId;
    },
  };
}

/** A damaged file may hold anything under a credential's key: a record never becomes a text that is sent as a token. */
function readText(value: unknown): string | null {
  if (typeof value === 'number' || typeof value === 'boolean') return value ? String(value) : null;
  return textOrNull(value);
}

const fieldsOf = <Field extends string>(record: Readonly<Record<Field, string>>) => Object.keys(record) as Field[];
