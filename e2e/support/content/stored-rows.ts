/*
 * Lets a test put rows into the database below an application's profile. The whole write runs in
 * one transaction on a connection of its own.
 */
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { openDatabase } from '../../../src/main/db/connection';
import { composeRepositories, type Repositories } from '../../../src/main/shell/compose/application/repositories';
import { silentLog } from '../../../src/shared/log';
import { NEW_DB_FILENAME } from '../../../src/shared/profile-names';

/** Writes rows into the database of the application that runs on this profile, through its own repositories. */
export function storeRows<Answer>(profile: string, write: (repositories: Repositories) => Answer): Answer {
  // The database lies one folder below the profile, in a folder whose name isn't known here, so
  // each entry is tried.
  const files = readdirSync(profile).map((name) => join(profile, name, NEW_DB_FILENAME));
  const connection = openDatabase(files.find((file) => existsSync(file)) ?? '', silentLog, ({ reason }) => {
    throw new Error(reason);
  });
  try {
    return connection.db.transaction(() => write(composeRepositories(connection, silentLog, () => undefined)));
  } finally {
    // Closed also when `write` throws, so that no second connection stays open on the
    // application's file.
    connection.close();
  }
}
