import { createRecordingLog } from '../../../shared/testing/recording-log';
import { openDatabase } from '../connection';
import { applyBaseline } from '../migrations/migration-files';

/** A fresh database in memory, with the ports of its repositories: time stands at `time.nowSec`, ids count up. */
export function createTestDatabase() {
  const log = createRecordingLog();
  const connection = openDatabase(':memory:', log, (failure) => {
    throw new Error(failure.reason);
  });
  applyBaseline(connection.sqlite);

  const time = { nowSec: 1_700_000_000 };
  let made = 0;
  const generateLocalId = () => `1700000000000_${++made}`;
  const ids = { generateLocalId, arrangementId: () => `arr_${generateLocalId()}` };
  return { ...connection, time, log, ports: { db: connection.db, clock: () => time.nowSec, ids, log } };
}
