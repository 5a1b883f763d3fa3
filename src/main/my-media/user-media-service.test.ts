/*
 * Runs the media service against a real test database and an in-memory disk, and checks what it
 * leaves in both. Tests put file contents straight onto the disk, bring paths in through the
 * service, change the disk or the computer's state, then compare returned answers, database rows
 * and remaining files. A file's content is also its hash here, so comparing strings tells which
 * bytes an item holds. Work that goes on in the background is stepped through the rig's wait hook,
 * which has to be set before the call that starts the waiting.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { PlaybackFault, Played } from '../../shared/files/playback-fault';
import { contract } from '../../shared/ipc';
import { mp4File, track, uint32 } from '../../shared/stem-audio/fixtures/mp4-file';
import { registerUserMediaNamespace } from './channels/register-user-media';
import { createMediaRig } from './testing/media-rig';

let rig: ReturnType<typeof createMediaRig>;
// A new rig for each test, so no rows, files or copy numbers carry over. The helpers below read
// the variable when they are called, and so reach the current one.
beforeEach(() => {
  rig = createMediaRig();
});

const JPEG = '\xff\xd8\xff\xe0 a picture';
/**
 * Twelve characters, one for each byte. The poster test relies on that length, because it builds
 * the expected file name from the first twelve.
 */
const MP4 = '\0\0\0\x20ftypisom';
/**
 * Writes behind the service's back, as another program would, and replaces what the path held
 * before.
 */
const put = (files: Readonly<Record<string, string>>) => {
  for (const [path, content] of Object.entries(files)) rig.disk.set(path, content);
};
/**
 * Leaves refusals out, so a refused path makes the list shorter instead of failing. That is why
 * callers destructure with a default of ''.
 */
const idsOf = async (...paths: string[]) =>
  (await rig.service.registerFiles(paths)).registered.map(({ file_id }) => file_id);

it('takes what it plays, tells why it doesn’t take the rest, and takes no file twice', async () => {
  put({
    '/home/Hall.JPG': JPEG,
    '/home/film.mp4': MP4,
    '/home/a.png': JPEG,
    '/home/a.mkv': MP4,
    '/home/film': MP4,
    '/home/new.mp4': '',
    '/home/songs.mp3': 'folder',
  });
  // Ten paths: Hall twice is registered, six are refused with a reason, and the empty string and
  // the number are dropped without an error.
  const paths = [
    '/home/Hall.JPG',
    '',
    5,
    '/home/a.png',
    '/home/a.mkv',
    '/home/film',
    '/home/new.mp4',
    '/home/songs.mp3',
    '/home/none.mp4',
    '/home/Hall.JPG',
  ];
  const { registered, errors } = await rig.service.registerFiles(paths);
  // The order is that of the paths. The folder is told by its content, which the rig's stat reads
  // as not being a file, and none.mp4 was never put on the disk, so reading it throws.
  expect(errors.map(({ error }) => error)).toEqual([
    'File contents do not match extension',
    'Unsupported format: .mkv',
    'Unsupported format',
    'The file is empty',
    'Not a file',
    "The file can't be read",
  ]);
  const hall = {
    ...{ filename: 'Hall.JPG', extension: 'jpg', media_type: 'image', file_size: JPEG.length, content_hash: JPEG },
    ...{ local_path: '/home/Hall.JPG', original_path: null, preview_image_path: null, user_media: true },
  };
  expect(registered).toMatchObject([hall, hall]);
  expect(registered[0]).toEqual(registered[1]);
  // Both calls run at once and must agree on one item. With Hall that makes two rows; a lookup and
  // an insert that let the other call in between would make three.
  expect((await Promise.all([idsOf('/home/film.mp4'), idsOf('/home/film.mp4')])).flat()).toHaveLength(2);
  expect(rig.media.getAll()).toHaveLength(2);
});

