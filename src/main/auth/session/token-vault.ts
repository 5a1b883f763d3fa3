import { type Log, reasonOf } from '../../../shared/log';
import { isObject, nonEmptyString } from '../../../shared/values/json';

/** The settings file, as far as the session needs it. */
export interface SettingsStore {
  get(key: string): unknown;
  set(key: string, value: unknown): void;
  delete(key: string): void;
  has(key: string): boolean;
}

/** Seals texts so that only this user of this computer can read them. */
export interface Sealer {
  isAvailable(): boolean;
  encrypt(text: string): Uint8Array;
  decrypt(sealed: Uint8Array): string;
}

/**
 * The settings, with the values of secret keys sealed on the disk. What can't be sealed is held in memory alone: the operator
 * signs in again at the next launch. Plain copies, which earlier releases wrote, are read, and sealed as soon as that works.
 */
export interface TokenVault extends SettingsStore {
  /** Whether there is a value, also one that can't be opened. */
  has(key: string): boolean;
  sealPlainCopies(): void;
}

export interface TokenVaultPorts {
  readonly settings: SettingsStore;
  readonly secretKeys: readonly string[];
  readonly sealer: Sealer;
  readonly log: Log;
}

export function createTokenVault({ settings, secretKeys, sealer, log }: TokenVaultPorts): TokenVault {
  const unsealed = new Map<string, string>();
  const unopened = new Set<string>();
  let hasWarned = false;
  const isSecret = (key: string) => secretKeys.includes(key);

  /** Asked without a warning by a read, since the keychain may still be on its way. */
  function canSeal({ warn }: { warn: boolean }): boolean {
    let reason = 'no-keeper';
    let facts = {};
    try {
      if (sealer.isAvailable()) return true;
    } catch (failure) {
      reason = 'threw';
      facts = { message: reasonOf(failure) };
    }
    if (warn && !hasWarned) log.warn('auth.vault.unavailable', { reason, ...facts });
    hasWarned ||= warn;
    return false;
  }

  function open(key: string): string | null {
    const sealed = settings.get(sealedKey(key));
    if (!nonEmptyString(sealed)) return null;
    try {
      const text = sealer.decrypt(Buffer.from(sealed, 'base64'));
      unopened.delete(key);
      return text;
    } catch (failure) {
      if (!unopened.has(key)) log.warn('auth.vault.unseal-failed', { key, message: reasonOf(failure) });
      unopened.add(key);
      return null;
    }
  }

  /** Only a copy that has been read back may take another's place. */
  function seal(key: string, text: string, phase: 'write' | 'move'): boolean {
    try {
      settings.set(sealedKey(key), Buffer.from(sealer.encrypt(text)).toString('base64'));
    } catch (failure) {
      log.warn('auth.vault.seal-failed', { key, phase, message: reasonOf(failure) });
      return false;
    }
    return open(key) === text;
  }

  function movePlainCopy(key: string, text: string): void {
    const isSealed = open(key) === text;
    if (!isSealed && !seal(key, text, 'move')) return;
    try {
      settings.delete(key);
      log.event('auth.vault.plain-removed', { key, resealed: !isSealed });
    } catch (failure) {
      log.warn('auth.vault.seal-failed', { key, phase: 'move', message: reasonOf(failure) });
    }
  }

  function readSecret(key: string): unknown {
    const held = unsealed.get(key);
    if (held !== undefined) return held;
    const plain = settings.get(key);
    if (canSeal({ warn: false })) {
      // Written when nothing could be sealed, and so newer than a sealed copy.
      if (nonEmptyString(plain)) movePlainCopy(key, plain);
      else return open(key) ?? undefined;
    }
    return isObject(plain) ? undefined : plain;
  }

  function writeSecret(key: string, value: unknown): void {
    if (nonEmptyString(value)) {
      unsealed.set(key, value);
      if (canSeal({ warn: true }) && seal(key, value, 'write')) unsealed.delete(key);
      else settings.delete(sealedKey(key));
    } else forget(key);
    settings.delete(key);
  }

  function forget(key: string): void {
    unsealed.delete(key);
    settings.delete(sealedKey(key));
  }

  return {
    get: (key) => (isSecret(key) ? readSecret(key) : settings.get(key)),
    set: (key, value) => (isSecret(key) ? writeSecret(key, value) : settings.set(key, value)),
    delete(key) {
      if (isSecret(key)) forget(key);
      settings.delete(key);
    },
    has: (key) => settings.has(key) || (isSecret(key) && (unsealed.has(key) || settings.has(sealedKey(key)))),
    sealPlainCopies() {
      if (!canSeal({ warn: true })) return;
      for (const key of secretKeys) {
        const plain = settings.get(key);
        if (nonEmptyString(plain)) movePlainCopy(key, plain);
      }
    },
  };
}

const sealedKey = (key: string): string => `${key}Enc`;
