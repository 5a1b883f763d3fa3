/*
 * Runs the arrangement and song upgrade repositories against an SQLite database in memory, which
 * is made anew for each test so that nothing carries over. The arrangement tests write and read
 * through the repository, and use raw SQL for rows and cells that it would not write itself. Time
 * stands still until a test moves `database.time.nowSec`, so the order of calls around each move
 * decides which timestamps are expected. The ids come from a counter that starts again with the
 * database.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { ArrangementContent } from '../../../shared/songs/slide/song-slot';
import { undoEnds } from '../../../shared/songs/upgrade/undo-window';
import { openTestDatabase, type TestDatabase } from '../testing/open-test-database';
import { type ArrangementRepository, createArrangementRepository } from './arrangement-repository';
import { createSongUpgradeRepository } from './song-upgrade-repository';

let database: TestDatabase;
beforeEach(() => {
  database = openTestDatabase();
});

const content: ArrangementContent = {
  arrangement: {
    items: [{ id: '6F9619FF-8B86-D011-B42D-00CF4FC964FF', sectionId: 'verse', padAfter: true }],
    groups: { band: { level: 0.5, muted: false, soloed: true } },
    stems: {},
    master: 1,
    fullMixer: true,
  },
  background: { type: 'image', id: 'hall' },
  keyOffset: -2,
  tempoPercent: 5,
  capoFret: 3,
  lyrics: { linesPerPage: 2, chords: 'inline', musiciansView: null },
};
/**
 * NaN is a number to the type checker, so this compiles, but both `create` and `update` must
 * refuse it.
 */
const unreadable = { ...content, arrangement: { ...content.arrangement, master: Number.NaN } };

