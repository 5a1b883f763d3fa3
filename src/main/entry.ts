import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { main } from './main';

void main(dirname(fileURLToPath(import.meta.url)));
