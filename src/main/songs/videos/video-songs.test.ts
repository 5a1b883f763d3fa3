/*
 * Runs slides that play a song's video through their change into the song, with the rig's files
 * and playlists and a fake store and clock. A test queues the song's package through a download, a
 * pull, an update or a launch, and the slides change once that package counts as landed. The
 * variables at the top are shared: `beforeEach` rebuilds them, and a test alters `song`,
 * `canQueue` or `inService` before the call that should answer differently. `land` stands for the
 * end of a download.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { StoreFile } from '../../../shared/ipc/catalogue';
import type { FileRow } from '../../db/schema';
import { createFakeTime, type FakeTime } from '../../playback/testing/fake-time';
import { SERVICE_CHECK_MS } from '../after-service';
import { createVideoConversion } from '../slides/convert-videos';
import { createSongRig, type SongRig } from '../testing/song-rig';
import type { StoreSong } from './ports';
import { createVideoSongs } from './video-songs';

/**
 * The id doubles as the filename, so a test can name a listed file by either.
 */
const listed = (id: string, type = 'video'): StoreFile => ({ id, filename: id, media: { type }, size: null });
const package_ = listed('harbour-standard.zip', 'zip');

let rig: SongRig;
let time: FakeTime;
let videos: ReturnType<typeof createVideoSongs<StoreSong, { file_id: string; slideId: string }>>;
let inService: boolean;
/** What the store answers; null when it can't be asked. */
let song: StoreSong | null;
let canQueue: boolean;
let removed: string[];
let told: string[];
beforeEach(() => {
  rig = createSongRig();
  time = createFakeTime();
  inService = false;
  canQueue = true;
  removed = [];
  told = [];
  song = { item: { productId: 'song', variantId: 'motion' }, files: [package_, listed('film')] };
  rig.files.update(rig.packs.harbour, { productId: 'song', variantId: 'motion' });
  // The package starts out removed, so no slide can change until a test marks it completed.
  rig.files.updateStatus(rig.packs.harbour, 'removed');
  videos = createVideoSongs({
    ...rig,
    convertVideo: createVideoConversion({ ...rig.slides, log: rig.log }),
    slideToPlay: (_, { slideId }) => rig.playlists.getSlide(slideId),
    // Reads `song` at the moment of the call, so a test can still replace it after `videos` has
    // been made.
    fetchVariant: async () => song,
    async queueVariantPackage() {
      if (!canQueue) return null;
      // A package that a test has already completed keeps its status, which lets `queuePackage`
      // find it landed and convert at once.
      if (rig.files.getById(rig.packs.harbour)?.status === 'removed')
        rig.files.updateStatus(rig.packs.harbour, 'pending');
      return rig.packs.harbour;
    },
    requeueFiles: (fileIds) => ({ queuedCount: fileIds.length, queuedFileIds: fileIds }),
    // Records the id and leaves the row alone, so a test that needs `contentRemovedAt` sets it on
    // the row itself.
    markRemoved: (fileId) => removed.push(fileId),
    deleteDownload: rig.files.deleteOrSoftDelete,
    changed: () => told.push('changed'),
    isServiceActive: () => inService,
    after: time.timers.after,
    nowMs: time.clock,
  });
});

/** A video of the song that was never fetched, and a slide that plays it. */
function waitingSlide(
  fileId = 'film',
  file: Partial<FileRow> = {},
  settings: Readonly<Record<string, unknown>> = {},
): string {
  // A second call for the same file adds another slide to the existing row; its `file` argument
  // then has no effect.
  if (!rig.files.exists(fileId)) {
    rig.addFile(fileId, 'video', { productId: 'song', variantId: 'motion', status: 'failed', ...file });
  }
  const { id } = rig.playlists.addSlide({ playlistId: rig.playlistId, fileId });
  rig.createService().updateSlide(id, settings);
  return id;
}
const isSong = (slideId: string) => rig.playlists.getSlide(slideId)?.layers.song !== undefined;
const trimmed = { start_time_seconds: 5 };
/**
 * The status has to change first: `onFileComplete` reads the row again and passes over a package
 * that isn't here.
 */
const land = () => {
  rig.files.updateStatus(rig.packs.harbour, 'completed');
  videos.onFileComplete(rig.packs.harbour);
};
/**
 * Compares the whole event name, so an empty `name` finds the conversions and leaves out events
 * such as `.update-not-reached`.
 */
const logged = (name: string) => rig.log.lines.filter((line) => line.name === `playlists.video-to-song${name}`);