describe('saved arrangements', () => {
  let songs: ArrangementRepository;
  beforeEach(() => {
    songs = createArrangementRepository(database.ports);
  });

  const create = (name: string, songId = 'grace') => {
    // The clock moves before the save, so no two arrangements made here share a second: the first
    // is made at 1_700_000_060, the next at 1_700_000_120.
    database.time.nowSec += 60;
    return songs.create({ songId, fileId: 'pack', name, content });
  };
  const names = () => songs.forSong('grace').map(({ name }) => name);

  it('come back as they were saved', () => {
    const first = create(' Band ');
    // The name comes back trimmed, and the digits in the id are those of the test's counter, not
    // of its clock.
    expect(first).toEqual({
      id: 'arr_1700000000000_1',
      songId: 'grace',
      fileId: 'pack',
      name: 'Band',
      revision: 1,
      basedOn: null,
      createdAt: database.time.nowSec,
      updatedAt: database.time.nowSec,
      lastUsedAt: null,
      content,
    });
    const copy = songs.create({ ...first, basedOn: first.id });
    // A `basedOn` that names no arrangement is saved as null instead of failing.
    expect([copy.basedOn, songs.create({ ...first, basedOn: 'gone' }).basedOn]).toEqual([first.id, null]);
    expect(songs.get(copy.id)).toEqual(copy);
    // The delete is allowed because two copies remain for the song; the copy that was based on it
    // stays and loses its `basedOn`.
    songs.delete(first.id);
    expect([songs.get(first.id), songs.get(copy.id)?.basedOn]).toEqual([null, null]);
  });

  it('stand with the one used last first, which is the default', () => {
    const [older, newer, newest] = ['Older', 'Newer', 'Newest'].map((name) => create(name).id);
    // Before any use they stand in the order they were made, and the oldest is the default.
    expect([names(), songs.defaultFor('grace')?.id]).toEqual([['Older', 'Newer', 'Newest'], older]);
    // Both marks fall in the same second, so the time of use can not part them; Newer is expected
    // first all the same, and Older, which was not used, last.
    for (const id of [newest, newer]) songs.markUsed(id ?? '');
    expect([names(), songs.defaultFor('grace')?.id]).toEqual([['Newer', 'Newest', 'Older'], newer]);
    // Without this step the next mark would carry the same second as the two before and could not
    // move Newest to the front.
    database.time.nowSec += 60;
    songs.markUsed(newest ?? '');
    expect(names()).toEqual(['Newest', 'Newer', 'Older']);

    const first = { songId: 'hope', fileId: null, name: 'First', content };
    const made = songs.ensureFirst(first);
    // The second call finds an arrangement and returns it as it is: no row called Second is made.
    expect([songs.ensureFirst({ ...first, name: 'Second' }), songs.forSong('hope')]).toEqual([made, [made]]);
    // Removing a whole song's arrangements is not held back by the rule that protects the last
    // one. The delete stands first in the array because its entries run from left to right.
    expect([songs.deleteForSong('grace'), names(), songs.defaultFor('grace')]).toEqual([3, [], null]);
  });

  // Each case makes one change to the Candles arrangement, or makes another beside it, and says
  // whether the operator then has one of their own. Being used does not count, while a save does,
  // even of the same content.
  it.each<[string, (id: string) => unknown, boolean]>([
    ['came with its song', (id) => songs.markUsed(id), false],
    ['was renamed', (id) => songs.rename(id, 'Choir'), true],
    ['was saved', (id) => songs.update(id, content), true],
    [
      'was copied',
      (basedOn) => songs.create({ songId: 'grace', fileId: null, name: 'Candles', content, basedOn }),
      true,
    ],
    ['was made', () => create('Choir'), true],
  ])('are the operator’s own where one %s: %s', (_, change, isOwn) => {
    // The file's title ends in a space and the arrangement's name does not; the first case still
    // expects neither Candles nor Motion background to count as the operator's own.
    database.sqlite.exec("INSERT INTO files (file_id, product_id, variant_title) VALUES ('pack', 'grace', 'Candles ')");
    create('Motion background');
    change(create('Candles').id);
    expect(songs.hasOwn()).toBe(isOwn);
  });

  it('count each save of their content', () => {
    const { id, updatedAt } = create('Band');
    database.time.nowSec += 60;
    const now = database.time.nowSec;
    // Being used sets `lastUsedAt` alone, a rename moves `updatedAt` too, and the revision rises
    // from 1 to 2 only with the update below.
    expect(songs.markUsed(id)).toMatchObject({ revision: 1, updatedAt, lastUsedAt: now });
    expect(songs.rename(id, ' Choir ')).toMatchObject({ name: 'Choir', revision: 1, updatedAt: now });
    const changed = { ...content, keyOffset: 4, background: null };
    expect(songs.update(id, changed)).toMatchObject({ revision: 2, content: changed });
  });

  it('keep a choice that only a later version knows until it is changed', () => {
    const { id } = create('Band');
    const chordMode = () => database.sqlite.prepare('SELECT chord_mode FROM arrangements').pluck().get();
    // No WHERE is needed, since the test has made a single arrangement.
    database.sqlite.exec("UPDATE arrangements SET chord_mode = 'numbers'");
    const read = songs.get(id)?.content ?? content;
    // The lyrics go back just as they were read, so the stored mode must outlive the save; the
    // next update changes the chords and replaces it.
    songs.update(id, { ...read, keyOffset: 4 });
    expect(chordMode()).toBe('numbers');
    songs.update(id, { ...read, lyrics: { ...read.lyrics, chords: 'off' } });
    expect(chordMode()).toBe('off');
  });

  it('refuse what would leave a song without one, or nothing to read', () => {
    const { id } = create('Band');
    const before = songs.forSong('grace');
    const refused: [() => unknown, string][] = [
      [() => create('  '), 'empty-name'],
      [() => songs.rename(id, ' '), 'empty-name'],
      [() => songs.rename('gone', 'Choir'), 'not-found'],
      [() => songs.update('gone', content), 'not-found'],
      [() => songs.update(id, unreadable), 'unreadable'],
      [() => songs.create({ songId: 'grace', fileId: null, name: 'Choir', content: unreadable }), 'unreadable'],
      [() => songs.delete(id), 'last-arrangement'],
    ];
    // Each write is a function, so that its error is thrown inside `expect`.
    for (const [write, code] of refused) {
      expect(write).toThrow(expect.objectContaining({ name: 'ArrangementError', code, message: code }));
    }
    songs.delete('gone');
    // Deleting an unknown id passes silently, and none of the refused writes may have left a
    // trace, not even in a revision or a timestamp.
    expect(songs.forSong('grace')).toEqual(before);
  });

  it.each([
    ['{', 'not-json'],
    ['{"items":[]}', 'unreadable-arrangement'],
  ])('that this version can not read, %s, are left as they are and told once', (stored, reason) => {
    const { id } = create('From a later version');
    const readable = create('Band');
    database.sqlite.prepare('UPDATE arrangements SET arrangement = ? WHERE id = ?').run(stored, id);
    expect([songs.get(id), names()]).toEqual([null, ['Band']]);
    for (const write of [songs.markUsed, songs.delete, (it: string) => songs.rename(it, 'X')]) {
      expect(() => write(id)).toThrow('unreadable');
    }
    // The unreadable row does not count as a remaining arrangement, so Band is the last one.
    expect(() => songs.delete(readable.id)).toThrow('last-arrangement');
    // The row was met by several reads and writes above, yet a single warning is logged.
    expect(database.log.lines).toEqual([
      { level: 'warn', name: 'db.arrangement.unreadable', payload: { arrangementId: id, songId: 'grace', reason } },
    ]);
    expect(database.sqlite.prepare('SELECT name, arrangement FROM arrangements WHERE id = ?').get(id)).toEqual({
      name: 'From a later version',
      arrangement: stored,
    });
  });
});

it('an upgrade of a song waits, is done, and can be undone for a week', () => {
  const upgrades = createSongUpgradeRepository(database.ports);
  upgrades.request('p', 'look', ['a', 'b'], 100);
  // A second request for the same product and variant replaces the first, with its files and its
  // time.
  const waiting = upgrades.request('p', 'look', ['b'], 200);
  expect(waiting).toEqual({
    productId: 'p',
    variantId: 'look',
    videoFileIds: ['b'],
    requestedAt: 200,
    upgradedAt: null,
    packageFileId: null,
  });
  expect([upgrades.all(), upgrades.keptSlides('p', 'look'), undoEnds(waiting)]).toEqual([[waiting], [], null]);

  const kept = [{ id: 'slide', layers: { visual: { kind: 'video' } }, availabilityStatus: 'available' as const }];
  upgrades.complete('p', 'look', 'pack', kept, 300);
  // This upgrade was never requested, so completing it must add nothing; the empty `all()` at the
  // end shows that.
  upgrades.complete('gone', 'look', 'pack', kept, 300);
  const upgraded = upgrades.get('p', 'look');
  expect(upgraded).toEqual({ ...waiting, upgradedAt: 300, packageFileId: 'pack' });
  // The window is 604_800 seconds, seven days, counted from the completion: 300 + 604_800 =
  // 605_100.
  expect([upgraded && undoEnds(upgraded), upgrades.keptSlides('p', 'look')]).toEqual([300 + 604_800, kept]);
  upgrades.delete('p', 'look');
  expect([upgrades.get('p', 'look'), upgrades.all()]).toEqual([null, []]);
});
