import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { main } from './main';

await main(dirname(fileURLToPath(import.meta.url)));
