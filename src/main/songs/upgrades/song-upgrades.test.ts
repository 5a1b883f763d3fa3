/*
 * Runs song upgrades against a rig's repositories, with a fake clock and a store whose answer each
 * test can script. Before every test the product `song` gets a package marked as removed and
 * details that offer it. A test then adds videos and slides, asks for upgrades, moves the
 * package's status or the clock, and compares slides, states, file rows and log lines. `inService`
 * and `askStore` are read at each call, so a test can change them after the upgrades have been
 * created.
 */
import { beforeEach, expect, it } from 'vitest';
import { UNDO_WINDOW_SECONDS } from '../../../shared/songs/upgrade/undo-window';
import { createSongUpgradeRepository } from '../../db/songs/song-upgrade-repository';
import { createFakeTime, type FakeTime } from '../../playback/testing/fake-time';
import { SERVICE_CHECK_MS } from '../after-service';
import { createMadeArrangements } from '../arrangements/made-arrangements';
import { createVideoConversion } from '../slides/convert-videos';
import { createSongRig, type SongRig } from '../testing/song-rig';
import { createSongUpgrades } from './song-upgrades';

/**
 * The window is in seconds, while the fake clock and its timers count milliseconds.
 */
const WEEK_MS = UNDO_WINDOW_SECONDS * 1000;
const sold = { files: [{ filename: 'song-standard.zip' }] };

let rig: SongRig;
let time: FakeTime;
let upgrades: ReturnType<typeof createSongUpgrades>;
let inService: boolean;
/** What asking the store for the package does; false when it can't be reached. */
let askStore: () => boolean;
beforeEach(() => {
  rig = createSongRig();
  time = createFakeTime(1_700_000_000_000);
  inService = false;
  askStore = () => false;
  // The package isn't here yet.
  rig.files.update(rig.packs.harbour, { productId: 'song' });
  // With its only row `removed`, the package counts as gone rather than coming or stuck.
  rig.files.updateStatus(rig.packs.harbour, 'removed');
  rig.details.song = sold;
  upgrades = createSongUpgrades({
    ...rig,
    upgrades: createSongUpgradeRepository(rig.ports),
    convertVideo: createVideoConversion({ ...rig.slides, log: rig.log }),
    restoreSlide: rig.slides.restoreSlide,
    made: createMadeArrangements(rig),
    listsSongPackage: rig.library.listsSongPackage,
    // 90,000 seconds is more than the 86,400 for which details count as fresh, so details that
    // exist are old here. Null stands for details that were never written.
    detailWrittenAt: (productId) => (rig.details[productId] ? time.clock() / 1000 - 90_000 : null),
    refreshDetail: async () => true,
    // Being async, this turns a throw from `askStore` into a rejection, which is how `upgrade`
    // expects a failure to arrive.
    queuePackage: async () => askStore(),
    deleteDownload(fileId) {
      rig.files.deleteOrSoftDelete(fileId);
      return { success: true };
    },
    changed: () => undefined,
    isServiceActive: () => inService,
    after: time.timers.after,
    nowMs: time.clock,
  });
});

/**
 * The look's title names its arrangement, so by default an arrangement can be recognised by the
 * variant's id.
 */
const video = (fileId: string, variantId: string, title = variantId) =>
  rig.addFile(fileId, 'video', { productId: 'song', variantId, variantTitle: title, productTitle: 'Harbour' });
const slideOf = (fileId: string, playlistId = rig.playlistId) => rig.playlists.addSlide({ playlistId, fileId }).id;
/**
 * Undefined as long as the slide has no song layer, so also while it still plays its video.
 */
const songOf = (slideId: string) =>
  rig
    .createService()
    .getWithSlides(rig.playlistId)
    ?.slides.find(({ id }) => id === slideId)?.layers.song;
/**
 * The status has to change first: `onFileComplete` ignores a package whose row doesn't say that it
 * is here.
 */
const land = () => {
  rig.files.updateStatus(rig.packs.harbour, 'completed');
  upgrades.onFileComplete(rig.packs.harbour);
};
const state = (variantId = 'motion') => upgrades.state('song', variantId).kind;
/**
 * Takes the lines out of the log, so that the next call answers only what was written since. Names
 * without the prefix stay whole.
 */
const logged = () => rig.log.lines.splice(0).map(({ name }) => name.replace('songs.upgrade.', ''));

