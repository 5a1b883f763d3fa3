import { readdirSync, readFileSync } from 'node:fs';
import { join, relative, resolve, sep } from 'node:path';
import { expect, test } from 'vitest';

// The linter's rules can't tell one area's folder from another's. `utils` belongs to every area, and the composition knows them all.
const main = import.meta.dirname;
const areaOf = (file: string) => relative(main, file).split(sep)[0] ?? '';

/** The records of the database are everybody's, as types: an area that keeps playlists would otherwise tell each of them again. */
const isRecordOfTheDatabase = (statement: string, path: string) =>
  statement.startsWith('import type') && areaOf(path) === 'db';

function importsAcross(file: string): string[] {
  const imported = [...readFileSync(file, 'utf8').matchAll(/^(?:import|export)[^;]*? from '(\.[^']+)'/gm)].map(
    ([statement, path = '']) => ({ statement, path: resolve(file, '..', path) }),
  );
  return imported
    .filter(({ statement, path }) => !isRecordOfTheDatabase(statement, path))
    .map(({ path }) => path)
    .filter((path) => ![areaOf(file), '..', 'utils'].includes(areaOf(path)))
    .map((path) => `${relative(main, file)} imports ${relative(main, path)}`);
}

test("no area reaches into another's folder", () => {
  const files = readdirSync(main, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.includes(sep) && file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .filter((file) => !file.startsWith(join('shell', 'compose')) && !file.includes('testing'));

  expect(files.length).toBeGreaterThan(100);
  expect(files.flatMap((file) => importsAcross(join(main, file)))).toEqual([]);
});
