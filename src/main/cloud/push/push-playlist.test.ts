/*
 * Runs whole saves through a rig against a test account, and checks the requests made, their order
 * and what both sides hold afterwards. `account.asked` lists the requests and `told` collects the
 * progress of `push`. Faults and changes in mid-save are brought in through `account.instead`,
 * `account.request` and `rig.computer.beforeTransfer`. A second rig on the same account plays
 * another computer.
 */
import { beforeEach, expect, it } from 'vitest';
import { CLOUD_PLAYLISTS_COPY } from '../../../shared/customer-copy/playlists';
import type { CloudProgress } from '../../../shared/ipc/cloud-sync';
import { recordOf } from '../../../shared/values/json';
import { createAccountRig, createTestAccount, refusal, type TestAccount } from '../testing/account-rig';

let account: TestAccount;
let rig: ReturnType<typeof createAccountRig>;
let told: CloudProgress[];
beforeEach(() => {
  account = createTestAccount();
  rig = createAccountRig(account);
  told = [];
});

const push = () => rig.cloudSync.push(rig.playlistId, (progress) => void told.push(progress));
/**
 * Looks at the first playlist of the account only, and gives undefined while there is none, which
 * the failing saves rely on.
 */
const savedHashes = () => recordOf([...account.playlists.values()][0]).user_file_hashes;
const serverId = () => rig.playlists.getById(rig.playlistId)?.serverId;

it('a playlist without own media is sent alone, and keeps its place in the account', async () => {
  rig.addCards('Welcome');
  expect(await push()).toEqual({ success: true, serverId: 'server1' });
  expect(await push()).toEqual({ success: true, serverId: 'server1' });
  // The first save has nothing to compare with and only writes; the second looks at what the
  // account holds before it writes. No request concerns files.
  expect(account.asked).toEqual(['PUT /playlists/server1', 'GET /playlists/server1', 'PUT /playlists/server1']);
  // The upload stage is told even when there is nothing to upload.
  expect(told.slice(0, 3).map(({ stage }) => stage)).toEqual(['uploading_media', 'saving', 'done']);
});

it('two saves at once make one playlist in the account', async () => {
  rig.addCards('Welcome');
  await Promise.all([push(), push()]);
  // Had each save taken an id of its own, there would be two keys here.
  expect([...account.playlists.keys()]).toEqual(['server1']);
});

it('a file is sent as it is now, once, and also when its slide is added during the save', async () => {
  const edited = rig.addPicture('hall');
  // A second slide with the same file, which still has to be uploaded only once.
  rig.playlists.addSlide({ playlistId: rig.playlistId, fileId: edited });
  const held = rig.addPicture('choir');
  for (const fileId of [edited, held])
    rig.files.update(fileId, { previewImagePath: '/small.webp', durationSeconds: 9 });
  const early = rig.addPicture('early');
  // A row without a hash: the first hash found for it is no sign of an edit, so its preview has to
  // survive.
  rig.files.update(early, { previewImagePath: '/early.webp', contentHash: null });
  rig.addPicture('gone');
  rig.disk.set('/home/hall.jpg', 'hall, edited');
  rig.disk.delete('/home/gone.jpg');
  // The account holds these two already, so they need no upload.
  for (const hash of ['choir', 'early']) account.files.set(hash, hash);
  // The slide comes while 'hall, edited' is being sent, after the playlist was first looked at.
  // The save has to look again before it writes, or 'late' would be missing from it.
  rig.computer.beforeTransfer = (url) => {
    if (url === 'put:hall, edited') rig.addPicture('late');
  };
  await push();
  expect([...account.files.keys()].sort()).toEqual(['choir', 'early', 'hall, edited', 'late']);
  // 'gone' is still named by the playlist, though its bytes can't be read and never reached the
  // account.
  expect(savedHashes()).toEqual(['hall, edited', 'choir', 'early', 'gone', 'late']);
  // The changed hash cleared the preview and duration, which belonged to the old bytes; the upload
  // then set `r2Key` anew. The size is the 12 characters of 'hall, edited'.
  expect(rig.userMedia.getItem(edited)).toMatchObject({
    contentHash: 'hall, edited',
    fileSize: 12,
    r2Key: 'hall, edited',
    previewImagePath: null,
    durationSeconds: null,
  });
  expect(rig.userMedia.getItem(held)).toMatchObject({ r2Key: 'choir', previewImagePath: '/small.webp' });
  expect(rig.userMedia.getItem(early)).toMatchObject({ contentHash: 'early', previewImagePath: '/early.webp' });
  // 'early' is told as well, since its hash went from null to a value; 'choir' kept its hash and
  // isn't.
  expect(rig.computer.toldChanged).toEqual([edited, early]);
  const uploads = told.filter(({ filename }) => filename);
  // The total is 1 because 'late' is added only during this very transfer.
  expect(uploads[0]).toEqual({
    ...{ stage: 'uploading_media', current: 1, total: 1, filename: 'hall.jpg', uploadedBytes: 0, totalBytes: 12 },
  });
  expect(uploads[1]?.uploadedBytes).toBe(12);
});

