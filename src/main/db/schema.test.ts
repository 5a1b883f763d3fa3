/*
 * Holds the declared tables against the database that the test helper creates, then tries the
 * rules of that database with plain SQL. Each test has its own connection, opened before it and
 * closed after it. The statements bypass the repositories, so what is seen here is the work of
 * defaults, constraints and foreign keys alone.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { TABLES_IN_IMPORT_ORDER } from './schema';
import { createTestDatabase } from './testing/test-database';

let sqlite: ReturnType<typeof createTestDatabase>['sqlite'];
beforeEach(() => {
  ({ sqlite } = createTestDatabase());
});
afterEach(() => void sqlite.close());

/**
 * Raw mode answers each row as an array in the order of the selected columns, which is why the
 * expectations are nested lists.
 */
const all = (sql: string) => sqlite.prepare(sql).raw().all();

it('declares the tables and columns that the baseline creates, parents before children', () => {
  // SQLite makes `sqlite_sequence` by itself for AUTOINCREMENT, so no declaration matches it.
  const created = sqlite.prepare("SELECT name FROM sqlite_master WHERE type = 'table' AND name <> 'sqlite_sequence'");
  expect(TABLES_IN_IMPORT_ORDER.map(({ name }) => name).sort()).toEqual(created.pluck().all());

  const written = new Set<unknown>();
  for (const { name, columns } of TABLES_IN_IMPORT_ORDER) {
    const stored = all(`SELECT name, lower(type), "notnull" FROM pragma_table_info('${name}')`);
    // Entries keep the order of declaration, so a column in another place fails as well as a wrong
    // type; SQLite gives its not-null mark as 0 or 1.
    expect(Object.entries(columns).map(([column, { type, notNull }]) => [column, type, Number(notNull)])).toEqual(
      stored,
    );
    // Added before the foreign keys are looked at, so that a table may refer to itself.
    written.add(name);
    for (const [parent] of all(`SELECT "table" FROM pragma_foreign_key_list('${name}')`) as unknown[][]) {
      expect(written).toContain(parent);
    }
  }
});

describe('with a playlist', () => {
  beforeEach(() => {
    // The three slides differ in their tie to file `f`: `show` has none, `film` has it as primary
    // file, and `named` mentions it only inside its JSON. Connector `t` leaves `film` and `u`
    // leaves `show`.
    sqlite.exec(`
      INSERT INTO playlists (id, title, created_at, updated_at) VALUES ('p', 'Sunday', 1, 1);
      INSERT INTO files (file_id, product_id) VALUES ('f', 'song');
      INSERT INTO product_variant_files (product_id, file_id) VALUES ('song', 'f');
      INSERT INTO playlist_slides (id, playlist_id, position, created_at, layers, primary_file_id) VALUES
        ('show', 'p', 0, 1, '{}', NULL), ('film', 'p', 1, 1, '{}', 'f'), ('named', 'p', 2, 1, '{"visual":{"file_id":"f"}}', NULL);
      UPDATE playlist_slides SET group_id = 'show' WHERE id = 'film';
      INSERT INTO playlist_transitions (id, playlist_id, from_slide_id) VALUES ('t', 'p', 'film'), ('u', 'p', 'show');
    `);
  });

  it('gives a column that an insert leaves out its default, and keeps a null that it writes', () => {
    expect(all('SELECT final_action, slide_count FROM playlists')).toEqual([['pause', 0]]);
    expect(all('SELECT DISTINCT availability_status FROM playlist_slides')).toEqual([['available']]);
    expect(all('SELECT DISTINCT type, overlap_duration_seconds FROM playlist_transitions')).toEqual([['cut', 2]]);
    expect(all('SELECT status, variant_id, needs_refresh, lapses FROM files')).toEqual([['pending', '', 0, null]]);

    // A default serves only a column that an insert leaves out; a null written outright stays
    // null.
    sqlite.exec('UPDATE playlists SET final_action = NULL, slide_count = NULL; UPDATE files SET variant_id = NULL;');
    expect(all('SELECT final_action, slide_count, variant_id FROM playlists, files')).toEqual([[null, null, null]]);
  });

  // Each pattern names the constraint expected to refuse, so a statement that fails for some other
  // reason doesn't pass.
  it.each([
    ['text that is no JSON', "UPDATE playlist_slides SET layers = 'x'", /playlist_slides_layers_json/],
    ['no document', 'UPDATE playlist_slides SET layers = NULL', /NOT NULL/],
    ['two slides in one place', 'UPDATE playlist_slides SET position = 0', /UNIQUE.*position/],
    [
      'two connectors from one slide',
      "UPDATE playlist_transitions SET from_slide_id = 'film'",
      /UNIQUE.*from_slide_id/,
    ],
    ['a slide of no playlist', "UPDATE playlist_slides SET playlist_id = 'q'", /FOREIGN KEY/],
    [
      'a position without a variant',
      "INSERT INTO playback_positions VALUES ('song', NULL, 'f', 1.5, 60, 1)",
      /NOT NULL.*variant_id/,
    ],
  ])('refuses %s', (_, sql, message) => {
    expect(() => sqlite.exec(sql)).toThrow(message);
  });

  // Each case gives the rows deleted, then the slides and the connectors that remain. Deleting the
  // file takes `film` and with it `t`, but `named` stays, since no foreign key sees into its JSON.
  it.each([
    ["playlists WHERE id = 'p'", [], []],
    ["files WHERE file_id = 'f'", [['named'], ['show']], [['u']]],
    // A slideshow's children go with it by the repository's hand.
    ["playlist_slides WHERE id = 'show'", [['film'], ['named']], [['t']]],
  ])('deletes with %s what belongs to it', (rows, slides, transitions) => {
    sqlite.exec(`DELETE FROM ${rows}`);
    expect(all('SELECT id FROM playlist_slides ORDER BY id')).toEqual(slides);
    expect(all('SELECT id FROM playlist_transitions')).toEqual(transitions);
    // The link between product and file goes with its file, and deleting a playlist or a slide
    // leaves it.
    expect(all('SELECT count(*) FROM product_variant_files')).toEqual([[rows.startsWith('files') ? 0 : 1]]);
  });
});

