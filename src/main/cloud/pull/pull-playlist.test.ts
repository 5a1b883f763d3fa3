/*
 * Runs saves and pulls between two computers that share one account, and checks what the receiving
 * one ends up with: slides, items, files on disk and requests sent. A typical case saves at home,
 * opens at church, then disturbs the account, the transfer or the disk and downloads again. The
 * hooks `account.instead` and `computer.beforeTransfer` run in the middle of a pull, which lets a
 * case change something while it is under way. The table at the end checks landing names without
 * any pull.
 */
import { beforeEach, expect, it } from 'vitest';
import { sourcesOf } from '../../../shared/files/file-sources';
import type { CloudProgress, CloudPullMode } from '../../../shared/ipc/cloud-sync';
import { FOREIGN_ANSWER } from '../../../shared/network/failure-codes';
import { MEDIA_LINK_HOST } from '../../utils/media-link';
import { createAccountRig, createTestAccount, type TestAccount } from '../testing/account-rig';
import { cloudUserMediaFilename } from './landing-name';

/**
 * A name such as 'hall' serves at once as hash, contents and the address that the account gives
 * out, so a file arrives intact when what is stored under its name equals that name.
 */
let account: TestAccount;
let home: ReturnType<typeof createAccountRig>;
let church: ReturnType<typeof createAccountRig>;
beforeEach(() => {
  account = createTestAccount();
  home = createAccountRig(account);
  church = createAccountRig(account);
});

const nobody = () => undefined;
const save = () => home.cloudSync.push(home.playlistId, nobody);
async function open(mode: CloudPullMode = 'new', computer = church, tell: (progress: CloudProgress) => void = nobody) {
  const wanted = { serverPlaylistId: 'server1', mode, title: null, description: null };
  const answer = await computer.cloudSync.pull(wanted, tell);
  return answer.playlistId ?? '';
}
/** A press on "Download missing files"; answers how many came. */
const download = async (playlistId: string) => (await church.issues.downloadMissing(playlistId)).queuedCount;
const logged = (name: string) => church.log.lines.filter((line) => line.name === name).length;

it('a playlist saved at home opens at church with its own pictures and their titles', async () => {
  const hall = home.addPicture('hall');
  home.addPicture('choir');
  home.playlists.addSlide({ playlistId: home.playlistId, fileId: hall });
  home.userMedia.setTitle(hall, 'The hall', 'customer');
  await save();
  const told: CloudProgress[] = [];
  const playlistId = await open('new', church, (progress) => void told.push(progress));
  expect(church.shown(playlistId)).toEqual(['hall', 'choir', 'hall']);
  // Three slides share two files, so the total is 2. Stages without a total print their name
  // alone.
  expect(told.map(({ stage, current, total }) => (total ? `${stage} ${current}/${total}` : stage))).toEqual([
    ...['downloading_playlist', 'downloading_media 0/2', 'downloading_media 2/2', 'done'],
  ]);
  const [choir, first] = church.userMedia.getAll();
  const pulled = { r2Key: 'hall', sourcePlaylistId: playlistId };
  // `customTitleSetHere` is 0 because the title came with the pull, so a later title from home may
  // replace it; one set here as 'customer' stays.
  expect(first).toMatchObject({ ...pulled, mediaType: 'image', customTitle: 'The hall', customTitleSetHere: 0 });
  expect(church.playlists.getSlides(playlistId).map(({ customTitle }) => customTitle)).toEqual([null, null, null]);

  // A title of this computer's own stays; what is here isn't fetched again.
  church.userMedia.setTitle(choir?.fileId ?? '', 'Our choir', 'customer');
  home.userMedia.setTitle(hall, 'The old hall', 'customer');
  await save();
  // Records the second pull alone. Both pictures are found by hash with their files on disk, so no
  // POST for download addresses follows the GET.
  account.asked.length = 0;
  await open('duplicate');
  expect(account.asked).toEqual(['GET /playlists/server1']);
  expect(church.userMedia.getAll().map(({ customTitle }) => customTitle)).toEqual(['Our choir', 'The old hall']);
});

it('an original of the operator’s is played where it lies, and never taken for a download', async () => {
  home.addPicture('hall');
  await save();
  const own = church.addPicture('hall');
  const playlistId = await open();
  expect(church.playlists.getSlides(playlistId)[0]?.primaryFileId).toBe(own);
  // A source playlist would mark the item as a download, to be deleted with its file; `stamp`
  // therefore sets it for pulled files alone.
  expect(church.userMedia.getItem(own)?.sourcePlaylistId).toBeNull();
});

