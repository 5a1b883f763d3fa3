import Database from 'better-sqlite3';
import { silentLog } from '../../../shared/log';
import { runDatabaseGate } from '../gate/database-gate';
import { profileIn } from './gate-process';

const [folder = '', user] = process.argv.slice(2);
if (user !== undefined) {
  // Somebody else may be unable to read the project, as in root's home: all code is loaded before, the driver's too.
  new Database(':memory:').close();
  process.setuid?.(Number(user));
}
process.stdout.write(JSON.stringify(runDatabaseGate({ ...profileIn(folder), log: silentLog })));
