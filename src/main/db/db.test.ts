import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ITEM_MATCH, type ItemKey, itemKey } from './item-match';
import { files, playlists } from './schema';
import { assignments, insertInto, rowColumns } from './table';
import { openTestDatabase, type TestDatabase } from './testing/open-test-database';

let database: TestDatabase;
beforeEach(() => {
  database = openTestDatabase();
});

const add = (key: string) => database.db.statement<[string]>('INSERT INTO sync_state (key) VALUES (?)').run(key);
/**
 * Reads past the wrapper, which would refuse while its transaction is undone. `pluck` gives the
 * bare keys instead of rows.
 */
const keys = () => database.sqlite.prepare('SELECT key FROM sync_state ORDER BY key').pluck().all();

describe('a transaction', () => {
  const fail = (): never => {
    throw new Error('no');
  };

  it('stores all or nothing, one inside another too', () => {
    const { db } = database;
    db.transaction(() => {
      add('a');
      // The inner failure is caught inside the outer callback, so the outer one goes on: only the
      // inner savepoint is rolled back, which takes `lost` and leaves `a`.
      expect(() =>
        db.transaction(() => {
          add('lost');
          fail();
        }),
      ).toThrow('no');
      add('b');
    });
    expect(keys()).toEqual(['a', 'b']);
    expect(() =>
      db.transaction(() => {
        // This one succeeds, but that only releases a savepoint: `c` still goes when the outer
        // transaction fails.
        db.transaction(() => add('c'));
        fail();
      }),
    ).toThrow('no');
    expect(keys()).toEqual(['a', 'b']);
  });

  it.each([
    ['statement', () => void add('late')],
    ['transaction', () => database.db.transaction(() => void add('late'))],
  ])('stores no later %s alone once a full disk has undone it all', (_, goOn) => {
    const { db, sqlite } = database;
    // SQLite doesn't shrink below its present size, so a limit of 1 means no page more than now.
    // The short key `a` still fits in, the 50,000 characters of the next one don't.
    sqlite.pragma('max_page_count = 1');
    expect(() =>
      db.transaction(() => {
        add('a');
        expect(() => db.transaction(() => add('long '.repeat(10_000)))).toThrow('disk is full');
        // SQLite has ended the outer transaction too, while the wrapper still counts a depth of 1.
        // Without the refusal, `late` would be stored by itself.
        goOn();
      }),
    ).toThrow('undone');
    expect(keys()).toEqual([]);
    // The depth is back at 0, so the same call is an ordinary write now.
    goOn();
    expect(keys()).toEqual(['late']);
  });

  it('reports what was stored, after the outermost commit', () => {
    const { db, sqlite } = database;
    const reported: string[] = [];
    // Marks a report that runs while the transaction is still open, so one that comes too early
    // shows in the list.
    const report = (name: string) =>
      db.afterCommit(() => reported.push(sqlite.inTransaction ? `${name} too early` : name));

    const answer = db.transaction(() => {
      report('a');
      db.transaction(() => report('b'));
      expect(() =>
        db.transaction(() => {
          // Third in the list when its transaction fails: the list is cut back to the two it held
          // before.
          report('undone');
          fail();
        }),
      ).toThrow();
      return 7;
    });
    expect([answer, reported]).toEqual([7, ['a', 'b']]);

    expect(() =>
      db.transaction(() => {
        db.transaction(() => report('undone with the outer one'));
        fail();
      }),
    ).toThrow();
    report('at once');
    // A report may open a transaction itself. The waiting list is emptied before the reports run,
    // so the new one collects and runs its own.
    db.transaction(() => db.afterCommit(() => db.transaction(() => report('from a report'))));
    expect(reported).toEqual(['a', 'b', 'at once', 'from a report']);
  });

  it('reports nothing when the commit itself fails', () => {
    const { db, sqlite } = database;
    const reported: string[] = [];
    expect(() =>
      db.transaction(() => {
        // Puts the foreign key check off until the commit. The insert then succeeds and the report
        // is registered, and only the commit fails.
        sqlite.pragma('defer_foreign_keys = ON');
        db.statement("INSERT INTO product_variant_files VALUES ('p', '', 'nowhere')").run();
        db.afterCommit(() => reported.push('stored'));
      }),
    ).toThrow(/FOREIGN KEY/);
    expect([reported, sqlite.inTransaction]).toEqual([[], false]);
  });

  it('stays stored when a report fails, and goes on to the next report', () => {
    // Holds back the rethrown error, which would otherwise surface as uncaught and fail the test
    // run.
    const uncaught = vi.spyOn(globalThis, 'queueMicrotask').mockReturnValue();
    const reported: string[] = [];
    database.db.transaction(() => {
      add('a');
      database.db.afterCommit(fail);
      database.db.afterCommit(() => reported.push('next'));
    });
    expect([keys(), reported]).toEqual([['a'], ['next']]);
    // `toThrow` calls the function that was handed to the microtask queue, which throws the
    // report's own error.
    expect(uncaught.mock.calls[0]?.[0]).toThrow('no');
    uncaught.mockRestore();
  });
});

describe('a statement', () => {
  it('answers rows, no row as null, and how many rows it changed', () => {
    const { db } = database;
    const byKey = db.statement<[string], { key: string }>('SELECT key FROM sync_state WHERE key = ?');
    // Evaluated from left to right: the first two reads come before the insert, the last one after
    // it.
    expect([byKey.get('a'), byKey.all('a'), add('a'), byKey.get('a')]).toEqual([null, [], 1, { key: 'a' }]);
  });

  it('fails alone when this database lacks its column', () => {
    // Nothing is compiled yet, so this line doesn't throw; the first call does.
    const broken = database.db.statement('SELECT tint FROM files');
    expect(() => broken.all()).toThrow('no such column: tint');
  });
});

it('writes the text of inserts, updates and whole rows from the cells at hand', () => {
  const { db } = database;
  const row = { id: 'p', title: 'Sunday', createdAt: 1, updatedAt: 1, finalAction: null };
  db.statement<[object]>(insertInto(playlists, row)).run(row);
  const patch = { lastPlayedAt: 5, description: null };
  db.statement<[object]>(`UPDATE playlists SET ${assignments(playlists, patch)} WHERE id = @id`).run({
    ...patch,
    id: 'p',
  });

  const stored = db.statement<[], object>(`SELECT ${rowColumns(playlists, 'list')} FROM playlists AS list`).get();
  expect(stored).toMatchObject({ ...row, ...patch, slideCount: 0, serverId: null });
  // An empty patch gives no text, and `SET` with nothing after it is no SQL: a caller has to skip
  // such an update.
  expect(assignments(files, {})).toBe('');
});

it('finds an item under a missing variant, null or empty, and under its own', () => {
  const { db, sqlite } = database;
  // `other` has an empty variant too, but another product, so a match by variant alone would show.
  sqlite.exec(`INSERT INTO files (file_id, product_id, variant_id) VALUES
    ('older', 'song', NULL), ('newer', 'song', ''), ('look', 'song', 'x'), ('other', 'pad', '')`);
  const found = db.statement<ItemKey, { id: string }>(
    `SELECT file_id AS id FROM files WHERE ${ITEM_MATCH} ORDER BY id`,
  );
  const ids = (variantId?: string | null) => found.all(...itemKey('song', variantId)).map(({ id }) => id);
  expect([ids(), ids(null), ids(''), ids('x')]).toEqual([
    ['newer', 'older'],
    ['newer', 'older'],
    ['newer', 'older'],
    ['look'],
  ]);
});
