/*
 * Drives the choice to keep copies through a rig whose disk, free space and service the tests set
 * by hand. The hooks `whenWaited` and `duringCopy` change that state in the middle of a run, which
 * brings about a service, a full disk or a cancel at an exact step. What is then compared is the
 * state told to the window, the owed setting and where the items play from. `rig.open()` acts as a
 * later start over the same data, and `beforeEach` gives a new rig to each test.
 */
import { setTimeout } from 'node:timers/promises';
import { beforeEach, expect, it } from 'vitest';
import { createMediaRig } from '../testing/media-rig';
import { createKeptFiles } from './kept-files';

let rig: ReturnType<typeof createMediaRig>;
beforeEach(() => {
  rig = createMediaRig();
});

const NAMES = ['one', 'two', 'three', 'four', 'five'];
const isOwed = () => rig.settings.get('myMedia.copyOwed');
const kept = () => rig.media.getAll().filter((item) => rig.copies.holdingOf(item) === 'copy').length;
/**
 * The pushes as text, such as "1/2 paused"; null is a push while nothing is being copied.
 */
const copied = () =>
  rig.pushes.map(({ copying }) => copying && `${copying.done}/${copying.total}${copying.paused ? ' paused' : ''}`);

async function turnOnWithAll(): Promise<void> {
  expect(await rig.keepCopy.turnOn(true)).toEqual({ on: true });
  // `turnOn` answers once the run is started, so the copies are there only after `idle`.
  await rig.keepCopy.idle();
}

it('waits for a service before it begins and between two files', async () => {
  const { keepCopy, computer, disk } = rig;
  rig.addItems(...NAMES.slice(0, 3));
  // The item still counts as a candidate, but not as uncopied once the disk is asked: the total
  // goes from 3 to 2.
  disk.delete('/home/two');
  computer.onAir = true;
  let waits = 0;
  computer.whenWaited = () => {
    waits += 1;
    // Odd waits leave the service on air and even ones end it, so each pause lasts two waits: 1
    // and 2 before the start, 3 and 4 between the files.
    computer.onAir = waits % 2 === 1;
  };
  // The service begins again while the first file is copied.
  computer.duringCopy = async () => {
    computer.onAir = computer.onAir || waits === 2;
  };
  await turnOnWithAll();
  expect(waits).toBe(4);
  expect(copied()).toEqual(['0/3 paused', '0/3', '0/2', '1/2', '1/2 paused', '1/2', '2/2', null]);
  expect([isOwed(), kept(), keepCopy.state()]).toEqual([false, 2, { on: true, copying: null, stopped: null }]);
});

it('stops where there is no room, and goes on at a start that has it', async () => {
  const { computer, keepCopy } = rig;
  rig.addItems(...NAMES);
  const margin = 1024 ** 3;
  computer.freeBytes = margin;
  // Free space of just the margin is refused, so the files need room beyond it.
  expect(await keepCopy.turnOn(true)).toEqual({ on: false, refused: 'not-enough-space' });
  expect(rig.settings.get('myMedia.keepCopy')).toBe(false);

  computer.freeBytes = null;
  let files = 0;
  computer.duringCopy = async () => {
    files += 1;
    // The second copy is under way and still finishes. The third finds no room, which leaves 5 - 2
    // = 3.
    if (files === 2) computer.freeBytes = margin;
  };
  await turnOnWithAll();
  expect([keepCopy.state().stopped, isOwed(), kept()]).toEqual([{ reason: 'no-room', left: 3 }, true, 2]);

  const next = rig.open();
  await next.start();
  // The plan at this start finds no room for the three, so they are told of again and stay owed
  // without a run.
  expect([next.keepCopy.state().stopped, isOwed(), kept()]).toEqual([{ reason: 'no-room', left: 3 }, true, 2]);
  computer.freeBytes = null;
  await rig.open().start();
  expect([isOwed(), kept()]).toEqual([false, 5]);
});

it('one file that fails keeps none from the others, and isn’t owed', async () => {
  rig.addItems(...NAMES);
  rig.computer.duringCopy = async (from) => {
    if (from === '/home/three') throw new Error('EIO');
  };
  await turnOnWithAll();
  // The failed file counts as done and as failed: 5 - 5 + 1 = 1 is left. As there was room, the
  // run still clears what is owed.
  expect([rig.keepCopy.state().stopped, isOwed(), kept()]).toEqual([{ reason: 'some-failed', left: 1 }, false, 4]);
  expect([...rig.disk.keys()].filter((path) => path.endsWith('.partial'))).toEqual([]);
});

it.each([
  ['cancelled', () => rig.keepCopy.cancelCopying(), false],
  ['left by a quit', () => rig.keepCopy.leave(), true],
])('a run that is %s during a file finishes it', async (_, end, owed) => {
  rig.addItems(...NAMES);
  rig.computer.duringCopy = async () => {
    end();
    // An ended job is hidden at once, though its file is still being copied.
    expect(rig.keepCopy.state().copying).toBeNull();
  };
  await turnOnWithAll();
  // The file under way is kept and the other four aren't begun. Neither end counts as a stop to
  // tell of; they differ in what stays owed.
  expect([kept(), isOwed(), rig.keepCopy.state().stopped]).toEqual([1, owed, null]);
});