it('keeps a copy of what is brought in, or takes nothing', async () => {
  put({ '/home/Hall.jpg': JPEG });
  await rig.keepCopy.turnOn(false);
  // With no space the registration has to fail as a whole: an item without its copy would break
  // what the setting promises.
  rig.computer.freeBytes = 0;
  expect((await rig.service.registerFiles(['/home/Hall.jpg'])).errors).toEqual([
    { path: '/home/Hall.jpg', error: 'Not enough space on this computer to keep a copy' },
  ]);
  // Unlike 0, null doesn't hold the copy back.
  rig.computer.freeBytes = null;
  const [fileId = ''] = await idsOf('/home/Hall.jpg');
  // The rig numbers copy names as they are drawn and never gives one out again. This is the
  // second, so the expectation changes if names are drawn more or less often.
  const copy = '/profile/copies/copy2.jpg';
  expect(rig.media.getAll()).toMatchObject([{ fileId, localPath: copy, originalPath: '/home/Hall.jpg' }]);
  // The item now plays its copy, so the path brought in can only be matched through originalPath.
  expect(await idsOf('/home/Hall.jpg')).toEqual([fileId]);
  rig.disk.delete('/home/Hall.jpg');
  expect(await rig.service.list()).toMatchObject([{ file_missing: false, saved_in_app: true }]);
});

it('gives an item the file that was found; another one waits for a yes', async () => {
  const { service, media, files, disk, computer } = rig;
  put({ '/home/film.mp4': MP4, '/home/hall.jpg': JPEG, '/home/other.jpg': `${JPEG} of another hall` });
  const [film = '', hall = '', other = ''] = await idsOf('/home/film.mp4', '/home/hall.jpg', '/home/other.jpg');
  // Facts taken from the film's bytes, and a playlist it came with. The first should outlast a
  // move of the same bytes, but not a change to other bytes.
  files.update(film, { previewImagePath: '/poster.jpg', durationSeconds: 9, r2Key: 'key', sourcePlaylistId: 'sunday' });
  disk.delete('/home/film.mp4');
  put({ '/usb/film.mp4': MP4, '/usb/new.mp4': `${MP4} and more` });

  expect(await service.relocate(film)).toEqual({ status: 'canceled' });
  const asked: unknown[] = [];
  computer.dialog = async ({ filters }) => {
    asked.push(...filters.map(({ name }) => name));
    return { canceled: false, filePaths: ['/usb/film.mp4'] };
  };
  // The same bytes under another path need no yes: the poster, length and key stay, and only the
  // path and the link to the playlist change.
  expect(await service.relocate(film)).toEqual({ status: 'relinked', changed: false });
  expect(asked).toEqual(['Video']);
  const found = { localPath: '/usb/film.mp4', previewImagePath: '/poster.jpg', durationSeconds: 9, r2Key: 'key' };
  expect(media.getItem(film)).toMatchObject({ ...found, sourcePlaylistId: null });

  // Without the yes nothing is written, and the path comes back so that the caller can ask and
  // call again with true.
  expect(await service.relink(film, '/usb/new.mp4', false)).toEqual({ status: 'different', path: '/usb/new.mp4' });
  expect(media.getItem(film)).toMatchObject(found);
  expect(await service.relink(film, '/usb/new.mp4', true)).toEqual({ status: 'relinked', changed: true });
  // The poster, length and key described the old bytes, so they go when the new ones come in.
  const fresh = { filename: 'new.mp4', previewImagePath: null, durationSeconds: null, r2Key: null };
  expect(media.getItem(film)).toMatchObject(fresh);

  // A yes covers different content only. It doesn't get past another media type, a path that
  // another item has, a file that isn't there, or an unknown item.
  const refusals = [
    await service.relink(film, '/home/hall.jpg', true),
    await service.relink(hall, '/home/other.jpg', true),
    await service.relink(hall, '/home/none.jpg', true),
    await service.relink('nobody', '/home/hall.jpg', true),
  ];
  expect(refusals.map((refusal) => refusal.status === 'refused' && refusal.error)).toEqual([
    'Choose a video file',
    'That file is already in My Media',
    "That file can't be opened",
    'This item is no longer in My Media',
  ]);
  expect(media.getItem(other)?.localPath).toBe('/home/other.jpg');
});

