/*
 * Builds the function that carries stored rows and references over from a replaced file to its
 * successor, using the connection's own transaction.
 */
import type { Log } from '../../../../shared/log';
import type { Connection } from '../../../db/connection';
import { type ApplyFileAliases, createSlideAliasApplier } from '../../../playlists/replaced-files/apply-file-aliases';
import { createReferenceMove } from '../../../playlists/replaced-files/move-references';
import { createRowMove } from '../../../playlists/replaced-files/move-row';
import type { Repositories } from '../application/repositories';

/** For the downloads, which hear from the store that a file has been replaced. */
export function composeAliasApplier(
  repositories: Repositories,
  { db, sqlite }: Pick<Connection, 'db' | 'sqlite'>,
  log: Log,
): ApplyFileAliases {
  return createSlideAliasApplier({
    ...repositories,
    moveRow: createRowMove(repositories.files),
    moveReferences: createReferenceMove(repositories),
    transact: db.transaction,
    // SQLite then checks foreign keys at commit, not after each statement, so a row can move
    // before its references do. The setting lapses with every commit or rollback and must be made
    // again inside each transaction.
    deferForeignKeys: () => void sqlite.pragma('defer_foreign_keys = ON'),
    log,
  });
}