it('moves the slides of every look onto an arrangement of its name, and back for a week', async () => {
  const slides = [slideOf(video('moving', 'motion')), slideOf(video('plain', 'standard'))];
  expect([state(), upgrades.candidates()]).toMatchObject([
    'available',
    [{ productId: 'song', variantId: 'motion', title: 'Harbour', videoFileIds: ['moving', 'plain'] }],
  ]);
  askStore = () => {
    // Makes the package count as coming. With a true answer alone, `upgrade` would drop the
    // request again.
    rig.files.updateStatus(rig.packs.harbour, 'pending');
    return true;
  };
  // Only `standard` is asked for, yet a request is stored for each look that is here.
  expect(await upgrades.upgrade('song', 'standard')).toBe(true);
  // Two looks are waiting, but `underWay` counts songs and so answers 1.
  expect([state(), upgrades.underWay(), upgrades.candidates()]).toEqual(['upgrading', 1, []]);
  land();
  expect(slides.map(songOf)).toMatchObject([{ songId: 'morning-harbour' }, { songId: 'morning-harbour' }]);
  expect(
    rig.arrangements
      .forSong('morning-harbour')
      .map(({ name }) => name)
      .sort(),
  ).toEqual(['motion', 'standard']);
  // No upgrade is stored for `unheld`, so its state is taken from the song's first one.
  expect([state('unheld'), rig.files.getById('moving')?.supersededAt]).toEqual(['upgraded', time.clock() / 1000]);

  // One second before the window ends. At the very end there would be nothing left to undo.
  time.pass(WEEK_MS - 1000);
  // Undoing one look brings back the slides of both, hence 2.
  expect(upgrades.undo('song', 'motion')).toBe(2);
  expect([slides.map(songOf), state(), upgrades.undo('song', 'motion')]).toEqual([
    [undefined, undefined],
    'available',
    null,
  ]);
});

it('makes no arrangement that no slide needs, so that one of another name stays alone', async () => {
  slideOf(video('moving', 'motion'));
  video('plain', 'standard');
  // The package is here already, so `upgrade` completes at once and never gets to the store, which
  // would answer false.
  rig.files.updateStatus(rig.packs.harbour, 'completed');
  await upgrades.upgrade('song', 'motion');
  const names = () => rig.arrangements.forSong('morning-harbour').map(({ id, name }) => ({ id, name }));
  const [made, ...others] = names();
  expect([made?.name, others]).toEqual(['motion', []]);
  rig.arrangements.rename(made?.id ?? '', 'For Easter');
  // Closing the upgrade looks again for slides that play the videos. It finds none, so no second
  // arrangement appears beside the renamed one.
  time.pass(WEEK_MS + SERVICE_CHECK_MS);
  expect([names(), upgrades.undo('song', 'motion')]).toEqual([[{ ...made, name: 'For Easter' }], null]);
});

it('leaves a song as it was when the store can not be reached', async () => {
  const slide = slideOf(video('moving', 'motion'));
  expect([await upgrades.upgrade('song', 'motion'), state(), songOf(slide)]).toEqual([false, 'available', undefined]);
  // The request is stored before the store is asked, and deleted again when the answer is no.
  expect(logged()).toEqual(['requested', 'not-reached']);
});

it('counts a package that lands while the store is asked', async () => {
  const slide = slideOf(video('moving', 'motion'));
  askStore = () => {
    // The request is already stored by now, so the slides are converted in the middle of the call.
    // `upgrade` then finds the package landed and keeps the result.
    land();
    return true;
  };
  expect([await upgrades.upgrade('song', 'motion'), state()]).toEqual([true, 'upgraded']);
  expect(songOf(slide)).toBeDefined();
});

it('says that there is no room for the package, and forgets what was asked', async () => {
  video('moving', 'motion');
  askStore = () => {
    throw Object.assign(new Error('No room'), { code: 'ENOSPC' });
  };
  // The waiting requests are deleted before the error is passed on, so the song can be asked for
  // again.
  await expect(upgrades.upgrade('song', 'motion')).rejects.toMatchObject({ code: 'ENOSPC' });
  expect(state()).toBe('available');
});