it('keeps the poster and the length that a window has taken, once', async () => {
  const { service, media, disk } = rig;
  put({ '/home/film.mp4': MP4 });
  const [fileId = ''] = await idsOf('/home/film.mp4');
  // Exactly as many decoded bytes as asked for, to test both sides of the limit: 1999 is too small
  // and 2000 is enough.
  const capture = (bytes: number) => `data:image/jpeg;base64,${Buffer.alloc(bytes, 7).toString('base64')}`;
  const save = (dataUrl: unknown, duration: unknown) =>
    service.savePoster(fileId, { dataUrl, duration, played: undefined });
  const fault = null;
  expect(await save('data:image/png;base64,AAAA', Number.NaN)).toEqual({
    ...{ posterSaved: false, durationSaved: false, fault, reason: 'invalid_data_url' },
  });
  expect(await save(capture(1999), 0)).toMatchObject({ durationSaved: false, reason: 'capture_too_small' });
  // The name holds the item's id and the start of its content hash, with all but letters, digits
  // and underscores replaced. For this content that part is ____ftypisom.
  const posterPath = `/profile/posters/${fileId}_${MP4.slice(0, 12).replaceAll(/\W/g, '_')}_poster.jpg`;
  expect(await save(capture(2000), 3725.5)).toEqual({ posterSaved: true, durationSaved: true, fault, posterPath });
  const refused = { posterSaved: false, durationSaved: false, fault, reason: 'already_has_poster' };
  expect(await save(capture(3000), 8)).toEqual(refused);
  // The first length stays, not the 8 sent later. 3725.5 seconds are 3600 + 120 + 5.5, shown as
  // 1:02:05 with the half second dropped.
  expect(media.getItem(fileId)).toMatchObject({ durationSeconds: 3725.5, durationFormatted: '1:02:05' });
  expect(disk.get(posterPath)).toHaveLength(2000);
});

const film = (...kinds: string[]) => mp4File(...kinds.map((handler) => track({ handler }))).toString('latin1');
/**
 * The header of a box that claims 1000 bytes, with none of them after it. A file that ends like
 * this is shorter than it says.
 */
const mdat = uint32(1000).toString('latin1').concat('mdat');

// A fault is what the file has but the window couldn't play: a film without a sound track isn't
// blamed for silence, nor a sound for the pictures of its chapters. A file that ends too early is
// 'cut' whatever played, even when the picture did. Trailing bytes whose size field says 7 can't
// be a box, since a header alone takes 8, and don't count as a cut.
it.each<[what: string, name: string, content: string, Played, PlaybackFault | null]>([
  ['a film', 'a.mp4', film('vide', 'soun'), { picture: true, sound: true }, null],
  ['a film without sound', 'a.mp4', film('vide', 'tmcd'), { picture: true, sound: false }, null],
  ['a film whose picture stays away', 'a.mov', film('vide', 'soun'), { picture: false, sound: true }, 'picture'],
  ['a film whose sound stays away', 'a.mov', film('vide', 'soun'), { picture: true, sound: false }, 'sound'],
  ['a film of sound alone', 'a.mp4', film('soun'), { picture: false, sound: true }, null],
  ['a film that nothing comes of', 'a.mp4', film('vide'), { picture: false, sound: false }, 'all'],
  ['a film that is still being copied', 'a.mp4', `${MP4}${mdat}`, { picture: false, sound: false }, 'cut'],
  ['half a film', 'a.mp4', `${film('vide')}${mdat}`, { picture: true, sound: false }, 'cut'],
  ['a film with something after it', 'a.mp4', `${film('vide')}\0\0\0\x07 more`, { picture: true, sound: false }, null],
  ['a sound with pictures for its chapters', 'a.m4a', film('soun', 'vide'), { picture: false, sound: true }, null],
  ['a sound that stays away', 'a.wav', 'RIFF????WAVE', { picture: false, sound: false }, 'all'],
  ['half a picture', 'a.jpg', JPEG, { picture: false, sound: false }, 'cut'],
])('keeps what can’t be played of %s', async (_, name, content, played, fault) => {
  const path = `/home/${name}`;
  put({ [path]: content });
  const [fileId = ''] = await idsOf(path);
  const save = (what: unknown) => rig.service.savePoster(fileId, { dataUrl: null, duration: null, played: what });
  expect(await save(played)).toMatchObject({ fault });
  // A save without a report of what played must leave the earlier finding alone.
  expect(await save(undefined)).toMatchObject({ fault });
  expect(rig.media.getItem(fileId)?.playbackFault).toBe(fault);
});