it('a file that has vanished comes back to the item that lost it', async () => {
  home.addPicture('hall');
  await save();
  const first = await open();
  const [item] = church.userMedia.getAll();
  church.disk.clear();
  // The bytes land on the path that the item already holds, so it is found by that path and no
  // second one is added. The first playlist therefore shows its picture again too.
  const second = await open('duplicate');
  expect([church.shown(first), church.shown(second)]).toEqual([['hall'], ['hall']]);
  expect(church.userMedia.getAll().map(({ fileId }) => fileId)).toEqual([item?.fileId]);

  // An original on a drive that isn't there is remembered.
  const own = church.addPicture('choir');
  home.addPicture('choir');
  await save();
  church.disk.delete('/home/choir.jpg');
  await open('duplicate');
  // The item was still an original, so `playFrom` calls `keepCopy`. With `originalPath` filled,
  // `stamp` leaves the source playlist null even though the file now played is a pulled one.
  expect(church.userMedia.getItem(own)).toMatchObject({
    ...{ localPath: '/profile/pulled/choir.jpg', originalPath: '/home/choir.jpg', sourcePlaylistId: null },
  });
});

it('an answer that lists nothing is no empty account', async () => {
  home.addPicture('hall');
  await save();
  expect(await church.cloudSync.list()).toHaveLength(1);
  account.instead = () => ({});
  await expect(church.cloudSync.list()).rejects.toThrow(FOREIGN_ANSWER);
});

it('what isn’t the file itself never takes its place, and the slide goes on waiting for it', async () => {
  home.addPicture('hall');
  await save();
  // The contents no longer match the hash: `bring` throws before the rename and removes the
  // unfinished file. The account didn't report the file as expired, so the slide isn't marked and
  // can still be filled later.
  account.files.set('hall', 'This site is blocked');
  const playlistId = await open();
  expect([church.shown(playlistId), [...church.disk], church.userMedia.getAll()]).toEqual([[null], [], []]);
  expect(church.playlists.getSlides(playlistId)[0]?.availabilityStatus).toBe('missing_local');
  account.files.set('hall', 'hall');
  expect(await download(playlistId)).toBe(1);
  expect(church.shown(playlistId)).toEqual(['hall']);
});

it('what the account has lost marks its slide, and one file that fails keeps none from the others', async () => {
  for (const name of ['hall', 'choir', 'organ']) home.addPicture(name);
  await save();
  account.files.delete('hall');
  church.computer.beforeTransfer = (url) => {
    if (url === 'choir') throw new Error('broken off');
  };
  const playlistId = await open();
  const slides = church.playlists.getSlides(playlistId);
  expect(slides.map(({ availabilityStatus }) => availabilityStatus)).toEqual([
    ...['media_expired', 'missing_local', 'available'],
  ]);
  expect(logged('cloud.pull.user-media-download-failed')).toBe(1);

  // Asked for again, each goes to its own slide, wherever that is now.
  church.computer.beforeTransfer = nobody;
  account.files.set('hall', 'hall');
  // The order goes from hall, choir, organ to choir, organ, hall, so linking by a remembered
  // position would put pictures on the wrong slides.
  church.playlists.moveTopLevel(slides[0]?.id ?? '', 2);
  expect(await download(playlistId)).toBe(2);
  expect(church.shown(playlistId)).toEqual(['choir', 'organ', 'hall']);
  // The slide still names its item and only the bytes are gone, so one file comes back; after that
  // nothing is lacking and the count is 0.
  church.disk.delete('/profile/pulled/organ.jpg');
  expect(await download(playlistId)).toBe(1);
  expect(church.shown(playlistId)).toEqual(['choir', 'organ', 'hall']);
  expect(await download(playlistId)).toBe(0);
});

it('own media that never came, or was deleted here, is offered as long as the account has it', async () => {
  const hall = home.addPicture('hall');
  home.playlists.addGroupSlide({ playlistId: home.playlistId, backdrop: { kind: 'image', file_id: hall } });
  await save();
  church.computer.beforeTransfer = () => {
    throw new Error('broken off');
  };
  const playlistId = await open();
  church.computer.beforeTransfer = nobody;
  const { validatePlaylist, getMissingBackgroundIssues } = church.issues;
  const offered = () => [
    ...validatePlaylist(playlistId, true).issues.map((issue) => [issue.reason, ...sourcesOf(issue)]),
    getMissingBackgroundIssues(playlistId).canDownload,
  ];
  expect(offered()).toEqual([['Content not downloaded', 'account'], true]);
  // One file arrives but 2 are counted, since the count is of references placed: the slide and the
  // group's backdrop both name hall.
  expect([await download(playlistId), offered()]).toEqual([2, [false]]);

  const deleteIt = () => {
    const [item] = church.userMedia.getAll();
    church.disk.clear();
    church.files.deleteOrSoftDelete(item?.fileId ?? '');
  };
  deleteIt();
  expect(offered()).toEqual([['User media removed', 'account'], true]);
  expect([await download(playlistId), offered()]).toEqual([2, [false]]);
  deleteIt();
  // The account now reports the file as expired and `fetch` passes that on to `forgetInAccount`,
  // so 'account' disappears from the sources and nothing is offered for download.
  account.files.clear();
  expect([await download(playlistId), offered()]).toEqual([0, [['User media removed'], false]]);
});