it('a large file goes in parts, and what a lost connection broke off is sent again', async () => {
  rig.addPicture('0123456789');
  const parts = [1, 2, 3].map((part_number) => ({ part_number, url: `part${part_number}` }));
  // Undefined leaves the other paths to the account's usual answer.
  account.instead = (path) =>
    path === '/files/upload-request' ? { upload_method: 'multipart', upload_id: 'up', parts } : undefined;
  // The second part fails at 2 and at 1, and passes at the third attempt.
  let failures = 2;
  rig.computer.beforeTransfer = (url) => {
    if (url === 'part2' && failures-- > 0) throw Object.assign(new Error('reset'), { code: 'ECONNRESET' });
  };
  await push();
  // Ten bytes over three parts give 4, 4 and 2. Attempts that broke off aren't listed, and parts
  // already sent aren't sent again.
  expect(account.asked.slice(1, 6)).toEqual([
    'POST /files/upload-request',
    '0-3',
    '4-7',
    '8-9',
    'POST /files/upload-confirm',
  ]);
  // One wait for each failure, the second twice as long.
  expect(rig.computer.waits).toEqual([1000, 2000]);
});

// Each row has its name, the faults by request path or 'transfer', the message expected and the
// number of requests made until the save ends.
it.each<[string, Partial<Record<string, () => unknown>>, string, number]>([
  [
    'an address has run out',
    { transfer: () => new Error('R2 upload failed: HTTP 403') },
    'R2 upload failed: HTTP 403',
    2,
  ],
  ['the line is dead', { transfer: () => Object.assign(new Error('no route'), { code: 'ENETDOWN' }) }, 'no route', 2],
  ['the confirmation fails', { '/files/upload-confirm': () => new Error('timed out') }, 'timed out', 3],
  [
    'a file is refused',
    { '/files/upload-request': () => refusal(422, 'type', 'Not that type.') },
    'hall.jpg: Not that type.',
    2,
  ],
  [
    'the playlist is too large',
    { '/playlists/server1': () => refusal(413, 'data_too_large', '') },
    CLOUD_PLAYLISTS_COPY.tooLarge,
    4,
  ],
])('a save ends where %s, and the next one begins anew', async (_, faults, message, requests) => {
  const fileId = rig.addPicture('hall');
  // Makes a new error for each call; a place without a fault returns undefined and the request
  // goes on.
  const failAt = (place: string): void => {
    const fault = faults[place];
    if (fault) throw fault();
  };
  account.instead = (path) => failAt(path);
  rig.computer.beforeTransfer = () => failAt('transfer');
  await expect(push()).rejects.toThrow(message);
  expect(account.asked).toHaveLength(requests);
  // Neither side keeps a trace of the playlist, so the next save starts as a first one.
  expect([serverId(), savedHashes()]).toEqual([null, undefined]);
  // Only the row with 4 requests gets past the confirmation. There the file is up and stays known
  // as such, though the playlist was refused.
  expect(rig.userMedia.getItem(fileId)?.r2Key).toBe(requests === 4 ? 'hall' : null);
});

