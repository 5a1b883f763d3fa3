/*
 * Drives the cloud channels as a window would, by channel name and unchecked argument, with a test
 * account behind them. `openChannels` registers the real handlers with a registry that only
 * remembers them, and `ask` calls one. The tests then look at the answer, at the requests that
 * reached the account and at the progress that was pushed. Together they hold that a bad id stops
 * before the account, and that a failed request comes back as a value instead of a rejection.
 */
import { expect, it, vi } from 'vitest';
import { SESSION_EXPIRED_COPY } from '../../../shared/customer-copy/account';
import { networkSentence } from '../../../shared/customer-copy/network';
import { CLOUD_PLAYLISTS_COPY } from '../../../shared/customer-copy/playlists';
import { contract } from '../../../shared/ipc';
import { FOREIGN_ANSWER, SERVICE_DOWN, strangerFailure } from '../../../shared/network/failure-codes';
import { createAccountRig, createTestAccount, refusal } from '../testing/account-rig';
import { registerCloudSyncNamespaces } from './register-cloud-sync';

function openChannels() {
  const account = createTestAccount();
  const rig = createAccountRig(account);
  const answers = new Map<string, (...args: unknown[]) => unknown>();
  const pushed = vi.fn();
  const nothing = () => undefined;
  registerCloudSyncNamespaces({
    ipc: { handle: (channel, answer) => void answers.set(channel, answer), on: nothing, handleSync: nothing },
    cloudSync: rig.cloudSync,
    push: pushed,
    log: rig.log,
  });
  // Being async, it turns whatever a handler throws at once into a rejection; a channel nobody
  // registered answers undefined.
  const ask = async (channel: string, asked?: unknown) => answers.get(`cloud:${channel}`)?.(asked);
  return { account, rig, pushed, ask, channels: [...answers.keys()] };
}

it('no id, and none that would lead elsewhere, reaches the account', async () => {
  const { account, pushed, ask, channels } = openChannels();
  // Compares the order too, so each channel of the contract has its handler and there are no
  // others.
  expect(channels).toEqual(Object.values(contract.cloudSync).map(({ channel }) => channel));
  const noPlaylist = { success: false, error: 'No playlist' };
  for (const channel of ['push', 'pull', 'delete', 'remove-stub']) expect(await ask(channel)).toEqual(noPlaylist);
  for (const serverPlaylistId of ['', '..', 5]) {
    expect([await ask('pull', { serverPlaylistId }), await ask('delete', { serverPlaylistId })]).toEqual([
      ...[noPlaylist, noPlaylist],
    ]);
    expect(await ask('find-local', { serverPlaylistId })).toBeNull();
  }
  // An empty id isn't a missing one: it gets as far as `removeStub`, which gives its own reason,
  // while the bare call above was turned away beforehand.
  expect(await ask('remove-stub', { serverPlaylistId: '' })).toEqual({ success: false, reason: 'no-id' });
  expect([account.asked, pushed.mock.calls]).toEqual([[], []]);
  // More than dots, so it is let through; the encoded slash keeps it a single segment of the path,
  // and the request can't climb to another address.
  await ask('delete', { serverPlaylistId: '../files' });
  expect(account.asked).toEqual(['DELETE /playlists/..%2Ffiles']);
});

it('a playlist goes and comes back, and its progress is told', async () => {
  const { rig, pushed, ask } = openChannels();
  rig.addCards('Welcome');
  expect(await ask('push', { playlistId: rig.playlistId })).toEqual({ success: true, serverId: 'server1' });
  expect(await ask('list')).toMatchObject({ success: true, playlists: [{ id: 'server1', name: 'Sunday' }] });
  const serverPlaylistId = 'server1';
  expect(await ask('find-local', { serverPlaylistId })).toMatchObject({ id: rig.playlistId, title: 'Sunday' });
  const copy = { serverPlaylistId, mode: 'duplicate', title: 'Evening', description: 5 };
  expect(await ask('pull', copy)).toMatchObject({ success: true, expiredMedia: [], queuedFileIds: ['pad'] });
  expect(rig.playlists.getAll().map(({ title }) => title)).toContain('Evening');
  // A set, because how often progress is told doesn't matter here, only that pushing and pulling
  // each use their own channel.
  expect(new Set(pushed.mock.calls.map(([channel]) => channel))).toEqual(
    new Set(['cloud:push-progress', 'cloud:pull-progress']),
  );
  expect(await ask('delete', { serverPlaylistId })).toEqual({ success: true });
  expect(await ask('list')).toEqual({ success: true, playlists: [] });
});

// Each row gives the failure and where its answer departs from the bare one, which carries the
// failure's own message and no code. An empty object therefore also asserts that no code is added.
// The 401 appears twice: with the code 'session-expired' it asks for a new sign-in, without it the
// service counts as down. The R2 row has 403 only in its message, not as a status, so it isn't
// taken for a missing permission.
it.each([
  [
    'the service refuses for want of a permission',
    refusal(403, 'insufficient_scope', ''),
    { code: 'insufficient_scope' },
  ],
  ['it refuses for another reason', refusal(409, 'busy', ''), {}],
  ['it fails itself', refusal(503, 'busy', ''), { error: networkSentence(SERVICE_DOWN) }],
  ['it can’t renew the sign-in', refusal(401, 'unauthenticated', ''), { error: networkSentence(SERVICE_DOWN) }],
  [
    'the sign-in has run out',
    Object.assign(new Error('HTTP 401'), { statusCode: 401, code: 'session-expired' }),
    { error: SESSION_EXPIRED_COPY.prompt },
  ],
  ['a page answers in its place', strangerFailure(FOREIGN_ANSWER), { error: networkSentence(FOREIGN_ANSWER) }],
  [
    'there is no room here',
    Object.assign(new Error('database or disk is full'), { code: 'SQLITE_FULL' }),
    { error: expect.stringContaining('the disk is full'), code: 'disk-full' },
  ],
  ['an address has run out', new Error('R2 upload failed: HTTP 403'), {}],
  [
    'the connection is lost',
    Object.assign(new Error('socket hang up'), { code: 'ECONNRESET' }),
    { error: CLOUD_PLAYLISTS_COPY.noConnection },
  ],
])('a failure is an answer, which offers a new sign-in only where %s', async (_, failure, more) => {
  const { account, ask } = openChannels();
  account.instead = () => {
    throw failure;
  };
  // `more` is spread last, so a sentence given in the row replaces the raw message.
  const answer = { success: false, error: failure.message, ...more };
  expect(await ask('pull', { serverPlaylistId: 'a' })).toEqual(answer);
  expect(await ask('delete', { serverPlaylistId: 'a' })).toEqual(answer);
  // The list fails in the same words, but still carries an array for the window to show.
  expect(await ask('list')).toEqual({ ...answer, playlists: [] });
});
