/*
 * Runs the My Media repository against a database opened anew for each test, and reads the results
 * back mainly through the file repository on the same ports. Raw SQL sets up states directly, such
 * as a removed row or a cached picture. The clock stands still unless a test moves `nowSec`, so
 * files added in a row share their `created_at` and only their rowid orders them.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { createPlaylistRepository } from '../../playlists/playlist-repository';
import { openTestDatabase, type TestDatabase } from '../../testing/open-test-database';
import { createFileRepository, type FileRepository } from '../file-repository';
import { MY_MEDIA_FORGETS_ACCOUNT_SQL, MY_MEDIA_ROWS } from './live-user-media';
import { createUserMediaRepository, type UserMediaRepository } from './user-media-repository';

let database: TestDatabase;
let media: UserMediaRepository;
let files: FileRepository;
beforeEach(() => {
  database = openTestDatabase();
  media = createUserMediaRepository(database.ports);
  files = createFileRepository(database.ports);
});

/**
 * Changes the status alone, while `media.remove` deletes the row or clears its paths. Path and
 * hash still match afterwards, so a lookup that misses the row does so because of its status.
 */
const remove = (fileId: string) =>
  database.sqlite.exec(`UPDATE files SET status = 'removed' WHERE file_id = '${fileId}'`);

it('adds a file, and finds it by where it is and what it holds', () => {
  const now = database.time.nowSec;
  const first = media.add({ filename: 'choir.mp4', localPath: '/choir.mp4', contentHash: 'abc' });
  expect(first).toMatchObject({
    fileId: 'user_1700000000000_1',
    productId: 'user_media',
    variantId: '',
    accessType: 'user_media',
    filename: 'choir.mp4',
    status: 'completed',
    createdAt: now,
    completedAt: now,
    updatedAt: now,
  });
  expect(files.getVariantsForFile(first.fileId)).toHaveLength(1);
  // '/choir.mp4' now belongs to two rows: it is the first one's local path and the second one's
  // original.
  const second = media.add({ localPath: '/copies/choir.mp4', originalPath: '/choir.mp4', contentHash: 'abc' });
  const unknown = media.add({ localPath: '/hall.jpg' });
  // A null status counts as removed, through `ifnull(files.status, 'removed')`, so this file drops
  // out of the list and the lookups below.
  database.sqlite.exec(`UPDATE files SET status = NULL WHERE file_id = '${unknown.fileId}'`);

  expect(media.getAll()).toEqual([second, first]);
  expect([media.findByLocalPath('/choir.mp4'), media.findByLocalPath('/copies/choir.mp4')]).toEqual([second, second]);
  expect(media.findByContentHash('abc')).toEqual(second);
  // With the newer holder of the hash gone, the lookup falls back to the first file.
  remove(second.fileId);
  expect([media.findByContentHash('abc'), media.findByLocalPath('/hall.jpg')]).toEqual([first, null]);
});

it('keeps the title of the operator apart from one that a pull brought', () => {
  const { fileId } = media.add({});
  expect(media.setTitle(fileId, 'The hall', 'customer')).toBe(true);
  expect(files.getById(fileId)).toMatchObject({ customTitle: 'The hall', customTitleSetHere: 1 });
  // `setTitle` doesn't compare who set the last title: a pull replaces the operator's own here,
  // and resets the mark to 0 with it.
  media.setTitle(fileId, null, 'pull');
  expect(files.getById(fileId)).toMatchObject({ customTitle: null, customTitleSetHere: 0 });
  remove(fileId);
  // The update matches live files only, so it changes 0 rows and the answer is false.
  expect(media.setTitle(fileId, 'The hall', 'customer')).toBe(false);
});

it("takes a file's own name off its slides, and leaves those that the operator gave", () => {
  const playlists = createPlaylistRepository(database.ports);
  const [hall, other] = ['hall.jpg', 'other.jpg'].map((filename) => media.add({ filename, mediaType: 'image' }).fileId);
  const playlistId = playlists.create({ title: 'Sunday' }).id;
  const named = (fileId = '', customTitle: string) =>
    playlists.addSlide({ playlistId, customTitle, layers: { visual: { kind: 'image', file_id: fileId } } });
  for (const title of ['hall.jpg', 'Welcome']) named(hall, title);
  // This slide bears the first file's name but shows the other file. Only a slide that matches in
  // both file and name loses its title, so of the three just the first becomes null.
  named(other, 'hall.jpg');
  media.takeNameOffSlides(hall ?? '');
  expect(playlists.getSlides(playlistId).map(({ customTitle }) => customTitle)).toEqual([null, 'Welcome', 'hall.jpg']);
});

