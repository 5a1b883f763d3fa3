import { silentLog } from '../../../shared/log';
import { runDatabaseGate } from '../gate/database-gate';
import { profileIn } from './gate-process';

const [folder = ''] = process.argv.slice(2);
process.stdout.write(JSON.stringify(runDatabaseGate({ ...profileIn(folder), log: silentLog })));