it.each([
  ['where it lies', null],
  ['that a copy was kept of', '/profile/copies/hall.jpg'],
  ['that the account had while its drive was away', '/profile/pulled/aa.jpg'],
])('reads a file %s anew that was half copied before', async (_, played) => {
  // Both texts have the same length, so the size can't give the change away; only the content
  // does.
  const [before, now] = [`${JPEG} of last week`, `${JPEG} of this week`];
  put({ '/usb/hall.jpg': before });
  const [fileId = ''] = await idsOf('/usb/hall.jpg');
  if (played) {
    put({ [played]: before });
    rig.media.keepCopy(fileId, played);
    await rig.keepCopy.turnOn(false);
  }
  // The item is marked as cut here. In the next test it isn't, and there new bytes under the same
  // path become a second item.
  rig.files.update(fileId, { r2Key: before, playbackFault: 'cut', sourcePlaylistId: 'sunday' });
  const told = rig.media.getItem(fileId);
  expect((await rig.service.registerFiles(['/usb/hall.jpg'])).registered).toMatchObject([{ content_hash: before }]);
  // Bringing in unchanged bytes must not touch the row at all, not even the fault or the link to
  // the playlist.
  expect(rig.media.getItem(fileId)).toEqual(told);

  put({ '/usb/hall.jpg': now });
  expect((await rig.service.registerFiles(['/usb/hall.jpg'])).registered).toMatchObject([{ content_hash: now }]);
  const item = rig.media.getItem(fileId);
  expect(item).toMatchObject({ contentHash: now, r2Key: null, playbackFault: null, sourcePlaylistId: null });
  // Null for the item that plays its file where it lies; the other two still remember where theirs
  // came from.
  expect(item?.originalPath).toBe(played && '/usb/hall.jpg');
  expect(rig.disk.get(item?.localPath ?? '')).toBe(now);
});

