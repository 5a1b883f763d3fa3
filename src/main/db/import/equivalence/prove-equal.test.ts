import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { silentLog } from '../../../../shared/log';
import { createPreviousRelease } from '../../testing/previous-release';
import { migrateLegacy } from '../migrate-legacy';
import { proveEqual } from './prove-equal';

const folder = mkdtempSync(join(tmpdir(), 'proof-'));
let source: Database.Database;
let target: Database.Database;
beforeAll(() => {
  const [legacyPath, targetPath] = [join(folder, 'old.db'), join(folder, 'new.db')];
  createPreviousRelease(legacyPath);
  migrateLegacy({ legacyPath, targetPath, appVersion: '3.0.0', log: silentLog });
  source = new Database(legacyPath);
  target = new Database(targetPath);
});
afterAll(() => {
  source.close();
  target.close();
  rmSync(folder, { recursive: true });
});
beforeEach(() => void [source, target].map((sqlite) => sqlite.exec('BEGIN')));
afterEach(() => void [source, target].map((sqlite) => sqlite.exec('ROLLBACK')));

it('records what it compared', () => {
  const { rowCounts, checksums } = proveEqual(source, target);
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
  const text = 'sync_state\n1\n{"key":"cursor","value":"12"}\n';
  expect(checksums.sync_state).toBe(createHash('sha256').update(text).digest('hex'));
});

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
  target.exec(`UPDATE ${sql}`);
  expect(() => proveEqual(source, target)).toThrow(`equivalence check failed on ${aggregate}`);
});

it('notices a row too few, and one in another table', () => {
  target.exec("DELETE FROM product_variant_files WHERE file_id = 'p0_0_file'");
  expect(() => proveEqual(source, target)).toThrow('equivalence check failed on product_variant_files');
});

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
  source.exec(`UPDATE ${before}`);
  target.exec(`UPDATE ${after}`);
  expect(() => proveEqual(source, target)).not.toThrow();
});