describe('a press on Download', () => {
  it('fetches the song in place of its video, which goes once the slides play the song', async () => {
    const slide = waitingSlide();
    rig.addFile('other', 'image', { status: 'failed' });
    // The image is requeued as itself and counts 1, the package that stands in for the film counts
    // 1. The ids of plain files come before those of packages.
    expect(await videos.requeue(['film', 'other'])).toEqual({
      queuedCount: 2,
      queuedFileIds: ['other', rig.packs.harbour],
    });
    land();
    // The film's row goes because its download had failed and no slide refers to it any more.
    expect([isSong(slide), rig.files.getById('film')]).toEqual([true, null]);
    expect(logged('')[0]?.payload).toMatchObject({ slideId: slide, reason: 'waiting', dropped: '' });
  });

  it('has the slides become the song at once when that is here', async () => {
    const slide = waitingSlide();
    rig.files.updateStatus(rig.packs.harbour, 'completed');
    // Nothing is on its way, so no id is given, yet the film counts as 1 because its request has
    // been settled.
    expect(await videos.requeue(['film'])).toEqual({ queuedCount: 1, queuedFileIds: [] });
    expect(isSong(slide)).toBe(true);
  });

  it.each<[string, () => void]>([
    [
      'the store can not be asked',
      () => {
        song = null;
      },
    ],
    [
      'its package can not be had',
      () => {
        canQueue = false;
      },
    ],
    ['a slide would lose its trim', () => void waitingSlide('film', {}, trimmed)],
    [
      'it is another slide’s backdrop',
      () => {
        const { id: fromSlideId, playlistId } = rig.playlists.addBackgroundSlide({ playlistId: rig.playlistId });
        const autoPadConfig = JSON.stringify({ background: { type: 'video', file_id: 'film' } });
        rig.playlists.setTransition({ playlistId, fromSlideId, type: 'auto_pad', autoPadConfig });
      },
    ],
    [
      'the song is here as another video',
      () => void rig.addFile('held', 'video', { productId: 'song', variantId: 'motion' }),
    ],
  ])('fetches the video itself when %s', async (_, arrange) => {
    // This untrimmed slide could take the song by itself, so it is the arranged circumstance that
    // makes the video be fetched.
    waitingSlide();
    arrange();
    expect(await videos.requeue(['film'])).toEqual({ queuedCount: 1, queuedFileIds: ['film'] });
  });

  it('gives up a trim of a video that the store no longer has', async () => {
    const slide = waitingSlide('gone', { contentRemovedAt: 5 }, trimmed);
    await videos.requeue(['gone']);
    land();
    // `gone` is not among the song's files, so it is reported as removed. Its `contentRemovedAt`
    // gives the reason `forced`, which is weighed before the trim.
    expect([removed, isSong(slide), logged('')[0]?.payload?.reason]).toEqual([['gone'], true, 'forced']);
    expect(rig.playlists.getSlide(slide)?.songResetAt).not.toBeNull();
  });
});

// Both slides play `b` in the playlist; the references decide which file a pull would give them.
it('a pull keeps a video for all its slides when one of them can not take the song', () => {
  const [plain, cut] = [waitingSlide('b'), waitingSlide('b', {}, trimmed)];
  song = { item: { productId: 'song', variantId: 'motion' }, files: [package_, listed('film'), listed('new')] };
  const pulled = (fileId: string, slideId: string) => ({ file_id: fileId, slideId });
  const routed = (...references: { file_id: string; slideId: string }[]) =>
    song && [...videos.routedVideos(song, rig.playlistId, references)];
  // `film` is named by a plain and a trimmed slide, and the trimmed one keeps it a video for both.
  // `new` is named by the plain slide alone.
  expect(routed(pulled('new', plain), pulled('film', plain), pulled('film', cut))).toEqual(['new']);
  // Neither a reference to a slide that doesn't exist nor the package's own file is routed.
  expect(routed(pulled('new', 'gone'), pulled(package_.filename as string, plain))).toEqual([]);
});

describe('Update now', () => {
  it('trades the trim for the song, once no service runs', async () => {
    const slide = waitingSlide('film', { status: 'completed' }, trimmed);
    expect(await videos.requestUpdate(slide)).toBe(true);
    inService = true;
    // Lands twice within the service; the waiting packages are a set, so the second adds nothing.
    land();
    land();
    time.pass(2 * SERVICE_CHECK_MS);
    expect(isSong(slide)).toBe(false);
    inService = false;
    time.pass(SERVICE_CHECK_MS);
    // The film was completed, so it stays although its slide has moved on. `songResetAt` is null
    // here, unlike after a forced change, because the operator asked for this one.
    expect([isSong(slide), rig.files.exists('film'), rig.playlists.getSlide(slide)?.songResetAt]).toEqual([
      true,
      true,
      null,
    ]);
  });

  it('leaves the slide as it was when the song can not be had', async () => {
    const slide = waitingSlide('film', {}, trimmed);
    const card = rig.playlists.addBackgroundSlide({ playlistId: rig.playlistId }).id;
    song = null;
    expect([await videos.requestUpdate(slide), await videos.requestUpdate(card)]).toEqual([false, false]);
    expect(rig.playlists.getSlide(slide)?.songUpgradeRequestedAt).toBeNull();
    // Two refusals leave one line: the card plays no video and is turned away before anything is
    // marked or logged.
    expect(logged('.update-not-reached')).toHaveLength(1);
  });
});

it('does at a launch what the last run left undone', async () => {
  const slides = [waitingSlide(), waitingSlide('film', {}, trimmed)];
  rig.files.updateStatus(rig.packs.harbour, 'completed');
  await videos.settle();
  // The trimmed slide still plays the film, which keeps the file, and one notice covers the whole
  // run.
  expect([slides.map(isSong), rig.files.exists('film'), told]).toEqual([[true, false], true, ['changed']]);
});