describe('removing a file', () => {
  it('keeps its row while slides name it, and tells them', () => {
    const playlists = createPlaylistRepository(database.ports);
    const { fileId } = media.add({ localPath: '/hall.jpg', mediaType: 'image' });
    // The key shows that removal clears the paths but leaves `r2_key` as it was.
    database.sqlite.exec("UPDATE files SET r2_key = 'cloud'");
    const [sunday, evening, other] = ['Sunday', 'Evening', 'Other'].map((title) => playlists.create({ title }).id);
    // Destructured elements may be undefined to the type checker; this narrows them to strings.
    if (!sunday || !evening || !other) throw new Error('no playlists');
    const slide = playlists.addSlide({ playlistId: sunday, fileId });
    // The card doesn't show the file itself. Only the background of its transition names it, which
    // still counts as a reference.
    const card = playlists.addSlide({ playlistId: evening });
    const autoPadConfig = JSON.stringify({ background: { type: 'image', file_id: fileId } });
    playlists.setTransition({ playlistId: evening, fromSlideId: card.id, type: 'auto_pad', autoPadConfig });

    // Moves the clock so that touched playlists differ from the untouched one, which keeps the
    // time 60 seconds back.
    database.time.nowSec += 60;
    media.touchPlaylistsUsing(fileId);
    expect([sunday, evening, other].map((id) => playlists.getById(id)?.updatedAt)).toEqual([
      database.time.nowSec,
      database.time.nowSec,
      database.time.nowSec - 60,
    ]);

    // Both the slide and the card count, each in its own playlist. The references are gathered
    // before anything is written.
    expect(media.remove(fileId)).toEqual({ deleted: true, slidesAffected: 2, affectedPlaylistIds: [sunday, evening] });
    expect(files.getById(fileId)).toMatchObject({ status: 'removed', localPath: null, r2Key: 'cloud' });
    expect(playlists.getSlide(slide.id)?.availabilityStatus).toBe('missing_local');
    // Only slides with the file as their primary one are marked missing; the card merely loses a
    // background and stays available.
    expect(playlists.getSlide(card.id)?.availabilityStatus).toBe('available');
  });

  it('deletes a file that nothing names, and no download', () => {
    const { fileId } = media.add({});
    expect(media.remove(fileId)).toEqual({ deleted: true, slidesAffected: 0, affectedPlaylistIds: [] });
    expect([files.getById(fileId), files.getVariantsForFile(fileId)]).toEqual([null, []]);

    files.add({ fileId: 'film', productId: 'p', accessType: 'store' });
    // Nothing names the film yet, so this takes the deleting branch, whose condition on the access
    // type matches no row.
    media.remove('film');
    const playlists = createPlaylistRepository(database.ports);
    const slide = playlists.addSlide({ playlistId: playlists.create({ title: 'Sunday' }).id, fileId: 'film' });
    // Now a slide names it, so this takes the other branch. That changes 0 rows too, and the slide
    // is therefore left unmarked.
    media.remove('film');
    expect([files.getById('film')?.status, playlists.getSlide(slide.id)]).toEqual(['pending', slide]);
  });
});