it('waits for a service to end', async () => {
  const slide = slideOf(video('moving', 'motion'));
  rig.files.updateStatus(rig.packs.harbour, 'completed');
  inService = true;
  // True says that the request was taken, not that any slide has changed.
  expect([await upgrades.upgrade('song', 'motion'), songOf(slide)]).toEqual([true, undefined]);
  time.pass(3 * SERVICE_CHECK_MS);
  expect(songOf(slide)).toBeUndefined();
  inService = false;
  time.pass(SERVICE_CHECK_MS);
  expect([songOf(slide) !== undefined, state()]).toEqual([true, 'upgraded']);
});

it('lets the videos go after the week, but for what still plays them', async () => {
  const backdrop = video('behind', 'motion');
  slideOf(video('moving', 'motion'));
  // The backdrop is used by this card's transition alone. No slide plays it, so converting slides
  // can't free it.
  const card = rig.playlists.addBackgroundSlide({ playlistId: rig.playlistId }).id;
  rig.playlists.setTransition({
    playlistId: rig.playlistId,
    fromSlideId: card,
    type: 'auto_pad',
    autoPadConfig: JSON.stringify({ background: { type: 'video', file_id: backdrop } }),
  });
  rig.files.updateStatus(rig.packs.harbour, 'completed');
  await upgrades.upgrade('song', 'motion');
  // Pasted after the upgrade, so this slide still plays the video. It becomes a song only when the
  // upgrade closes.
  const pasted = slideOf('moving');
  logged();
  time.pass(WEEK_MS + SERVICE_CHECK_MS);
  expect([songOf(pasted) !== undefined, rig.files.getById('moving'), state()]).toEqual([true, null, 'unavailable']);
  expect(rig.files.getById(backdrop)?.supersededAt).not.toBeNull();
  // The pasted slide is converted first, and only then are the videos of the closed upgrade dealt
  // with.
  expect(logged()).toEqual(['playlists.video-to-song', 'video-kept', 'video-removed']);
});

it('gives a song its video back when the package has gone, and forgets what was never fetched', async () => {
  const slide = slideOf(video('moving', 'motion'));
  rig.files.updateStatus(rig.packs.harbour, 'completed');
  await upgrades.upgrade('song', 'motion');
  // With the package gone, closing converts nothing and the video is no longer superseded. The
  // slide keeps its song layer.
  rig.files.updateStatus(rig.packs.harbour, 'removed');
  time.pass(WEEK_MS + SERVICE_CHECK_MS);
  expect([songOf(slide) !== undefined, rig.files.getById('moving')?.supersededAt, state()]).toEqual([
    true,
    null,
    'available',
  ]);

  askStore = () => {
    rig.files.updateStatus(rig.packs.harbour, 'pending');
    return true;
  };
  await upgrades.upgrade('song', 'motion');
  logged();
  // This package never lands, so the request lapses after a week. Nothing is under way then,
  // though the file's row still says `pending`.
  time.pass(WEEK_MS + SERVICE_CHECK_MS);
  expect([logged(), upgrades.underWay()]).toEqual([['lapsed'], 0]);
});

it('names the playlists that would lose a trim, in the order that people read', () => {
  video('moving', 'motion');
  // Two playlists share a title, which is answered once, and 9 comes before 10 because digits
  // compare as numbers.
  for (const title of ['Item 10', 'Item 9', 'Item 10']) {
    const slide = slideOf('moving', rig.playlists.create({ title }).id);
    rig.createService().updateSlide(slide, { start_time_seconds: 5 });
  }
  // Plays the same video untrimmed, so its playlist isn't named.
  slideOf('moving');
  expect(upgrades.playlistsLosingTrim('song')).toEqual(['Item 9', 'Item 10']);
  expect(upgrades.trimmedSongs()).toEqual([{ title: 'Harbour', playlists: ['Item 9', 'Item 10'] }]);
});

it('asks the store about songs whose details are old or don’t tell', () => {
  video('moving', 'motion');
  // Added before `a`, but looks are ordered by variant, so `a` is the one to ask about.
  rig.addFile('b', 'video', { productId: 'unknown', variantId: 'b' });
  rig.addFile('a', 'video', { productId: 'unknown', variantId: 'a' });
  rig.addFile('own', 'video', { productId: 'mine', variantId: 'x', accessType: 'user_media' });
  rig.addFile('bare', 'video', { productId: 'bare' });
  // `song` is left out although its details are old, since they already list the package.
  expect(upgrades.songsToCheck()).toEqual([{ productId: 'unknown', variantId: 'a' }]);
});
