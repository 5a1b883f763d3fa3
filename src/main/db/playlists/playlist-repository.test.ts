/*
 * Runs the playlist repository against a database that is opened anew before each test. The
 * database's clock stands still until a test moves it, so the times that the repository stores can
 * be compared exactly. Expected rows are often built from a row that an earlier call answered, so
 * a field that changes unasked fails the test.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { openTestDatabase, type TestDatabase } from '../testing/open-test-database';
import { createPlaylistRepository, type PlaylistRepository } from './playlist-repository';

let database: TestDatabase;
let repository: PlaylistRepository;
beforeEach(() => {
  database = openTestDatabase();
  repository = createPlaylistRepository(database.ports);
});

/**
 * Moves the clock on by a minute and answers the new time, which the next write is expected to
 * store. Without it, the writes of a test would share one second and a list by time would have
 * nothing to sort by.
 */
const later = () => {
  database.time.nowSec += 60;
  return database.time.nowSec;
};

describe('playlists', () => {
  it('are listed with the one changed last first', () => {
    const sunday = repository.create({ title: 'Sunday', description: 'At ten' });
    expect(sunday).toMatchObject({ finalAction: 'pause', slideCount: 0, updatedAt: database.time.nowSec });
    expect(repository.getById(sunday.id)).toEqual(sunday);
    later();
    const evening = repository.create({ title: 'Evening' });
    const titles = () => repository.getAll().map(({ title }) => title);
    expect(titles()).toEqual(['Evening', 'Sunday']);
    const updatedAt = later();
    // An explicit null clears the description, while fields left out, such as `finalAction`, stay
    // as `sunday` held them.
    expect(repository.update(sunday.id, { title: 'Sunday', description: null, defaultId: 'sample' })).toEqual({
      ...sunday,
      description: null,
      defaultId: 'sample',
      updatedAt,
    });
    // Sunday was made 60 seconds before Evening and is now changed 60 seconds after it, so it
    // moves to the front.
    expect(titles()).toEqual(['Sunday', 'Evening']);
    expect(repository.getInstalledDefaultIds()).toEqual(new Set(['sample']));

    repository.delete(evening.id);
    expect([repository.getById(evening.id), repository.update(evening.id, { title: 'Gone' })]).toEqual([null, null]);
  });

  // Pairs a patch with whether it moves `updatedAt`. The validation time and the total duration
  // leave it alone while nothing else is set; a title beside them counts, and so does an empty
  // patch.
  it.each<[Parameters<PlaylistRepository['update']>[1], boolean]>([
    [{ lastValidatedAt: 5 }, false],
    [{ lastValidatedAt: 5, totalDurationSeconds: 90 }, false],
    [{ lastValidatedAt: 5, title: 'Evening' }, true],
    [{ lastPlayedAt: 5 }, true],
    [{ slideCount: 5 }, true],
    [{}, true],
  ])('count %j as a change of the operator: %s', (patch, counts) => {
    const sunday = repository.create({ title: 'Sunday' });
    const now = later();
    expect(repository.update(sunday.id, patch)).toEqual({
      ...sunday,
      ...patch,
      updatedAt: counts ? now : sunday.updatedAt,
    });
  });

  it('take over what another holds, and stay themselves', () => {
    const [sunday, evening] = [repository.create({ title: 'Sunday' }), repository.create({ title: 'Evening' })];
    repository.markFirstDownload(sunday.id);
    const updatedAt = later();
    // Evening's whole row is the patch, id and all. Sunday must keep its own id and first
    // download, and `updatedAt` must be the clock's time, not the one that the patch brings.
    expect(repository.update(sunday.id, evening)).toEqual({
      ...sunday,
      title: 'Evening',
      firstDownloadAt: '2023-11-14T22:13:20.000Z',
      updatedAt,
    });
  });

  it('keep the time of their first engagement', () => {
    const { id } = repository.create({ title: 'Sunday' });
    for (let call = 0; call < 2; call += 1) {
      repository.markFirstDownload(id);
      later();
    }
    // The second call comes at 22:14:20, a minute after the first, and must not replace the time
    // already stored.
    expect(repository.getById(id)?.firstDownloadAt).toBe('2023-11-14T22:13:20.000Z');
  });
});

describe('connectors', () => {
  it('change only in what is set, and go with their slide', () => {
    const playlistId = repository.create({ title: 'Sunday' }).id;
    const fromSlideId = repository.addSlide({ playlistId }).id;
    const cut = repository.setTransition({ playlistId, fromSlideId });
    expect(cut).toMatchObject({ type: 'cut', overlapDurationSeconds: 2, fadeOutDurationSeconds: null, serverId: null });

    const fade = { type: 'crossfade', fadeOutDurationSeconds: 1.5, presenterNotes: 'Slowly' } as const;
    expect(repository.setTransition({ playlistId, fromSlideId, ...fade })).toEqual({ ...cut, ...fade });
    // Null is a value to store here, so the 1.5 is cleared, while the type and the notes are left
    // out and survive.
    const changed = repository.setTransition({ playlistId, fromSlideId, fadeOutDurationSeconds: null });
    expect(changed).toEqual({ ...cut, ...fade, fadeOutDurationSeconds: null });
    expect(repository.setTransition({ playlistId, fromSlideId })).toEqual(changed);
    expect(repository.getTransitionsByPlaylist(playlistId)).toEqual([changed]);

    repository.deleteSlide(fromSlideId);
    expect(repository.getTransitionsByPlaylist(playlistId)).toEqual([]);
  });

  it('are copied onto another that stays itself', () => {
    const playlistId = repository.create({ title: 'Sunday' }).id;
    const [first, second] = [repository.addSlide({ playlistId }).id, repository.addSlide({ playlistId }).id];
    const fade = repository.setTransition({ playlistId, fromSlideId: first, type: 'crossfade' });
    const cut = repository.setTransition({ playlistId, fromSlideId: second });
    // The spread brings the first connector's `id` along with its type, yet the result must carry
    // the second's own.
    const copy = repository.setTransition({ ...fade, fromSlideId: second });
    expect(copy).toEqual({ ...cut, type: 'crossfade' });
    expect(repository.getTransitionsByPlaylist(playlistId)).toEqual([fade, copy]);
  });
});

describe('stubs of playlists that a later version made', () => {
  it('are fresh at every pull, and listed with the latest first', () => {
    const older = { serverId: 'older', title: 'Easter', minAppVersion: '9.0.0', cloudUpdatedAt: 1000 };
    repository.upsertStub(older);
    const storedAt = later();
    expect(repository.upsertStub({ ...older, minAppVersion: '9.1.0' })).toEqual({
      ...older,
      minAppVersion: '9.1.0',
      storedAt,
    });
    const untimed = repository.upsertStub({
      serverId: 'untimed',
      title: '',
      minAppVersion: '9.0.0',
      cloudUpdatedAt: 0,
    });
    expect(untimed).toMatchObject({ title: null, cloudUpdatedAt: null });
    // The untimed stub sorts by when it was stored, second 1,700,000,060, which is far above the
    // 1000 of the other.
    expect(repository.getAllStubs().map(({ serverId }) => serverId)).toEqual(['untimed', 'older']);

    repository.removeStub('older');
    expect([repository.getStub('older'), repository.getStub('untimed')]).toEqual([null, untimed]);
  });
});
