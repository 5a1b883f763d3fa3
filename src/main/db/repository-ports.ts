/*
 * Defines what repositories depend on and fills in whatever a caller leaves out.
 */
import { type Log, silentLog } from '../../shared/log';
import type { Db } from './db';
import { arrangementId, generateLocalId } from './local-id';

/** What every repository stands on. */
export interface RepositoryPorts {
  readonly db: Db;
  /** Whole Unix seconds. */
  readonly clock: () => number;
  readonly ids: {
    generateLocalId(): string;
    arrangementId(): string;
  };
  readonly log: Log;
}

export type RepositoryDeps = Pick<RepositoryPorts, 'db'> & Partial<RepositoryPorts>;

/**
 * A default replaces only a port that is undefined, and `ids` is replaced as a whole, never
 * merged.
 */
export function resolveDeps({
  db,
  clock = systemClock,
  ids = { generateLocalId, arrangementId },
  log = silentLog,
}: RepositoryDeps): RepositoryPorts {
  return { db, clock, ids, log };
}

/**
 * Rounds down: 1,702,345,678,901 milliseconds give 1,702,345,678.
 */
export const systemClock = (): number => Math.floor(Date.now() / 1000);
