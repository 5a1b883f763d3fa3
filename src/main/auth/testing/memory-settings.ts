/*
 * Stands in for the settings store and for the sealing of tokens in tests. The store, `disk` and
 * `all` share one map and one flag, so a test can fill the disk halfway through a run and still
 * read what is kept. Reading works on a full disk; setting and deleting throw.
 */
import type { SettingsStore } from '../session/token-vault';

/** Settings without a disk; a test reads them, and fills the disk. */
export function createMemorySettings(stored: Readonly<Record<string, unknown>> = {}) {
  const values = new Map(Object.entries(stored));
  const disk = { isFull: false };
  const write = (change: () => void) => {
    // Thrown before the change, so a refused write leaves the old value standing.
    if (disk.isFull) throw Object.assign(new Error('no space left'), { code: 'ENOSPC' });
    change();
  };
  const store: SettingsStore = {
    get: (key) => values.get(key),
    set: (key, value) => write(() => void values.set(key, value)),
    delete: (key) => write(() => void values.delete(key)),
    has: (key) => values.has(key),
  };
  return { store, disk, all: () => Object.fromEntries(values) };
}

/** Seals by writing backwards; `isAvailable` may be changed as the keychain comes and goes. */
export function createFakeSealer() {
  // Text is split by code points, so a surrogate pair survives the turning; 'ab' is sealed as
  // 'sealed:ba'.
  const turned = (text: string) => [...text].reverse().join('');
  return {
    available: true,
    isAvailable() {
      return this.available;
    },
    encrypt: (text: string): Uint8Array => Buffer.from(`sealed:${turned(text)}`),
    decrypt(sealed: Uint8Array): string {
      const text = Buffer.from(sealed).toString();
      if (!text.startsWith('sealed:')) throw new Error('Not sealed here');
      return turned(text.slice('sealed:'.length));
    },
  };
}

export const sealedForm = (text: string): string => Buffer.from(createFakeSealer().encrypt(text)).toString('base64');
