/*
 * Checks how a stored file row is turned into the record that is sent: column names as keys, flags
 * as booleans and null for what a read didn't select. Keys are compared in order as well as by
 * name, with `user_media` last.
 */
import { expect, it } from 'vitest';
import { type FileRow, files } from '../schema';
import { rowColumns } from '../table';
import { createTestDatabase } from '../testing/test-database';
import { projectFileRow, projectFileRowOrNull } from './file-wire';

it('sends every column of a stored file under its own name', () => {
  const { db, close } = createTestDatabase();
  const names = Object.keys(files.columns);
  // A value of its own in every column: one sent under another's name shows.
  const values = names.map((name, index) => (/needs_refresh|custom_title_set_here/.test(name) ? 1 : `v${index}`));
  // There is no column list, so `files.columns` has to follow the order of the table. All values
  // are bound as text; the `1` of a flag is read back as a number.
  db.statement<string[]>(`INSERT INTO files VALUES (${names.map(() => '?').join(', ')})`).run(...values.map(String));

  const row = db.statement<[], FileRow>(`SELECT ${rowColumns(files)} FROM files`).get();
  const expected = { ...Object.fromEntries(names.map((name, index) => [name, values[index]])), user_media: false };
  // Compares lists of entries, because comparing objects would not notice a changed order of keys.
  expect(row && Object.entries(projectFileRow(row))).toEqual(
    Object.entries({ ...expected, custom_title_set_here: true }),
  );
  close();
});

// `user_media` is worked out from the access type, so it is false and not null when that type is
// missing.
it.each([
  [{ customTitleSetHere: 1 }, { custom_title_set_here: true }],
  [{ customTitleSetHere: 0 }, { custom_title_set_here: false }],
  [{ accessType: 'user_media' }, { access_type: 'user_media', user_media: true }],
  [{ accessType: null }, { user_media: false }],
] as const)('sends what a read selected, %j, and null for the rest', (selected, sent) => {
  const wire = projectFileRow({ fileId: 'f', productId: 'p', ...selected });
  expect(wire).toMatchObject({ file_id: 'f', status: null, lapses: null, custom_title_set_here: null, ...sent });
  // A partial read still sends the full set of keys.
  expect(Object.keys(wire)).toEqual([...Object.keys(files.columns), 'user_media']);
});

it('answers null for no file', () => {
  expect(projectFileRowOrNull(null)).toBeNull();
});
