/*
 * Runs the workshop on a real temporary folder with small text files, and checks that things are
 * made once, in order of need, and again after a failure. Each material adds its id to a `made`
 * list when its making begins, so the list shows both how often and in what order things were
 * made.
 */
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createWorkshop, type Material } from './workshop';

let folder: string;
// What lies in the folder counts as made, so files left by another test would change the outcome.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'workshop-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** Takes note of when it is made, and is made only after `until`. */
function material(
  id: string,
  made: string[],
  until: () => Promise<unknown> = async () => undefined,
  from: Material[] = [],
): Material {
  const make = async (path: string, parts: readonly string[]) => {
    // Noted before the wait, so that a making that is held up or fails is in the list too.
    made.push(id);
    await until();
    // The text shows what it was made of: `song` out of `tune` reads `tunesong`.
    await writeFile(path, parts.map((part) => readFileSync(part, 'utf8')).join('') + id);
  };
  return { id, from, make };
}

it('makes each thing once, out of those that it needs', async () => {
  const made: string[] = [];
  const tune = material('tune', made);
  const song = material('song', made, undefined, [tune]);
  const workshop = createWorkshop(folder);
  expect(workshop.sizeOf(song)).toBeNull();
  // Three requests at once, yet two makings: the second `song` gets the promise of the first, and
  // `tune` the one that `song` has begun.
  const [path, again] = await Promise.all([workshop.obtain(song), workshop.obtain(song), workshop.obtain(tune)]);
  expect([readFileSync(path, 'utf8'), again]).toEqual(['tunesong', path]);
  // A new workshop remembers nothing and has to find the file in the folder.
  await createWorkshop(folder).obtain(song);
  expect(made).toEqual(['tune', 'song']);
  // `tunesong` has 8 bytes. The null from before was not kept, or it would come back here.
  expect(workshop.sizeOf(song)).toBe(8);
});

it('makes what somebody waits for beside a long film, and before all the rest', async () => {
  const made: string[] = [];
  // Serves as a gate: the film is done only when this is aborted.
  const film = new AbortController();
  const workshop = createWorkshop(folder);
  const told: number[] = [];
  const all = [material('film', made, () => once(film.signal, 'abort')), material('music', made)];
  const rest = workshop.makeAll(all, (progress) => told.push(progress.made));
  // The film must hold its hand first, or `wanted` could be made before it and prove nothing.
  await vi.waitFor(() => expect(workshop.busyWith()).toEqual(['film']));
  await workshop.obtain(material('wanted', made));
  expect([made, workshop.busyWith()]).toEqual([['film', 'wanted'], ['film']]);
  film.abort();
  await rest;
  expect([made, told]).toEqual([
    ['film', 'wanted', 'music'],
    [1, 2],
  ]);
});

it('tries again what has failed', async () => {
  const made: string[] = [];
  const broken = material('song', made, () => Promise.reject(new Error('No sound font')));
  const workshop = createWorkshop(folder);
  await expect(workshop.obtain(broken)).rejects.toThrow('No sound font');
  // Another material with the same id, which succeeds only if the failed promise has been
  // forgotten.
  await workshop.obtain(material('song', made));
  expect(made).toEqual(['song', 'song']);
});
