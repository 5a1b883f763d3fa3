/*
 * Checks where the sealing key ends up and that sealed texts open again at later launches. The
 * tests work on a temporary folder, made anew for each one: every call of launch builds fresh
 * secrets over it, so a key passes from one launch to the next through the key file or the mocked
 * keychain alone.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { askKeychain } from './keychain';
import { createSecrets } from './secrets';

// Vitest hoists this above the imports, so secrets.ts gets the mock and no real keychain is asked.
vi.mock('./keychain', () => ({ askKeychain: vi.fn() }));
const keychain = vi.mocked(askKeychain);

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'secrets-'));
  keychain.mockReset();
});
afterEach(() => rmSync(folder, { recursive: true }));

const keyFile = () => join(folder, 'profile/sealing-key');
const inKeychain = Buffer.alloc(32, 7).toString('base64');

function launch(environment: NodeJS.ProcessEnv = {}) {
  const errors: unknown[] = [];
  const secrets = createSecrets({
    folder: () => join(folder, 'profile'),
    application: () => 'Some App',
    environment,
    report: (error) => errors.push(error),
  });
  return { secrets, errors };
}
const desktop = { DBUS_SESSION_BUS_ADDRESS: 'unix:path=/bus' };

test('without a keychain a private key file seals at once, and in later launches', () => {
  const { secrets } = launch();
  expect(secrets.isAvailable()).toBe(true);
  expect(secrets.keeper()).toBe('key-file');
  const sealed = secrets.encrypt('tökén');
  expect(Buffer.from(sealed).includes('tökén')).toBe(false);
  expect(secrets.encrypt('tökén')).not.toEqual(sealed);

  // The desktop environment would lead to the keychain, but a file that decodes to 32 bytes is
  // taken first, and its mode is narrowed again.
  chmodSync(keyFile(), 0o644);
  expect(launch(desktop).secrets.decrypt(sealed)).toBe('tökén');
  expect(statSync(keyFile()).mode & 0o777).toBe(0o600);
  expect(keychain).not.toHaveBeenCalled();
});

test('changed or foreign bytes do not open', () => {
  const { secrets } = launch();
  const sealed = secrets.encrypt('text');
  sealed[sealed.length - 1] = (sealed.at(-1) ?? 0) ^ 1;
  expect(() => secrets.decrypt(sealed)).toThrow();
  expect(() => secrets.decrypt(new Uint8Array(3))).toThrow();
  // The first secrets keep their key in memory, so a launch after the removal makes another one
  // and can't open what they seal.
  rmSync(keyFile());
  expect(() => launch().secrets.decrypt(secrets.encrypt('text'))).toThrow();
});

test('the keychain keeps the key where there is one, and only its name is on disk', async () => {
  keychain.mockResolvedValue(inKeychain);
  const { secrets } = launch(desktop);
  expect(secrets.isAvailable()).toBe(false);
  expect(() => secrets.encrypt('text')).toThrow();
  await secrets.ready();
  expect(secrets.keeper()).toBe('keychain');
  const sealed = secrets.encrypt('text');
  expect(readFileSync(keyFile(), 'utf8')).toBe('keychain');

  // A launch at which it doesn't answer makes no other key, which would lose what it sealed.
  keychain.mockRejectedValueOnce(new Error('The keychain does not answer'));
  // The note on disk holds back a key file here: the failure is reported and the keeper stays
  // none.
  const without = launch(desktop);
  await without.secrets.ready();
  expect([without.secrets.keeper(), without.errors.length]).toEqual(['none', 1]);

  const next = launch(desktop);
  await next.secrets.ready();
  expect(next.secrets.decrypt(sealed)).toBe('text');
});

test('a keychain that fails from the start leaves the key to a file', async () => {
  keychain.mockRejectedValue(new Error('no such service'));
  const { secrets, errors } = launch(desktop);
  await secrets.ready();
  expect(secrets.keeper()).toBe('key-file');
  expect(errors).toHaveLength(1);
});

test('a damaged key file is replaced, and an unwritable folder makes sealing unavailable', () => {
  launch().secrets.isAvailable();
  writeFileSync(keyFile(), 'short');
  // Making secrets reads nothing yet. The inner launch encrypts first, finds 3 bytes instead of 32
  // and writes a new key, which the outer one then reads to decrypt.
  expect(launch().secrets.decrypt(launch().secrets.encrypt('text'))).toBe('text');

  rmSync(join(folder, 'profile'), { recursive: true });
  // A plain file in the folder's place makes mkdirSync throw; ready reports that and the key stays
  // null.
  writeFileSync(join(folder, 'profile'), '');
  expect(launch().secrets.isAvailable()).toBe(false);
});
