import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { main } from './main';
import { noHeldMedia } from './shell/compose/not-yet';

await main(dirname(fileURLToPath(import.meta.url)), noHeldMedia);