it.each([
  ['a copy', '/profile/copies/aa.jpg', true],
  ['a copy, and keeps none any more', '/profile/copies/aa.jpg', false],
  ['what the account had', '/profile/pulled/aa.jpg', true],
])('holds %s of a photo whose card was emptied: the next one of its name is another item', async (_, path, keeps) => {
  const { service, media, disk, keepCopy } = rig;
  const [old, next] = [`${JPEG} of Easter`, `${JPEG} of Pentecost`];
  // The second path holds the bytes that the application keeps. They are all that is left of the
  // old photo once the card is written over.
  put({ '/card/IMG_0001.JPG': old, [path]: old });
  const [easter = ''] = await idsOf('/card/IMG_0001.JPG');
  media.keepCopy(easter, path);
  if (keeps) await keepCopy.turnOn(false);

  put({ '/card/IMG_0001.JPG': next });
  const [pentecost = ''] = await idsOf('/card/IMG_0001.JPG');
  // Two items now share the card's path, so the path alone can't choose between them. The content
  // does: the new bytes find the new item here, and the old bytes find the old one below.
  expect(await idsOf('/card/IMG_0001.JPG')).toEqual([pentecost]);
  const held = () => Object.fromEntries(media.getAll().map((item) => [item.fileId, disk.get(item.localPath ?? '')]));
  expect(held()).toEqual({ [easter]: old, [pentecost]: next });
  put({ '/card/IMG_0001.JPG': old });
  expect(await idsOf('/card/IMG_0001.JPG')).toEqual([easter]);
  // A second application over the same database and disk. Its start restores and sweeps copies,
  // and must not take the kept photo for a stray or write the card's bytes over it.
  await rig.open().start();
  expect(disk.get(path)).toBe(old);

  // Lost, it is in nobody's way.
  disk.delete(path);
  // This leaves the first item as the only one that knows the card's path. With its kept bytes
  // gone there is nothing to protect, so it takes the new photo instead of a third item being
  // made.
  media.remove(pentecost);
  put({ '/card/IMG_0001.JPG': next });
  expect((await service.registerFiles(['/card/IMG_0001.JPG'])).registered).toMatchObject([{ file_id: easter }]);
});

it('a file that a save to the account has read meanwhile keeps what a window has taken of it since', async () => {
  const { service, media, files } = rig;
  put({ '/home/film.mp4': `${MP4} of last week` });
  const [fileId = ''] = await idsOf('/home/film.mp4');
  put({ '/home/film.mp4': `${MP4} of this week` });
  // Not awaited, so the update below lands while the file is still being read. When the relink
  // goes on, the row already has the hash it found, and clearing the poster and length would throw
  // away what belongs to the new bytes.
  const reading = service.relink(fileId, '/home/film.mp4', true);
  const taken = { contentHash: `${MP4} of this week`, previewImagePath: '/poster.jpg', durationSeconds: 9 };
  files.update(fileId, taken);
  expect(await reading).toEqual({ status: 'relinked', changed: true });
  expect(media.getItem(fileId)).toMatchObject(taken);
});

it('a sound that is brought in twice while it is being copied is one item, and whole', async () => {
  const { media, disk, keepCopy, computer } = rig;
  const [third, more, whole] = ['ID3 a third', 'ID3 a third and more', 'ID3 a third and more, to the end'] as const;
  await keepCopy.turnOn(false);
  const turns: (() => void)[] = [];
  // The rig returns this promise from its async wait, so each wait lasts until the test resolves
  // it. That lets the file grow between two looks at it.
  computer.whenWaited = () => new Promise<void>((resolve) => turns.push(resolve));
  put({ '/usb/bell.mp3': third });
  const first = await idsOf('/usb/bell.mp3');
  put({ '/usb/bell.mp3': more });
  expect(await idsOf('/usb/bell.mp3')).toEqual(first);
  put({ '/usb/bell.mp3': whole });
  await vi.waitFor(() => {
    // Emptying the list first lets each wait go once. Waits that begin afterwards are collected
    // for the next try of waitFor.
    for (const turn of turns.splice(0)) turn();
    expect(media.getAll().map(({ localPath }) => disk.get(localPath ?? ''))).toEqual([whole]);
  });
});

