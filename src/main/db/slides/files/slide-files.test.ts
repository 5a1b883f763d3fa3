/*
 * Exercises slides joined with their files, through the playlist repository and a test database.
 * Each test starts from three file rows and a new playlist, adds slides and cache or item rows,
 * and reads the outcome back. The groups cover what a slide shows of its file, which slide
 * pictures the playlist, and how a file's availability reaches the slides that hold it. Steps
 * within a test build on the rows left by earlier ones, so their order matters.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { SlideDocument } from '../../../../shared/slides/document';
import { createPlaylistRepository, type PlaylistRepository } from '../../playlists/playlist-repository';
import { openTestDatabase, type TestDatabase } from '../../testing/open-test-database';

let database: TestDatabase;
let repository: PlaylistRepository;
let playlistId: string;
beforeEach(() => {
  database = openTestDatabase();
  database.sqlite.exec(`
    INSERT INTO files (file_id, product_id, variant_id, filename, custom_title, media_type, access_type, preview_image_path)
      VALUES ('film', 'store', NULL, 'film.mp4', NULL, 'video', 'store', NULL),
             ('mine', 'user_media', '', 'IMG_1.jpg', 'The hall', 'image', 'user_media', '/pictures/IMG_1.jpg'),
             ('plain', 'user_media', '', 'IMG_2.jpg', NULL, 'image', 'user_media', '');
  `);
  repository = createPlaylistRepository(database.ports);
  playlistId = repository.create({ title: 'Sunday' }).id;
});

/**
 * No file row is called 'away', so the preview address inside the document is the only lead to a
 * picture.
 */
const linked: SlideDocument = {
  visual: { kind: 'image', file_id: 'away', preview_url: 'https://media.example/small' },
};
/**
 * The local path takes the last part of the address: one that ends in 'cover' is kept at
 * '/cache/cover'.
 */
const cachePicture = (url: string, status = 'cached') =>
  database.sqlite
    .prepare('INSERT INTO image_cache (remote_url, local_path, status) VALUES (?, ?, ?)')
    .run(url, `/cache/${url.split('/').at(-1)}`, status);

describe('slides with their files', () => {
  const read = () => repository.getSlidesWithFiles(playlistId);

  it('have nothing of a file without one', () => {
    const slides = [
      repository.addBackgroundSlide({ playlistId, color: '#000000' }),
      repository.addGroupSlide({ playlistId }),
    ];
    // Collects the fields that the read adds to a plain slide, each set to null, so that the
    // comparison below needs no full list of them.
    const ofFile = Object.fromEntries(
      Object.keys(read()[0] ?? {})
        .filter((field) => !(field in (slides[0] ?? {})))
        .map((field) => [field, null]),
    );
    // Since that collection comes from the result itself, a field that vanished from the read
    // would go unnoticed without these names.
    expect(ofFile).toMatchObject({ fileTitle: null, localPath: null, thumbnailUrl: null, thumbnailPath: null });
    expect(read()).toEqual(slides.map((slide) => ({ ...slide, ...ofFile })));
  });

  it("show the item's picture, once a slide, whichever way the item is stored", () => {
    repository.addSlide({ playlistId, fileId: 'film' });
    database.sqlite.exec(`
      INSERT INTO items_cache (product_id, variant_id, thumbnail_url) VALUES
        ('store', NULL, 'https://shop.example/older'), ('store', '', 'https://shop.example/cover')`);
    const cover = 'https://shop.example/cover';
    // A pending picture has no usable local copy yet: the slide gets the remote address, but its
    // path stays null until the status is 'cached'.
    cachePicture(cover, 'pending');
    expect(read()).toMatchObject([{ productId: 'store', thumbnailUrl: cover, thumbnailPath: null }]);

    database.sqlite.exec(`
      UPDATE image_cache SET status = 'cached';
      INSERT INTO access (product_id, variant_id, thumbnail_url) VALUES
        ('store', NULL, 'https://shop.example/older'), ('store', '', 'https://shop.example/cover'),
        ('store', 'live', 'https://shop.example/live')`);
    expect(read()).toMatchObject([{ thumbnailUrl: cover, thumbnailPath: '/cache/cover' }]);
    // Several item rows now share the product, and a join that matched more than one of them would
    // repeat the slide.
    expect(read()).toHaveLength(1);
  });

  // A slide title that merely equals the filename gives way to null when the file has a title of
  // its own, as with 'The hall'. Any other title stands, and so does the filename where the file
  // has no better name.
  it.each([
    ['mine', 'IMG_1.jpg', null, 'The hall'],
    ['mine', 'Welcome', 'Welcome', 'The hall'],
    ['plain', 'IMG_2.jpg', 'IMG_2.jpg', 'IMG_2.jpg'],
    ['film', 'film.mp4', 'film.mp4', 'film.mp4'],
  ])('of %s, called %s, are named %s over %s', (fileId, customTitle, shown, fileTitle) => {
    repository.addSlide({ playlistId, fileId, customTitle });
    expect(read()).toMatchObject([{ customTitle: shown, fileTitle }]);
  });

  it('show the preview of a linked picture that is not here yet', () => {
    repository.addSlide({ playlistId, layers: linked });
    repository.addSlide({ playlistId, layers: linked });
    expect(read().map(({ previewImagePath }) => previewImagePath)).toEqual([null, null]);
    // Two slides link the same picture, yet its address is listed once.
    expect(repository.getLinkedPreviewUrls()).toEqual(['https://media.example/small']);
    cachePicture('https://media.example/small');
    expect(read().map(({ previewImagePath }) => previewImagePath)).toEqual(['/cache/small', '/cache/small']);
  });
});