it('what this computer knows by name alone is fetched, wherever the playlist plays it', async () => {
  const add = (fileId: string) => home.addFile(fileId, 'video', { accessType: 'stock' });
  home.playlists.addSlide({ playlistId: home.playlistId, fileId: add('countdown') });
  home.playlists.addSlide({ playlistId: home.playlistId, fileId: add('paused') });
  const backdrop = { kind: 'video', file_id: add('loop') };
  const { id } = home.playlists.addGroupSlide({ playlistId: home.playlistId, backdrop });
  const autoPadConfig = JSON.stringify({ background: { type: 'video', file_id: add('drop') } });
  home.playlists.setTransition({ playlistId: home.playlistId, fromSlideId: id, type: 'auto_pad', autoPadConfig });
  await save();
  // A slide, a group's backdrop and a transition's config name one of these each, so all three
  // places have to be searched. Failed files are queued again, while the paused one below is left
  // alone.
  for (const fileId of ['countdown', 'loop', 'drop']) church.addFile(fileId, 'video', { status: 'failed' });
  church.addFile('paused', 'video', { status: 'paused' });
  await open();
  expect(church.queued).toEqual(['countdown', 'loop', 'drop']);
});

it('a playlist isn’t replaced whose service began, or that was changed, while the account was asked', async () => {
  home.addPicture('hall');
  await save();
  const first = await open();
  church.playlists.update(first, { description: 'Ours' });
  // Runs while the account is being asked, so a check made only beforehand would miss it. The
  // replacement has to look again once the answer is in.
  account.instead = () => {
    church.computer.playing = first;
  };
  await expect(open('replace')).rejects.toThrow('playing');
  expect(church.shown(first)).toEqual(['hall']);
  church.computer.playing = '';
  account.instead = () => void church.playlists.update(first, { finalAction: 'loop' });
  await expect(open('replace')).rejects.toThrow('changed');
  expect(church.playlists.getById(first)).toMatchObject({ finalAction: 'loop' });
  account.instead = nobody;
  const second = await open('replace');
  expect(church.playlists.getById(first)).toBeNull();
  expect(church.playlists.getById(second)).toMatchObject({ serverId: 'server1', description: 'Ours' });
  expect(church.userMedia.getAll()).toMatchObject([{ sourcePlaylistId: second }]);
});

it('what was changed here since the last save is told before another copy takes its place', async () => {
  const isChanged = ({ cloudSync }: typeof church) => cloudSync.findLocal('server1')?.changedHere;
  const show = home.playlists.addGroupSlide({ playlistId: home.playlistId }).id;
  const backdrop = { kind: 'image', file_id: home.addPicture('hall') };
  home.playlists.addGroupSlide({ playlistId: home.playlistId, backdrop });
  home.playlists.setTransition({ playlistId: home.playlistId, fromSlideId: show, type: 'auto_pad' });
  await save();
  church.computer.beforeTransfer = () => {
    throw new Error('broken off');
  };
  const playlistId = await open();
  // The church copy still lacks its files here, which must not pass for an edit made there.
  expect([isChanged(home), isChanged(church)]).toEqual([false, false]);
  // Files that come later are no change.
  church.computer.beforeTransfer = nobody;
  expect([await download(playlistId), isChanged(church)]).toEqual([2, false]);

  home.playlists.setTransition({ playlistId: home.playlistId, fromSlideId: show, type: 'crossfade' });
  church.playlists.addSlide({ playlistId, fileId: church.addPicture('choir') });
  expect([isChanged(home), isChanged(church)]).toEqual([true, true]);
  // The body is already built when this runs, so the new title isn't in what is sent. Taking the
  // playlist for saved regardless would hide that edit.
  account.instead = (path, body) => {
    if (body && path.startsWith('/playlists/')) home.playlists.update(home.playlistId, { title: 'Named meanwhile' });
  };
  await save();
  expect(isChanged(home)).toBe(true);
});