it('reads a file anew by itself once it is copied, or exported over, and tells who shows and plays it', async () => {
  const { service, disk, computer, told, media, settings } = rig;
  put({ '/usb/film.mp4': MP4, '/home/hall.jpg': JPEG });
  const growing = [`${MP4} half`, `${MP4} whole`];
  // Each wait moves the copying on: half after the first, whole after the second, and unchanged
  // from then on. The news is expected once, for the whole film and not for the half.
  computer.whenWaited = () => put({ '/usb/film.mp4': growing.shift() ?? `${MP4} whole` });
  const [film = '', hall = ''] = await idsOf('/usb/film.mp4', '/home/hall.jpg');
  await vi.waitFor(() => expect(told).toEqual([`on air: ${film}`, film]));
  expect(media.getItem(film)?.contentHash).toBe(`${MP4} whole`);

  // An unknown id is passed over. The photo changes right after this call and is asked for again,
  // yet only one pair of messages may follow; the later slice(4) would show a second one.
  service.lookAgain([film, hall, 'nobody']);
  disk.set('/home/hall.jpg', `${JPEG} of this week`);
  service.lookAgain([film, hall]);
  await vi.waitFor(() => expect(told.slice(2)).toEqual([`on air: ${hall}`, hall]));
  expect(media.getItem(hall)?.contentHash).toBe(`${JPEG} of this week`);

  // What isn't saved in the application stays so: a copy would be shown week after week.
  settings.set('myMedia.keepCopy', true);
  disk.set('/home/hall.jpg', `${JPEG} of the next week`);
  service.lookAgain([hall]);
  await vi.waitFor(() => expect(told.slice(4)).toEqual([`on air: ${hall}`, hall]));
  expect(media.getItem(hall)).toMatchObject({ localPath: '/home/hall.jpg', originalPath: null });
});

it('removes an item without touching the operator’s file, or bytes that another item plays', async () => {
  const { service, media, disk, computer } = rig;
  put({ '/home/film.mp4': MP4, '/profile/pulled/aa.jpg': JPEG, '/profile/store.jpg': JPEG });
  const [film = ''] = await idsOf('/home/film.mp4');
  // Added through the repository, because bringing the same path in twice gives one item. The
  // shared file has to stay until the second of the two is removed.
  const twins = [1, 2].map(() => media.add({ localPath: '/profile/pulled/aa.jpg' }).fileId);
  expect(service.remove(film)).toEqual({ deleted: true, slidesAffected: 0, affectedPlaylistIds: [] });
  service.remove(twins[0] ?? '');
  // The film stays because it lies outside the application's folders, and the pulled file because
  // the other twin still plays it.
  expect([...disk.keys()]).toEqual(['/home/film.mp4', '/profile/pulled/aa.jpg', '/profile/store.jpg']);
  service.remove(twins[1] ?? '');
  expect(disk.has('/profile/pulled/aa.jpg')).toBe(false);

  put({ '/profile/pulled/bb.jpg': JPEG });
  const onAir = media.add({ localPath: '/profile/pulled/bb.jpg' }).fileId;
  // While a service is running the bytes stay on the disk, even though no item plays them any
  // more.
  computer.onAir = true;
  service.remove(onAir);
  expect(disk.has('/profile/pulled/bb.jpg')).toBe(true);
});

it('a picture has a small one, however little there is to it, and another one once it holds something else', async () => {
  const { service, media, files, disk } = rig;
  put({ '/home/hall.jpg': JPEG });
  const [fileId = ''] = await idsOf('/home/hall.jpg');
  // As earlier versions stored it.
  files.update(fileId, { previewImagePath: '/home/hall.jpg' });
  // Three bytes, the word "red". The smallest size that holds for a film's poster doesn't hold for
  // a picture.
  const small = { dataUrl: 'data:image/webp;base64,cmVk', duration: null, played: { picture: true, sound: false } };
  const { posterPath: first = '' } = await service.savePoster(fileId, small);
  expect([media.getItem(fileId)?.previewImagePath, disk.get(first)]).toEqual([first, 'red']);
  expect(await service.savePoster(fileId, small)).toMatchObject({ reason: 'already_has_poster' });

  // The change has to fall within the first twelve characters, which go into the poster's name.
  // Text added at the end would give the second poster the name of the first.
  put({ '/home/hall.jpg': `${JPEG}`.replace('a picture', 'other') });
  await idsOf('/home/hall.jpg');
  const { posterPath: second } = await service.savePoster(fileId, small);
  // The poster of the old content is deleted, not just forgotten by the row.
  expect([...disk.keys()]).toEqual(['/home/hall.jpg', second]);
  expect(second).not.toBe(first);

  // The row now points to the same poster under another profile folder, and restoring has to find
  // it again in the present one.
  files.update(fileId, { previewImagePath: second?.replace('/profile', '/home/before/profile') ?? null });
  service.restorePosters();
  expect(media.getItem(fileId)?.previewImagePath).toBe(second);
  service.remove(fileId);
  expect([...disk.keys()]).toEqual(['/home/hall.jpg']);
});

