import type { Log } from '../../../shared/log';
import type { Db } from '../../db/db';

/** A log whose lines are written once what they tell of is stored for good, and never if it is undone. */
export function createStoredLog(log: Log, afterCommit: Db['afterCommit']): Log {
  return {
    event: (name, payload) => afterCommit(() => log.event(name, payload)),
    warn: (name, payload) => afterCommit(() => log.warn(name, payload)),
    error: (name, payload) => afterCommit(() => log.error(name, payload)),
  };
}
