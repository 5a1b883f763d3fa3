/*
 * Builds a database of the previous release once, then times in each round its import by
 * migrateLegacy and a plain copy of its tables and indexes. Both sides write a new file and delete
 * it within their timed span, so no round meets the result of an earlier one. The ratio divides
 * the median import by the median copy.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { migrateLegacy } from '../src/main/db/import/migrate-legacy';
import { createPreviousRelease } from '../src/main/db/testing/previous-release';
import { silentLog } from '../src/shared/log';

// The previous release's database imported and proved equal, against its rows read and written one by one as they are.
const PLAYLISTS = 200;
const SLIDES = 20_000;
const ROUNDS = 9;

const folder = mkdtempSync(join(tmpdir(), 'import-bench-'));
const legacyPath = join(folder, 'previous.db');
// Each of the 200 playlists gets 100 slides.
createPreviousRelease(legacyPath, { playlists: PLAYLISTS, slidesEach: SLIDES / PLAYLISTS });

function importAll(): void {
  const targetPath = join(folder, 'imported.db');
  const outcome = migrateLegacy({ legacyPath, targetPath, appVersion: '3.0.0', log: silentLog });
  // A failed import may end early, so its time must not enter the median.
  if (!outcome.ok) throw new Error(outcome.reason);
  rmSync(targetPath);
}

function copyRows(): void {
  const file = join(folder, 'copied.db');
  const sqlite = new Database(file);
  const source = new Database(legacyPath, { readonly: true });
  // Names that begin with sqlite_ belong to SQLite, which makes those objects itself and refuses
  // to have them created.
  const made = source.prepare<[], { type: string; name: string; sql: string }>(
    "SELECT type, name, sql FROM sqlite_master WHERE type IN ('table', 'index') AND name NOT LIKE 'sqlite_%'",
  );
  // One transaction around everything saves a commit for each row.
  sqlite.transaction(() => {
    const objects = made.all();
    for (const { sql } of objects) sqlite.exec(sql);
    for (const { name } of objects.filter(({ type }) => type === 'table')) {
      // Raw rows are arrays in column order, which fits the placeholders: three columns give
      // `?,?,?`.
      const rows = source.prepare<[], unknown[]>(`SELECT * FROM ${name}`).raw();
      const places = rows.columns().map(() => '?');
      const insert = sqlite.prepare(`INSERT INTO ${name} VALUES (${places.join()})`);
      // Rows stream one at a time from one connection into the other, so no table is held in
      // memory whole.
      for (const row of rows.iterate()) insert.run(row);
    }
  })();
  sqlite.close();
  source.close();
  rmSync(file);
}

function timed(run: () => void): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}

// In turns, so that a busy machine slows both alike. The first import of a launch is the only one: no round is left out.
const rounds = Array.from({ length: ROUNDS }, () => ({ import: timed(importAll), copy: timed(copyRows) }));
rmSync(folder, { recursive: true });
/**
 * Of nine sorted times this takes index 4, the middle one.
 */
const median = (name: 'import' | 'copy') =>
  rounds.map((round) => round[name]).sort((a, b) => a - b)[Math.floor(ROUNDS / 2)] ?? Number.NaN;

console.log(
  `${SLIDES} slides: first import ${rounds[0]?.import.toFixed(0)} ms, import ${median('import').toFixed(0)} ms, copy ${median('copy').toFixed(0)} ms`,
);
console.log(`import ratio ${(median('import') / median('copy')).toFixed(2)}`);