it('an older copy never replaces what a newer version has saved', async () => {
  rig.addCards('Welcome');
  const { playlistId, playlists, computer } = rig;
  playlists.update(playlistId, { serverId: 'a/b' });
  playlists.upsertStub({ serverId: 'a/b', minAppVersion: '4.0' });
  await expect(push()).rejects.toThrow(CLOUD_PLAYLISTS_COPY.savedByNewer);
  // The stub alone is enough to refuse, before anything is asked.
  expect(account.asked).toEqual([]);
  computer.appVersion = '4.0.0';
  await push();
  // '4.0.0' satisfies '4.0'. The slash in the id is escaped, or it would split the path.
  expect(account.asked).toEqual(['GET /playlists/a%2Fb', 'PUT /playlists/a%2Fb']);
  expect(playlists.getStub('a/b')).toBeNull();

  // One that this computer has never tried to open.
  const newer = { name: 'Newer', data: { slides: [], min_app_version: { desktop: '5.0' } } };
  account.playlists.set('a/b', newer);
  // Pressed twice, because the first refusal leaves a stub behind and the second press has to be
  // refused with that in place.
  for (const _press of 'ab') await expect(push()).rejects.toThrow(CLOUD_PLAYLISTS_COPY.savedByNewer);
  expect([account.playlists.get('a/b'), playlists.getStub('a/b')?.minAppVersion]).toEqual([newer, '5.0']);
});

it('what another computer has saved since is replaced only when that is wanted', async () => {
  rig.addCards('Welcome');
  await push();
  const church = createAccountRig(account);
  const wanted = { serverPlaylistId: 'server1', mode: 'new', title: null, description: null } as const;
  // The answer may be one without a `playlistId`; spreading it into a new object lets the field be
  // taken with a default.
  const { playlistId = '' } = { ...(await church.cloudSync.pull(wanted, () => undefined)) };
  church.playlists.update(playlistId ?? '', { title: 'Changed at church' });
  const names = () => [...account.playlists.values()].map((playlist) => recordOf(playlist).name);
  await church.cloudSync.push(playlistId ?? '', () => undefined);
  expect(await push()).toEqual({ success: false, changedElsewhere: true });
  expect(names()).toEqual(['Changed at church']);
  // The one that is replaced is the one that was told.
  const replace = () => rig.cloudSync.push(rig.playlistId, () => undefined, true);
  church.playlists.update(playlistId ?? '', { title: 'Changed again' });
  await church.cloudSync.push(playlistId ?? '', () => undefined);
  // Consent was for 'Changed at church', but the account now holds 'Changed again', so even the
  // wanted replacement is refused once more.
  expect([await replace(), names()]).toEqual([{ success: false, changedElsewhere: true }, ['Changed again']]);
  // The refusal before told of the newest state, so this one goes through, and a plain save after
  // it finds nothing foreign.
  await replace();
  expect([names(), await push()]).toEqual([['Sunday'], { success: true, serverId: 'server1' }]);
  // Deleted from there, it is saved anew.
  account.playlists.clear();
  await push();
  expect(names()).toEqual(['Sunday']);
});

it('a save whose answer is lost is the same playlist when it is made again', async () => {
  rig.addCards('Welcome');
  const { request } = account;
  // The account carries out the request before the error is thrown, so it has the playlist while
  // this computer sees a failure.
  account.request = async (path, options) => {
    await request(path, options);
    throw new Error('connection lost');
  };
  await expect(push()).rejects.toThrow('lost');
  account.request = request;
  // The id is known here although no answer came; without it the next save would make a second
  // playlist.
  expect(rig.cloudSync.findLocal('server1')).toMatchObject({ id: rig.playlistId, serverId: 'server1' });
  rig.addCards('Goodbye');
  expect(await push()).toEqual({ success: true, serverId: 'server1' });
  expect([...account.playlists.keys()]).toEqual(['server1']);
});

it('songs are saved from a computer that has none of them', async () => {
  const { playlistId, playlists } = rig;
  // A song that is missing here still counts as something to save, unlike the missing file in the
  // next test.
  playlists.addSlide({ playlistId, layers: { song: { songId: 'grace' } }, availabilityStatus: 'missing' });
  expect(await push()).toEqual({ success: true, serverId: 'server1' });
});

it('nothing that plays is nothing to save', async () => {
  await expect(push()).rejects.toThrow(CLOUD_PLAYLISTS_COPY.nothingAvailable);
  rig.addPicture('hall');
  const [slide] = rig.playlists.getSlides(rig.playlistId);
  // One slide is there, but its file isn't, which is refused just like a playlist without slides.
  rig.playlists.updateAvailability(slide?.id ?? '', 'missing_local');
  await expect(push()).rejects.toThrow(CLOUD_PLAYLISTS_COPY.nothingAvailable);
  await expect(rig.cloudSync.push('nobody', () => undefined)).rejects.toThrow('Playlist not found');
});