describe("the application's copy of a file", () => {
  // In order: what plays, the original, the picture. The empty object lets a file without a row
  // give three undefined values.
  const paths = (fileId: string) => {
    const { localPath, originalPath, previewImagePath } = files.getById(fileId) ?? {};
    return [localPath, originalPath, previewImagePath];
  };

  it('is played in place of the original, and is its picture too', () => {
    const { fileId } = media.add({ localPath: '/hall.jpg' });
    database.sqlite.exec("UPDATE files SET preview_image_path = '/hall.jpg'");
    // Without a copy there is no `original_path` to return to. The update requires one, or it
    // would set `local_path` to null.
    media.dropCopy(fileId);
    expect(paths(fileId)).toEqual(['/hall.jpg', null, '/hall.jpg']);

    expect(media.keepCopy(fileId, '/copy')).toEqual(files.getById(fileId));
    // Every right-hand side in an SQL UPDATE reads the old row, so `original_path` receives
    // '/hall.jpg' although `local_path` changes in the same statement. The picture equalled the
    // old local path and follows it to '/copy'.
    expect(paths(fileId)).toEqual(['/copy', '/hall.jpg', '/copy']);
    // A second copy would overwrite `original_path` with '/copy' and lose track of the original,
    // so it is refused.
    expect(() => media.keepCopy(fileId, '/copy')).toThrow(`keepCopy: ${fileId} already has a copy`);
    media.moveCopy(fileId, '/moved');
    expect(paths(fileId)).toEqual(['/moved', '/hall.jpg', '/moved']);
    media.dropCopy(fileId);
    expect(paths(fileId)).toEqual(['/hall.jpg', null, '/hall.jpg']);
  });

  it('leaves a poster that is a file of its own', () => {
    const { fileId } = media.add({ localPath: '/choir.mp4' });
    database.sqlite.exec("UPDATE files SET preview_image_path = '/poster.jpg'");
    // The poster differs from the old local path, so the CASE keeps it.
    media.keepCopy(fileId, '/copy');
    expect(paths(fileId)).toEqual(['/copy', '/choir.mp4', '/poster.jpg']);
  });

  it('is made of live media only', () => {
    const { fileId } = media.add({ localPath: '/hall.jpg' });
    remove(fileId);
    // The update finds no row, and a second query then picks which of the two reasons the error
    // gives.
    expect(() => media.keepCopy(fileId, '/copy')).toThrow(`keepCopy: ${fileId} is not live My Media`);
  });
});

it('forgets pictures', () => {
  const [film, same] = [media.add({}), media.add({})].map(({ fileId }) => fileId);
  database.sqlite.exec(`
    UPDATE files SET preview_image_path = '/poster', preview_local_path = '/clip';
    INSERT INTO image_cache (remote_url, local_path) VALUES ('https://poster', '/poster'), ('https://other', '/other'), ('https://none', NULL)`);
  // Two files share the poster, yet its address comes once, because the query reads `image_cache`
  // and only tests membership. The entry without a local path matches nothing.
  expect(media.getActivePosterUrls()).toEqual(['https://poster']);
  // The order matters: the first call clears the film's picture, so only one row still has
  // '/poster' for the second. The other way round the counts would be 1 and 2.
  expect([media.clearPreviewPaths(film ?? ''), media.clearPreviewImageByPath('/poster')]).toEqual([1, 1]);
  expect(files.getById(film ?? '')).toMatchObject({ previewImagePath: null, previewLocalPath: null });
  expect(files.getById(same ?? '')).toMatchObject({ previewImagePath: null, previewLocalPath: '/clip' });
});

it('stays when the account leaves, and forgets it', () => {
  const kept = media.add({}).fileId;
  const removed = media.add({}).fileId;
  remove(removed);
  files.add({ fileId: 'film', productId: 'p', accessType: 'store' });
  // Every row gets both values, the download included, so that what is cleared later was really
  // there.
  database.sqlite.exec("UPDATE files SET r2_key = 'key', source_playlist_id = 'playlist'");

  const left = (table: keyof typeof MY_MEDIA_ROWS) =>
    database.db
      .statement<[], { fileId: string }>(`SELECT file_id AS fileId FROM ${table} WHERE ${MY_MEDIA_ROWS[table]}`)
      .all();
  // Neither the removed file nor the download meets the conditions, in either table.
  expect([left('files'), left('product_variant_files')]).toEqual([[{ fileId: kept }], [{ fileId: kept }]]);
  // Clears the other rows first; the statement after it then takes the account's key and playlist
  // off what is left.
  files.clearAllButMyMedia();
  database.sqlite.exec(MY_MEDIA_FORGETS_ACCOUNT_SQL);
  expect([removed, 'film'].map(files.exists)).toEqual([false, false]);
  expect(files.getById(kept)).toMatchObject({ r2Key: null, sourcePlaylistId: null });
});
