/*
 * Checks how copies of the operator's files are kept, given back, restored and swept, on a rig
 * whose disk maps each path to its content. Each test gets a fresh rig, so its copy names count up
 * from `copy1`. The two tests about a whole profile lay out rows and files first, then start the
 * application on them and compare what is played and what is left.
 */
import { beforeEach, expect, it } from 'vitest';
import { createMediaRig } from '../testing/media-rig';

let rig: ReturnType<typeof createMediaRig>;
beforeEach(() => {
  rig = createMediaRig();
});

it('a copy is whole, leaves room, and is only kept when it equals the file', async () => {
  const { copies, disk, computer } = rig;
  const [film = '', edited = ''] = rig.addItems('Clip.MOV', 'notes');
  const margin = 1024 ** 3;
  // One byte short: the copy needs its own 8 bytes and the spare 1024 ** 3. The byte added below
  // makes both sides equal, which is enough.
  computer.freeBytes = margin + 'Clip.MOV'.length - 1;
  expect(await copies.keepCopy({ fileId: film })).toEqual({ kept: false, reason: 'no-room' });
  computer.freeBytes += 1;
  expect(await copies.keepCopy({ fileId: film })).toMatchObject({
    kept: true,
    row: { originalPath: '/home/Clip.MOV' },
  });
  // The refused attempt has used up `copy1`, since a name is drawn before the room is looked at.
  expect(rig.played()['Clip.MOV']).toBe('/profile/copies/copy2.mov');

  // Edited since it was brought in: right as it is. Written wrong: kept nowhere.
  computer.freeBytes = null;
  disk.set('/home/notes', 'edited');
  computer.duringCopy = async () => void disk.set('/profile/copies/copy3.partial', 'broken');
  expect(await copies.keepCopy({ fileId: edited })).toEqual({ kept: false, reason: 'copy-mismatch' });
  computer.duringCopy = async () => undefined;
  expect(await copies.keepCopy({ fileId: edited })).toMatchObject({ kept: true });
  // The mismatch leaves neither `copy3` nor its partial file. `copy4` has no ending because
  // `notes` has none.
  expect([...disk.keys()].filter((path) => path.startsWith('/profile'))).toEqual([
    '/profile/copies/copy2.mov',
    '/profile/copies/copy4',
  ]);
});

it('an item that is given another file while its old one is copied plays the new one', async () => {
  const [fileId = ''] = rig.addItems('old');
  rig.disk.set('/home/new', 'new');
  // Changes the row in the middle of the copying. `keepCopy` compares the path again afterwards,
  // removes the outdated copy and starts over with `/home/new`, for which this condition no longer
  // holds.
  rig.computer.duringCopy = async (from) => {
    if (from === '/home/old') rig.files.update(fileId, { localPath: '/home/new', contentHash: 'new' });
  };
  await rig.copies.keepCopy({ fileId });
  expect(rig.disk.get(rig.media.getItem(fileId)?.localPath ?? '')).toBe('new');
  expect(rig.media.getItem(fileId)?.originalPath).toBe('/home/new');
});

it('a profile that has moved keeps all that it holds, and loses the copies that no row names', async () => {
  const { copies, media, disk } = rig;
  const [moved = '', lost = '', gone = '', plain = ''] = rig.addItems('moved', 'lost', 'gone', 'plain');
  media.keepCopy(moved, 'D:\\Old\\copies\\one.mov');
  disk.set('/profile/pulled/aa.jpg', 'picture');
  const pulled = media.add({ filename: 'pulled', localPath: '/old/pulled/aa.jpg' });
  // The row still names the old profile's folder, so until the restoring it counts as the
  // operator's own file.
  expect(copies.holdingOf(pulled)).toBe('original');
  media.keepCopy(lost, '/old/copies/two');
  media.keepCopy(gone, '/old/copies/three');
  disk.delete('/home/gone');
  for (const name of ['one.mov', 'stray.mov', 'four.partial']) disk.set(`/profile/copies/${name}`, 'bytes');
  disk.set('/profile/pulled/stray.jpg', 'removed while it was on air');
  // An earlier version may have stored no status.
  disk.set('/profile/pulled/untold.jpg', 'picture');
  const { fileId: untold } = media.add({ localPath: '/old/pulled/untold.jpg' });
  rig.sqlite.prepare('UPDATE files SET status = NULL WHERE file_id = ?').run(untold);

  await rig.open().start();
  expect(rig.played()).toEqual({
    moved: '/profile/copies/one.mov',
    lost: '/home/lost',
    // Neither is there: nobody knows which comes back.
    gone: '/old/copies/three',
    plain: '/home/plain',
    pulled: '/profile/pulled/aa.jpg',
  });
  // The sweep compares only the last part of each path, so a row that says
  // `/old/pulled/untold.jpg` still protects the file in today's folder.
  expect([...disk.keys()].filter((path) => path.startsWith('/profile'))).toEqual([
    '/profile/pulled/aa.jpg',
    '/profile/copies/one.mov',
    '/profile/pulled/untold.jpg',
  ]);
  expect(media.getItem(plain)?.originalPath).toBeNull();
});

it('a profile without its database keeps the copies for when that is back, also once there are new items', async () => {
  const { disk, computer, ports } = rig;
  const held = ['/profile/copies/film.mp4', '/profile/pulled/aa.jpg'];
  const half = '/profile/copies/song.mp3.partial';
  for (const path of [...held, half, '/profile/copies/stray.mp4']) disk.set(path, 'film');
  const firstItemMs = ports.clock() * 1000;
  // The held files and the half one are 1 ms older than the first item, the stray exactly as old.
  // Only what is strictly older is spared, and a `.partial` never is.
  computer.writtenMs = (path) => firstItemMs - ([...held, half].includes(path) ? 1 : 0);
  await rig.open().start();
  // Without an item there is no age to compare with, so nothing is swept, not even the half copy.
  expect(disk.size).toBe(4);
  rig.addItems('photo');
  await rig.open().start();
  expect([...disk.keys()]).toEqual([...held, '/home/photo']);
});

it('a copy is given back only for an original that holds the same', async () => {
  const { copies, disk, media } = rig;
  const [fileId = ''] = rig.addItems('film');
  const kept = await copies.keepCopy({ fileId });
  if (!kept.kept) throw new Error(kept.reason);
  // `edit` has the 4 bytes of `film`, so only the hashes tell them apart; the others fail by size
  // or absence.
  for (const content of [null, '', 'edit', 'a longer film']) {
    if (content === null) disk.delete('/home/film');
    else disk.set('/home/film', content);
    expect(await copies.dropCopy(kept.row)).toBe('original-missing');
  }
  expect(media.getItem(fileId)).toEqual(kept.row);
  disk.set('/home/film', 'film');
  expect(await copies.dropCopy(kept.row, () => false)).toBe('restored');
  // A slide on air may be reading it.
  expect(disk.has('/profile/copies/copy1')).toBe(true);
  expect(await copies.dropCopy(media.getItem(fileId) ?? kept.row)).toBe('no-copy');
});
