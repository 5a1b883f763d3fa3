import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import {
  chmodSync,
  closeSync,
  existsSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  writeSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import type { DesktopSecrets } from '../../types';
import { askKeychain } from './keychain';

export interface SecretsOptions {
  /** Where the key is kept, or the note that the keychain has it. */
  readonly folder: () => string;
  readonly application: () => string;
  readonly environment: NodeJS.ProcessEnv;
  readonly report: (error: unknown) => void;
}

const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;
const IN_KEYCHAIN = 'keychain';

/**
 * Seals texts with a key that the system's keychain keeps, or else a file that only this user can read. The first
 * choice holds for good: with another key, what was sealed before could not be opened.
 */
export function createSecrets({ folder, application, environment, report }: SecretsOptions): DesktopSecrets {
  let key: Buffer | null = null;
  let keeper: ReturnType<DesktopSecrets['keeper']> = 'none';
  let asking: Promise<void> | null = null;

  function keep(newKey: Buffer, by: 'keychain' | 'key-file'): void {
    key = newKey;
    keeper = by;
  }

  function makeKeyFile(path: string): void {
    const made = randomBytes(KEY_BYTES);
    writePrivately(path, made.toString('base64'));
    keep(made, 'key-file');
  }

  /** Knows the keeper at once unless that is the keychain, which may take its time. */
  async function findKey(): Promise<void> {
    const path = join(folder(), 'sealing-key');
    const noted = existsSync(path) ? readFileSync(path, 'utf8').trim() : '';
    const kept = Buffer.from(noted, 'base64');
    if (noted !== IN_KEYCHAIN && kept.length === KEY_BYTES) {
      chmodSync(path, 0o600);
      return keep(kept, 'key-file');
    }
    if (noted !== IN_KEYCHAIN && !hasKeychain(environment)) return makeKeyFile(path);
    try {
      const found = Buffer.from(await askKeychain(application(), environment), 'base64');
      if (noted !== IN_KEYCHAIN) writePrivately(path, IN_KEYCHAIN);
      keep(found, 'keychain');
    } catch (error) {
      report(error);
      if (noted !== IN_KEYCHAIN) makeKeyFile(path);
    }
  }

  function ready(): Promise<void> {
    asking ??= findKey().catch(report);
    return asking;
  }

  function keyInUse(): Buffer {
    void ready();
    if (!key) throw new Error('There is no key to seal with');
    return key;
  }

  return {
    ready,
    keeper() {
      void ready();
      return keeper;
    },
    isAvailable() {
      void ready();
      return key !== null;
    },
    encrypt(text) {
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv('aes-256-gcm', keyInUse(), nonce);
      const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([nonce, cipher.getAuthTag(), sealed]);
    },
    decrypt(bytes) {
      const nonce = bytes.subarray(0, NONCE_BYTES);
      const tag = bytes.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES);
      const decipher = createDecipheriv('aes-256-gcm', keyInUse(), nonce, { authTagLength: TAG_BYTES });
      decipher.setAuthTag(tag);
      return decipher.update(bytes.subarray(NONCE_BYTES + TAG_BYTES), undefined, 'utf8') + decipher.final('utf8');
    },
  };
}

/** A keychain is a service of the desktop's session. An automated run leaves the user's own alone. */
function hasKeychain(environment: NodeJS.ProcessEnv): boolean {
  if (environment.DESKTOP_HEADLESS === '1') return false;
  const { DBUS_SESSION_BUS_ADDRESS: address, XDG_RUNTIME_DIR: folder } = environment;
  return Boolean(address) || (folder !== undefined && existsSync(join(folder, 'bus')));
}

/** On disk whole or not at all: half a key would lose everything that it sealed. */
function writePrivately(path: string, text: string): void {
  mkdirSync(dirname(path), { recursive: true });
  const file = openSync(`${path}.new`, 'w', 0o600);
  writeSync(file, text);
  fsyncSync(file);
  closeSync(file);
  renameSync(`${path}.new`, path);
}
