/*
 * Parses the project's package.json once, for all who import it.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from '../support/steps.mjs';

export const manifest = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
