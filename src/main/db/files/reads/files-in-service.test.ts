/*
 * Checks that a service's file lookup keeps answering from memory while a second connection locks
 * the same database file. The steps build on each other: a first read fills the memory, the lock
 * forces its use, and the release must bring fresh answers again.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { expect, it, onTestFinished } from 'vitest';
import { createRecordingLog } from '../../../../shared/testing/recording-log';
import { openDatabase } from '../../connection';
import { applyBaseline } from '../../migrations/migration-files';
import { createFileRepository } from '../file-repository';
import { createFilesInService } from './files-in-service';

it('answers at once, as last read, while another program holds the database', () => {
  const folder = mkdtempSync(join(tmpdir(), 'in-service-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, 'profile.db');
  const other = new Database(path);
  applyBaseline(other);
  const log = createRecordingLog();
  const { db, sqlite, withoutWaiting, close } = openDatabase(path, log, () => undefined);
  const files = createFileRepository({ db });
  const inService = createFilesInService(files, withoutWaiting, log);
  files.add({ fileId: 'film', productId: 'p', accessType: 'store', status: 'completed', durationSeconds: 90 });
  // The id without a row has to be read here as well: its absence is remembered, and the locked
  // lookup below answers from memory only when it knows every id asked for.
  const read = inService.getByIds(['film', 'none']);
  expect(read).toMatchObject([{ fileId: 'film', durationSeconds: 90 }]);

  other.exec('BEGIN EXCLUSIVE');
  const askedMs = performance.now();
  // The film is asked for twice but answered once, as a read from the database would do.
  expect(inService.getByIds(['none', 'film', 'film'])).toEqual(read);
  // Far below the 5000 ms of the busy timeout, so an answer that had waited for the lock would
  // fail here.
  expect(performance.now() - askedMs).toBeLessThan(1000);
  // All else waits its turn.
  expect(sqlite.pragma('busy_timeout', { simple: true })).toBe(5000);
  other.exec('DELETE FROM files; COMMIT');
  // The remembered film must not outlive its row: a read that succeeds takes precedence over the
  // memory.
  expect(inService.getByIds(['film'])).toEqual([]);
  expect(log.lines.filter(({ level }) => level === 'warn')).toHaveLength(1);
  other.close();
  close();
  // A closed connection is not a failure with an SQLite code, so it is thrown on although this id
  // is remembered.
  expect(() => inService.getByIds(['film'])).toThrow('not open');
});