describe('the slide that pictures its playlist', () => {
  const pictured = () => repository.getFirstThumbnailSlide(playlistId);

  it('is the first with media, in a slideshow too', () => {
    repository.addBackgroundSlide({ playlistId, color: '#000000' });
    // The slideshow's bed names a file, but a sound behind the slides is no picture, so the
    // playlist still has nothing to show.
    const show = repository.addGroupSlide({ playlistId, bed: { source: 'file', file_id: 'film' } }).id;
    expect(pictured()).toBeNull();
    const { id } = repository.addSlide({ playlistId, groupId: show, fileId: 'mine' });
    repository.addSlide({ playlistId, fileId: 'film' });
    expect(pictured()).toEqual({ kind: 'media', slideId: id, preview: '/pictures/IMG_1.jpg' });
  });

  it("shows its file's preview, else its item's picture", () => {
    const plain = repository.addSlide({ playlistId, fileId: 'plain' }).id;
    expect(pictured()).toEqual({ kind: 'media', slideId: plain, preview: null });
    // While this slide exists it stays the first with media, even with a null preview, and would
    // hide the next one.
    repository.deleteSlide(plain);
    repository.addSlide({ playlistId, fileId: 'film' });
    database.sqlite.exec(
      "INSERT INTO access (product_id, thumbnail_url) VALUES ('store', 'https://shop.example/cover')",
    );
    expect(pictured()).toMatchObject({ preview: 'https://shop.example/cover' });
    cachePicture('https://shop.example/cover');
    expect(pictured()).toMatchObject({ preview: '/cache/cover' });
  });

  it('is a song when that comes first', () => {
    const { id } = repository.addSlide({ playlistId, layers: { song: { songId: 'grace' } } });
    repository.addSlide({ playlistId, fileId: 'mine' });
    expect(pictured()).toEqual({ kind: 'song', slideId: id });
  });
});

describe('what became of a file', () => {
  const film = { visual: { kind: 'video', file_id: 'late' } };
  const cells = () =>
    repository.getSlides(playlistId).map((slide) => [slide.availabilityStatus, slide.timingResolvedSeconds]);

  it('is told to every slide that holds it, and their lengths with it', () => {
    // Read before the clock moves, to prove at the end that marking slides leaves the playlist's
    // own time alone.
    const { updatedAt } = repository.getById(playlistId) ?? {};
    database.sqlite.exec("INSERT INTO files (file_id, product_id, media_type) VALUES ('late', 'store', 'video')");
    const slides = [film, film, {}].map((layers) => repository.addSlide({ playlistId, layers }));
    const fromSlideId = slides[2]?.id ?? '';
    const autoPadConfig = JSON.stringify({ background: { file_id: 'late' } });
    // The third slide has no file itself; only the pad that follows it names one. It must
    // therefore stay 'available' and unchecked through every mark.
    repository.setTransition({ playlistId, fromSlideId, type: 'auto_pad', autoPadConfig });
    // Five references come down to two slides below, because a mark keeps those of kind 'slide'
    // and counts each slide id once.
    expect(repository.getFileReferences('late')).toHaveLength(5);

    // The length arrives after the slides were stored, so their rows still hold null seconds, as
    // for a video never probed.
    database.sqlite.exec("UPDATE files SET duration_seconds = 120 WHERE file_id = 'late'");
    database.time.nowSec += 60;
    expect(repository.markFileSlidesMissing('late')).toBe(2);
    // Marking as missing writes the status and the check time alone, so the length stays null
    // although the file now has one.
    expect(cells()).toEqual([
      ['missing', null],
      ['missing', null],
      ['available', null],
    ]);
    // Only this mark works the length out again, which turns null into 120; the withdrawal below
    // then leaves 120 in place.
    expect(repository.markFileSlidesAvailable('late')).toBe(2);
    expect(cells()).toEqual([
      ['available', 120],
      ['available', 120],
      ['available', null],
    ]);
    expect(repository.markFileSlidesContentRemoved('late')).toBe(2);
    expect(cells()).toEqual([
      ['content_removed', 120],
      ['content_removed', 120],
      ['available', null],
    ]);

    expect(repository.getSlides(playlistId).map((slide) => slide.lastAvailabilityCheck)).toEqual([
      database.time.nowSec,
      database.time.nowSec,
      null,
    ]);
    // No slide holds 'mine', so marking it answers 0 and is no error.
    expect([repository.getById(playlistId)?.updatedAt, repository.markFileSlidesAvailable('mine')]).toEqual([
      updatedAt,
      0,
    ]);
  });
});
