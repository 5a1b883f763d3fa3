/*
 * Prepares the profile's database and opens it. The gate is built as a function that runs later:
 * it waits for the target file to be free and then works on the old and the new path. Opening uses
 * the new path alone and gathers the columns found missing.
 */
import { join } from 'node:path';
import { LEGACY_DB_FILENAME, NEW_DB_FILENAME } from '../../../../shared/profile-names';
import { type Connection, openDatabase } from '../../../db/connection';
import { runDatabaseGate } from '../../../db/gate/database-gate';
import { untilFree } from '../../../db/gate/until-free';
import type { Ground } from './ground';
import { composeDatabaseIncompleteScreen } from './migration-abort';

export const composeDatabaseGate =
  ({ shell, appVersion, log }: Ground) =>
  async () => {
    const legacyPath = join(shell.app.getPath('userData'), LEGACY_DB_FILENAME);
    const targetPath = join(shell.app.getPath('userData'), NEW_DB_FILENAME);
    // Awaited before the gate works on the same path, which might otherwise still be held.
    await untilFree({ targetPath, log });
    return runDatabaseGate({ legacyPath, targetPath, appVersion: appVersion(), log });
  };

/** The launch goes on behind what the operator is told of columns that are missing. */
export function composeDatabase(ground: Ground): Connection {
  const missing: string[] = [];
  const file = join(ground.shell.app.getPath('userData'), NEW_DB_FILENAME);
  const connection = openDatabase(file, ground.log, ({ table, column }) => void missing.push(`${table}.${column}`));
  // The list holds what openDatabase reported while it ran, and the screen gets it even when it is
  // empty.
  void composeDatabaseIncompleteScreen(ground)({ columns: missing });
  return connection;
}
