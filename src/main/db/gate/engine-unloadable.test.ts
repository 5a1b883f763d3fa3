/*
 * Mocks better-sqlite3 so that no database can be opened, then runs the gate over a profile with
 * the new file, the old one or neither. The engine has to be named as the cause, without a strike.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { silentLog } from '../../../shared/log';
import { runDatabaseGate } from './database-gate';

vi.mock('better-sqlite3', () => ({
  default: () => {
    throw new Error('blocked by a policy');
  },
}));

it.each([[['new.db']], [['old.db']], [[]]])('names a blocked engine as the cause, with %j in the profile', (files) => {
  const folder = mkdtempSync(join(tmpdir(), 'engine-'));
  for (const file of files) writeFileSync(join(folder, file), 'rows');
  const [targetPath, legacyPath] = [join(folder, 'new.db'), join(folder, 'old.db')];
  const outcome = runDatabaseGate({ legacyPath, targetPath, appVersion: '3.0.0', log: silentLog });
  expect(outcome).toMatchObject({ ok: false, cause: 'engine-unloadable', strikes: 0, retry: 'will-retry' });
  // Compares names only: no journal, copy or new database may have appeared, not even in the empty
  // profile.
  expect(readdirSync(folder)).toEqual(files);
  rmSync(folder, { recursive: true });
});