// Much of the test is that these inserts don't throw: a null variant stands beside an empty one
// for the same product, a stub has no server id, and two slides of one playlist share the role
// `pre`.
it('takes what older databases hold: missing variants and keys, unknown words, two opening elements', () => {
  sqlite.exec(`
    INSERT INTO access (product_id, variant_id) VALUES ('song', NULL), ('song', '');
    INSERT INTO items_cache (product_id, variant_id) VALUES ('song', NULL), ('song', '');
    INSERT INTO cloud_playlist_stubs VALUES (NULL, 'Easter', '9.0.0', NULL, 1);
    INSERT INTO playlists (id, title, created_at, updated_at) VALUES ('p', 'Sunday', 1, 1);
    INSERT INTO playlist_slides (id, playlist_id, position, created_at, layers, service_role, availability_status) VALUES
      ('a', 'p', 0, 1, '{}', 'pre', 'lost'), ('b', 'p', 1, 1, '{}', 'pre', NULL);
  `);
  expect(all('SELECT service_role, availability_status FROM playlist_slides')).toEqual([
    ['pre', 'lost'],
    ['pre', null],
  ]);
});

it('keeps the id of an imported report and counts on from it', () => {
  // The six values after the id, shared by both inserts so that only the id differs.
  const report = "'s', 'v', 'f', 'playback_ended', '2026-01-04T09:00:00.000Z', 1";
  sqlite.exec(`
    INSERT INTO playback_events (id, session_id, serve_id, file_id, event, event_timestamp, created_at) VALUES (41, ${report});
    DELETE FROM playback_events;
    INSERT INTO playback_events (session_id, serve_id, file_id, event, event_timestamp, created_at) VALUES (${report});
  `);
  // The table was empty before the last insert, yet the id is 42 and not 1: the highest id used
  // outlives its row.
  expect(all('SELECT id FROM playback_events')).toEqual([[42]]);
});

it('forgets which arrangement another was saved from when that is deleted', () => {
  // `from` is pasted in as SQL, so the caller passes either NULL or a literal with its own quotes.
  const made = (id: string, from: string) => `('${id}', 'song', 'Short', ${from}, '[]', 1, 1)`;
  sqlite.exec(`
    INSERT INTO arrangements (id, song_id, name, based_on, arrangement, created_at, updated_at)
      VALUES ${made('first', 'NULL')}, ${made('second', "'first'")};
    DELETE FROM arrangements WHERE id = 'first';
  `);
  // The copy survives with its origin set to null; the revision of 1 is the column's default, as
  // the insert leaves it out.
  expect(all('SELECT id, based_on, revision FROM arrangements')).toEqual([['second', null, 1]]);
});