it('turned off beside a save, it waits for the save and gives its copy back too', async () => {
  const { keepCopy, disk, computer } = rig;
  const [one = '', two = '', three = ''] = rig.addItems('one', 'two', 'three');
  expect(await keepCopy.saveInApp(one)).toBe('setting-off');
  await keepCopy.turnOn(false);
  expect(kept()).toBe(0);
  expect(await keepCopy.saveInApp(three)).toBe('saved');
  // The operator's program has written nothing.
  disk.set('/home/three', '');
  // An empty original counts as gone, so the copy of "three" isn't among those that could be given
  // back.
  expect(await keepCopy.planTurnOff()).toEqual({
    copies: 0,
    bytes: 0,
    originalsGone: [{ fileId: three, name: 'three' }],
  });

  let turnedOff: ReturnType<typeof keepCopy.turnOff> | undefined;
  computer.duringCopy = async () => {
    // Begun while "two" is being saved. `turnOff` has to wait for that save, or it would miss the
    // new copy when it gives copies back.
    turnedOff ??= keepCopy.turnOff(true);
  };
  // The second call joins the save that the first has begun.
  expect(await Promise.all([keepCopy.saveInApp(two), keepCopy.saveInApp(two)])).toEqual(['saved', 'saved']);
  expect(await turnedOff).toEqual({ restored: 1, keptCopies: [{ fileId: three, name: 'three' }] });
  expect(rig.played()).toEqual({ one: '/home/one', two: '/home/two', three: '/profile/copies/copy1' });
  expect(disk.has('/profile/copies/copy2')).toBe(false);
});

it('asks no disk during a service, and deletes no copy that a slide may play', async () => {
  const { keepCopy, disk, computer } = rig;
  const [one = '', two = ''] = rig.addItems('one', 'two', 'three');
  await keepCopy.turnOn(false);
  await keepCopy.saveInApp(one);
  disk.delete('/home/one');
  disk.delete('/home/two');
  // "two" has neither a copy nor a file, so it is in neither answer: "three" alone can be saved,
  // and "one" alone has a copy without its original.
  expect([await keepCopy.unsavedCount(), await keepCopy.originalsGone()]).toEqual([1, [one]]);
  expect([await keepCopy.deleteCopy(one), await keepCopy.deleteCopy(two)]).toEqual(['original-missing', 'no-copy']);
  computer.onAir = true;
  // On air the count is of candidates, without a look at the disk, so "two" is in it again.
  expect([await keepCopy.unsavedCount(), await keepCopy.originalsGone()]).toEqual([2, null]);
  expect(await keepCopy.deleteCopy(one)).toBe('service-playing');
  // Before an item goes, its own file is looked for even then.
  expect(await Promise.all([one, two].map(keepCopy.isOnlyCopy))).toEqual([true, false]);

  disk.set('/home/one', 'one');
  expect(await keepCopy.turnOff(true)).toEqual({ restored: 1, keptCopies: [] });
  // The item plays its original again, but the copy's file stays during the service and goes at
  // the next start.
  expect(disk.has('/profile/copies/copy1')).toBe(true);
  await rig.open().start();
  expect(disk.has('/profile/copies/copy1')).toBe(false);
});

it.each([
  ['beside its original', '/profile/copies/a', '/home/a', false],
  ['whose original has gone', '/profile/copies/a', '/gone', true],
  ['whose original’s drive doesn’t answer', '/profile/copies/a', '/asleep', true],
  ['fetched from the account', '/profile/pulled/a', null, true],
  ['played where it lies', '/home/a', null, false],
])('tells of an item %s whether its only file would go', async (_, localPath, originalPath, isOnly) => {
  const { media, copies } = rig;
  const { fileId } = media.add({ filename: 'a', localPath, originalPath });
  // The sleeping drive's promise never settles, so only `wait` can end that question; no answer is
  // then taken like a missing original.
  const sizeOf = (path: string) =>
    path === '/asleep' ? new Promise<never>(() => undefined) : Promise.resolve(path === '/gone' ? null : 1);
  const kept = createKeptFiles({ media, copies, sizeOf, wait: () => setTimeout(0) });
  expect(await kept.isOnlyCopy(fileId)).toBe(isOnly);
});

it('lists what it holds, but for media that came with a playlist', async () => {
  const { keepCopy, media, files, disk } = rig;
  const [fileId = ''] = rig.addItems('one', 'two');
  await keepCopy.turnOn(false);
  await keepCopy.saveInApp(fileId);
  media.setTitle(fileId, 'The first', 'customer');
  disk.set('/profile/pulled/aa.jpg', 'picture');
  const pulled = media.add({ filename: 'aa.jpg', mediaType: 'image', localPath: '/profile/pulled/aa.jpg' });
  // The playlist id alone keeps the picture off the list: once it is null, the same file is listed
  // with its 7 bytes. "two" is in neither list, as it plays from its own place.
  files.update(pulled.fileId, { sourcePlaylistId: 'sunday' });
  const listed = async () =>
    (await keepCopy.held()).map(({ name, keptCopy, inAppBytes }) => ({ name, keptCopy, inAppBytes }));
  expect(await listed()).toEqual([{ name: 'The first', keptCopy: true, inAppBytes: 3 }]);
  files.update(pulled.fileId, { sourcePlaylistId: null });
  expect(await listed()).toEqual([
    { name: 'aa.jpg', keptCopy: false, inAppBytes: 7 },
    { name: 'The first', keptCopy: true, inAppBytes: 3 },
  ]);
});
