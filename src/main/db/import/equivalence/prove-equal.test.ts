/*
 * Runs real imports from a previous release's database into one in memory, then alters the result
 * to see what `proveEqual` notices and what it lets pass. The source is built once for all tests;
 * each works in a transaction on it that is rolled back, so no test sees another's changes.
 * `prove` carries out the sequence that they share: import, change, compare.
 */
import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { applyBaseline } from '../../migrations/migration-files';
import { createPreviousRelease } from '../../testing/previous-release';
import { importRows } from '../rows/import-rows';
import { proveEqual } from './prove-equal';

const folder = mkdtempSync(join(tmpdir(), 'proof-'));
let source: Database.Database;
beforeAll(() => {
  createPreviousRelease(join(folder, 'old.db'));
  source = new Database(join(folder, 'old.db'));
});
afterAll(() => {
  source.close();
  rmSync(folder, { recursive: true });
});
// The import reads through this same connection, so it sees what a test has changed without a
// commit.
beforeEach(() => void source.exec('BEGIN'));
afterEach(() => void source.exec('ROLLBACK'));

/** Imports what the previous release holds now, and proves it once the import's own database has changed. */
function prove(change = 'SELECT 1') {
  // The fingerprints in `held` are taken during the import, before `change` runs. A change
  // therefore affects the target's side alone, as a faulty import would.
  const target = new Database(':memory:');
  applyBaseline(target);
  const { held } = importRows(source, target);
  target.exec(change);
  return proveEqual(held, target);
}

it('records what it compared', () => {
  const { rowCounts, checksums } = prove();
  // Compared as text because `toEqual` ignores the order of keys, and the order of the tables
  // matters here.
  expect(JSON.stringify(Object.keys(rowCounts))).toBe(
    JSON.stringify([
      'playlists',
      'playlist_slides',
      'playlist_transitions',
      'cloud_playlist_stubs',
      'files',
      'product_variant_files',
      'access',
      'items_cache',
      'sync_state',
      'image_cache',
      'playback_events',
      'playback_positions',
    ]),
  );
  expect(rowCounts).toMatchObject({ playlists: 2, access: 2 });
  // The hashed text is the table's name, its number of rows and one line for each row.
  // `updated_at` isn't in the line, as it isn't compared.
  const text = 'sync_state\n1\n{"key":"cursor","value":"12"}\n';
  expect(checksums.sync_state).toBe(createHash('sha256').update(text).digest('hex'));
});

// Each change is made to the imported database only, and the error has to name the table that it
// touched. The small ones lie just above the precision of six decimal places: 1.500001 is still
// told from 1.5.
it.each([
  ["playlists SET title = title || ' ' WHERE id = 'p1'", 'playlists'],
  ["playlists SET description = ''", 'playlists'],
  ["playlist_slides SET position = position + 100 WHERE id = 'p0_2'", 'playlist_slides'],
  ["playlist_slides SET layers = json_remove(layers, '$.legacy.text_font_size') WHERE id = 'p0_0'", 'playlist_slides'],
  [
    "playlist_slides SET layers = json_set(layers, '$.audio.primary.volume', 0.70001) WHERE id = 'p0_4'",
    'playlist_slides',
  ],
  ['playlist_transitions SET overlap_duration_seconds = 1.500001', 'playlist_transitions'],
  ["files SET access_type = 'library' WHERE access_type = 'store'", 'files'],
  ['files SET completed_at = completed_at + 1', 'files'],
  ['files SET needs_refresh = NULL', 'files'],
  ["access SET variant_id = 'x' WHERE variant_id IS NULL", 'access'],
  ['playback_events SET rejected = 0', 'playback_events'],
])('notices UPDATE %s', (sql, aggregate) => {
  expect(() => prove(`UPDATE ${sql}`)).toThrow(`equivalence check failed on ${aggregate}`);
});

// The file keeps its row in `files` and loses only its link, so the link table is the one to be
// named.
it('notices a row too few, and one in another table', () => {
  const change = "DELETE FROM product_variant_files WHERE file_id = 'p0_0_file'";
  expect(() => prove(change)).toThrow('equivalence check failed on product_variant_files');
});

// The first statement changes the source before the import, the second the target after it. The
// two sides then hold different cells that count as equal, such as a flag of 2 and one of 1.
it.each([
  ['what is not compared', 'playlists SET updated_at = 5', 'playlists SET slide_count = 9'],
  ['a flag and a count', 'files SET needs_refresh = 2', 'files SET needs_refresh = 1'],
  ['a negative zero', 'files SET duration_seconds = -0.0', 'files SET duration_seconds = 0'],
  ['a time and its text', "files SET created_at = '2024-03-01T09:15:00.9Z'", 'files SET created_at = 1709284500'],
  ['an old word', "files SET access_type = 'free'", "files SET access_type = 'store'"],
  [
    'an infinite length, which is stored as null',
    'files SET duration_seconds = 9e999',
    'files SET duration_seconds = NULL',
  ],
  [
    'lengths up to a millionth',
    'playlist_transitions SET overlap_duration_seconds = 0.1 + 0.2',
    'playlist_transitions SET overlap_duration_seconds = 0.3',
  ],
])('lets pass %s', (_, before, after) => {
  // Has to come before `prove`, which reads the source when it imports.
  source.exec(`UPDATE ${before}`);
  expect(() => prove(`UPDATE ${after}`)).not.toThrow();
});