it('a playlist of a newer version is kept as a stub until this one can open it', async () => {
  const data = { slides: [{ position: 0, slide_type: 'background' }], min_app_version: { desktop: '4.0' } };
  account.playlists.set('server1', { name: '', data, updated_at: 1_750_000_000 });
  const { cloudSync, computer, playlists } = church;
  const wanted = { serverPlaylistId: 'server1', mode: 'new', title: null, description: null } as const;
  expect(await cloudSync.pull(wanted, nobody)).toMatchObject({ gated: true, minAppVersion: '4.0', playlistId: null });
  expect(playlists.getAll()).toHaveLength(1);
  expect(cloudSync.listStubs()).toMatchObject([
    { server_id: 'server1', title: 'Untitled', cloud_updated_at: 1_750_000_000 },
  ]);
  // A local playlist now has the stub's server id, which is why removing the stub is refused
  // below.
  playlists.update(church.playlistId, { serverId: 'server1' });
  expect([cloudSync.removeStub(''), cloudSync.removeStub('server1')]).toEqual(['no-id', 'local-copy-exists']);
  // 4.0.0 meets the minimum of 4.0, so the stub is neither listed nor kept, and the pull after it
  // yields a playlist.
  computer.appVersion = '4.0.0';
  expect([cloudSync.listStubs(), playlists.getStub('server1')]).toEqual([[], null]);
  expect(await open()).not.toBe('');
});

it('nothing is written for a customer who has left, nor sent to another', async () => {
  home.addPicture('hall');
  await save();
  // The visit ends before any file is fetched. `fetch` in `fetchFiles` checks it outside its
  // `try`, so leaving ends the whole pull instead of being logged as one failed file.
  account.instead = (path) => {
    if (path === '/files/download-urls') void church.term.end();
  };
  await expect(open()).rejects.toThrow('left');
  expect(church.userMedia.getAll()).toEqual([]);
  expect(church.queued).toEqual([]);
  // Here the customer leaves during the transfer. `land` checks the visit again once the file is
  // in place and, as no item holds that path, removes it; the check that closes `fetchFiles` then
  // rejects the pull.
  church.computer.beforeTransfer = () => void church.term.end();
  account.instead = nobody;
  await expect(open('duplicate')).rejects.toThrow('left');
  expect([church.userMedia.getAll(), church.disk.size]).toEqual([[], 0]);
});

it('pictures that the brand links show small ones first, and only the right ones later', async () => {
  const link = (name: string) => `https://${MEDIA_LINK_HOST}/${name}`;
  const picture = (hash: string, url: string) => ({
    ...{ type: 'user_file', hash, filename: `${hash}.jpg`, media_type: 'image', url, preview_url: link('small') },
  });
  const refs = [picture('hall', link('hall')), picture('choir', link('moved'))];
  const slides = refs.map((file_reference, position) => ({ position, slide_type: 'media', file_reference }));
  const options = { mode: 'duplicate', title: 'Welcome', defaultId: 'welcome' } as const;
  const { playlistId, filesToDownload } = church.applyPayload({ data: { slides } }, options);
  await church.included.fill(playlistId, filesToDownload);
  const previews = () => church.playlists.getSlides(playlistId).map(({ layers }) => Object(layers.visual).preview_url);
  expect(previews()).toEqual([link('small'), link('small')]);

  // Hall's link gives the right contents, while choir's stored link gives others and fails the
  // hash check. What lies under choir's new link doesn't count yet, as no reference names it.
  account.files.set(link('hall'), 'hall').set(link('moved'), 'something else').set(link('choir'), 'choir');
  expect(await download(playlistId)).toBe(1);
  expect(previews()).toEqual([undefined, link('small')]);
  expect([...church.disk.keys()]).toEqual(['/profile/pulled/hall.jpg']);
  // `r2Key` stays null because a link served the file and not the account; `stamp` is skipped for
  // linked files, so no playlist claims the item.
  expect(church.userMedia.getAll()).toMatchObject([{ r2Key: null, sourcePlaylistId: null }]);
  // Matched by hash, choir now takes the link offered today in place of the stored one.
  church.computer.included = { data: { slides: [{ file_reference: picture('choir', link('choir')) }] } };
  await download(playlistId);
  expect(church.shown(playlistId)).toEqual(['hall', 'choir']);
  // A reference with a followable link isn't asked for at the account, even after that link has
  // failed.
  expect(account.asked).toEqual([]);
});

// The ending is made fit for the disk first and cut to 16 characters after: 'mp4?x=1' becomes
// 'mp4_x_1', and the 26 letters stop at 'p'. A name that ends in its dot, or only begins with one,
// has no ending, so no dot is appended either.
it.each([
  ['Sunrise.JPG', '3f9a.JPG'],
  ['../../../Library/Sunrise.jpg', '3f9a.jpg'],
  ['Welcome: Intro.mp4', '3f9a.mp4'],
  ['README', '3f9a'],
  ['Sunrise.', '3f9a'],
  ['.hidden', '3f9a'],
  ['clip.mp4?x=1', '3f9a.mp4_x_1'],
  ['clip.abcdefghijklmnopqrstuvwxyz', '3f9a.abcdefghijklmnop'],
  ['clip.m🎵4', '3f9a.m_4'],
])('"%s" lands as "%s"', (sent, landed) => expect(cloudUserMediaFilename('3f9a', sent)).toBe(landed));