it('a poster is one file of its folder, whatever id a window sends', async () => {
  const { service, disk, db } = rig;
  const fileId = '../../home/film';
  // The rig's disk doesn't resolve "..", so this key is just what joining the raw id to the poster
  // folder would give. Writing or removing there would hit the operator's file.
  put({ '/profile/posters/../../home/film_poster.jpg': 'mine' });
  // Plain SQL, since the id has to be this very one. The row has no content hash, so the poster's
  // name has no such part: the six characters of ../../ become six underscores, and the next slash
  // one more.
  db.statement<[string]>(
    "INSERT INTO files (file_id, product_id, access_type, status) VALUES (?, 'user_media', 'user_media', 'completed')",
  ).run(fileId);
  const dataUrl = `data:image/jpeg;base64,${Buffer.alloc(2000, 7).toString('base64')}`;
  expect(await service.savePoster(fileId, { dataUrl, duration: null, played: undefined })).toMatchObject({
    posterPath: '/profile/posters/______home_film_poster.jpg',
  });
  service.remove(fileId);
  expect([...disk.values()]).toEqual(['mine']);
});

it('a window’s arguments are read, not believed', async () => {
  const answers = new Map<string, (...args: unknown[]) => unknown>();
  // Collects the handlers by channel, so that they can be called with arguments that the types
  // would forbid.
  const ipc = {
    handle: (channel: string, answer: () => unknown) => void answers.set(channel, answer),
    on: () => undefined,
    handleSync: () => undefined,
  };
  registerUserMediaNamespace(ipc, rig);
  // Each method of the contract needs its own handler; one added to the contract alone fails here.
  expect(answers.size).toBe(Object.keys(contract.userMedia).length);
  const ask = (channel: string, ...args: unknown[]) => answers.get(`user-media:${channel}`)?.(...args);

  put({ '/home/film.mp4': MP4, '/usb/new.mp4': `${MP4} and more` });
  const [fileId = ''] = await idsOf('/home/film.mp4');
  const lines = rig.log.lines.length;
  expect(await ask('register', '/home/film.mp4')).toEqual({ registered: [], errors: [] });
  expect(await ask('set-title', fileId, 5)).toBeNull();
  expect(await ask('set-title', fileId, '  The\nfilm ')).toMatchObject({
    custom_title: 'The film',
    file_missing: false,
  });
  // A title equal to the file's name is stored as none, but it still counts as set here.
  expect(await ask('set-title', fileId, 'film.mp4')).toMatchObject({ custom_title: null, custom_title_set_here: true });
  // Arguments of the wrong kind are answered quietly: neither they nor the titles add to the log.
  expect(rig.log.lines).toHaveLength(lines);
  // Only the boolean counts as a yes. The string 'true' is taken as a no, so the film keeps its
  // file.
  expect(await ask('relink', fileId, '/usb/new.mp4', 'true')).toMatchObject({ status: 'different' });
  expect(await ask('save-poster')).toMatchObject({ reason: 'file_not_found' });
  expect(await ask('keep-copy-on')).toEqual({ on: true });
  expect(await ask('keep-copy-cancel')).toBeUndefined();
  // Turned on and canceled at once, the copying has left the item on the operator's own file.
  expect(rig.media.getAll().map(rig.copies.holdingOf)).toEqual(['original']);
});
