/*
 * Runs the session repository against in-memory settings, a fake sealer and a recording log, and
 * compares what lies in the settings with what the repository reads back. Each test gets its own
 * set from `setUp`, seeded with the raw keys that an earlier launch could have left. Some then
 * make the sealer unavailable or the disk full before calling the repository. Expectations on
 * `all()` cover the whole store, so a leftover or unexpected key fails them too.
 */
import { expect, test } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createFakeSealer, createMemorySettings, sealedForm } from '../testing/memory-settings';
import { createSessionRepository } from './session-repository';

function setUp(stored: Readonly<Record<string, unknown>> = {}) {
  const settings = createMemorySettings(stored);
  const sealer = createFakeSealer();
  const log = createRecordingLog();
  let made = 0;
  const repository = createSessionRepository({
    settings: settings.store,
    sealer,
    // With the clock fixed, a 5000 in an expectation is a stamp made during the test; other times
    // come from the seed or the patch.
    now: () => 5000,
    // The counter shows whether an id was made anew: a second call would give `device-2`.
    randomId: () => `device-${++made}`,
    log,
  });
  return { ...settings, sealer, log, repository, names: () => log.lines.map(({ name }) => name) };
}

const tokens = { accessToken: 'access', refreshToken: 'refresh', expiresAt: 9000 };
const sealedTokens = { 'auth.accessTokenEnc': sealedForm('access'), 'auth.refreshTokenEnc': sealedForm('refresh') };

test('tokens lie on the disk only sealed', () => {
  const { repository, all } = setUp();
  repository.setCredentials(tokens);
  expect(all()).toEqual({ ...sealedTokens, 'auth.expiresAt': 9000, 'auth.tokenStoredAt': 5000 });
  // The service takes the old refresh token no more: the new one is written first.
  expect(Object.keys(all()).indexOf('auth.refreshTokenEnc')).toBeLessThan(
    Object.keys(all()).indexOf('auth.accessTokenEnc'),
  );
  expect(repository.getCredentials()).toMatchObject({ ...tokens, tokenStoredAt: 5000 });
});

test('what nothing can seal is held in memory, and no older copy comes back', () => {
  const { repository, all, sealer, names } = setUp({ ...sealedTokens, 'auth.tokenStoredAt': 1 });
  sealer.available = false;
  repository.setCredentials({ accessToken: 'newer', refreshToken: 'fresh' });
  // `fresh` differs from the seeded refresh token, so the stamp moves from 1 to 5000. Both sealed
  // copies must go, or a later launch would take up the replaced tokens.
  expect(all()).toEqual({ 'auth.tokenStoredAt': 5000 });
  expect(repository.getCredentials()).toMatchObject({ accessToken: 'newer', refreshToken: 'fresh' });
  expect(repository.hasStoredTokens()).toBe(true);
  // Two tokens could not be sealed, yet the log gets one line.
  expect(names()).toEqual(['auth.vault.unavailable']);
  repository.clearCredentials();
  expect(repository.hasStoredTokens()).toBe(false);
});

// The last column tells whether the plain value had to be sealed: it wins over a sealed `older`,
// while an equal sealed copy is left as it is.
test.each([
  ['alone', {}, true],
  ['over an older sealed one', { 'auth.accessTokenEnc': sealedForm('older') }, true],
  ['beside its like', { 'auth.accessTokenEnc': sealedForm('access') }, false],
])('a plain copy of an earlier release, %s, is sealed', (_, beside, resealed) => {
  const { repository, all, log } = setUp({ 'auth.accessToken': 'access', ...beside });
  repository.sealStoredTokens();
  expect(all()).toEqual({ 'auth.accessTokenEnc': sealedForm('access') });
  const payload = { key: 'auth.accessToken', resealed };
  expect(log.lines).toEqual([{ level: 'event', name: 'auth.vault.plain-removed', payload }]);
});

test('a full disk keeps nobody from reading', () => {
  const { repository, disk } = setUp({ 'auth.accessToken': 'access', ...sealedTokens });
  disk.isFull = true;
  // The call stands unguarded, so a throw on the full disk would fail the test.
  repository.sealStoredTokens();
  expect(repository.getCredentials()).toMatchObject({ accessToken: 'access', refreshToken: 'refresh' });
});

test('a plain copy can be read where nothing can be sealed, and is left', () => {
  const { repository, all, sealer, names } = setUp({ 'auth.accessToken': 'access' });
  sealer.available = false;
  expect(repository.getCredentials().accessToken).toBe('access');
  expect([all(), names()]).toEqual([{ 'auth.accessToken': 'access' }, []]);
});

test('a copy that does not open counts as none, yet it is there', () => {
  const { repository, names } = setUp({ 'auth.accessTokenEnc': Buffer.from('foreign').toString('base64') });
  // Reading twice shows that the failure to open is logged once, not at each read.
  expect([repository.getCredentials().accessToken, repository.getCredentials().accessToken]).toEqual([null, null]);
  expect(repository.hasStoredTokens()).toBe(true);
  expect(names()).toEqual(['auth.vault.unseal-failed']);
});

// Numbers and texts are converted where they can be, so 5 becomes `'5'` and `'77'` becomes 77. A
// 0, an unreadable number or a record becomes null.
test.each([
  [
    { 'auth.clientId': 5, 'auth.expiresAt': '77' },
    { clientId: '5', expiresAt: 77 },
  ],
  [
    { 'auth.clientId': 0, 'auth.expiresAt': 'soon' },
    { clientId: null, expiresAt: null },
  ],
  [
    { 'auth.accessToken': { a: 1 }, 'auth.clientId': {} },
    { accessToken: null, clientId: null },
  ],
])('reads the damaged %j', (stored, credentials) => {
  expect(setUp(stored).repository.getCredentials()).toMatchObject(credentials);
});

test('a sign-out keeps the service and the time of the last token', () => {
  const kept = { 'auth.apiBaseUrl': 'a', 'auth.tokenUrl': 't', 'auth.clientId': 'c', 'auth.tokenStoredAt': 4 };
  const { repository, all } = setUp({ ...kept, ...sealedTokens, 'auth.scope': 's', 'auth.expiresAt': 1 });
  repository.setRefreshRejection('0123456789abcdef');
  expect(repository.getRefreshRejection()).toEqual({ fingerprint: '0123456789abcdef', at: 5000 });
  repository.clearCredentials();
  // The refusal's fingerprint and time are gone as well, along with the scope.
  expect(all()).toEqual(kept);
});

test('the device keeps its id, also for this run where it can not be stored', () => {
  expect(setUp({ device_id: 'known' }).repository.getDeviceId()).toBe('known');
  const { repository, all, disk } = setUp();
  disk.isFull = true;
  // The second call must answer from memory, since the failed write left nothing to read.
  expect([repository.getDeviceId(), repository.getDeviceId()]).toEqual(['device-1', 'device-1']);
  expect(all()).toEqual({});
});
