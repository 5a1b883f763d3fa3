/*
 * Runs the settings disk against a real temporary folder, through one file's life: missing,
 * written, replaced, set aside, and at last blocked by a folder.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it } from 'vitest';
import { createSettingsDisk } from './settings-disk';

const folder = mkdtempSync(join(tmpdir(), 'settings-'));
afterEach(() => rmSync(folder, { recursive: true }));

it('replaces the file whole, for its owner alone, and leaves nothing beside it', () => {
  const path = join(folder, 'profile', 'config.json');
  // The fixed clock makes the name of the file set aside predictable: it ends in 7.
  const disk = createSettingsDisk(path, () => 7);
  expect(disk.read()).toBeNull();
  disk.replace('one');
  disk.replace('two');
  expect(disk.read()).toBe('two');
  expect(statSync(path).mode & 0o777).toBe(0o600);
  expect(readdirSync(join(folder, 'profile'))).toEqual(['config.json']);

  disk.setAside();
  expect(readFileSync(`${path}.unreadable-7`, 'utf8')).toBe('two');
  // A folder at the path is a failure other than ENOENT, so `read` must throw and not answer null.
  mkdirSync(path);
  writeFileSync(join(path, 'x'), '');
  expect(() => disk.read()).toThrow('EISDIR');
  expect(() => disk.replace('three')).toThrow();
  // The failed replacement left no file of its own behind either.
  expect(readdirSync(join(folder, 'profile'))).toEqual(['config.json', 'config.json.unreadable-7']);
});
