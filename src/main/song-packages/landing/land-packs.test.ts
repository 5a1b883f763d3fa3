/*
 * Lands packs built in memory on a disk folder of the test's own, then looks at the result through
 * the reader that serves landed songs, so that writing and reading are held against each other.
 * Most checks compare text, since nearly every packed file holds its own name or a marker such as
 * 'old'. Packs and song lie side by side in one root, where leftovers of a landing would show.
 * Failures come from a disk whose methods are wrapped, or from packs that are built wrong.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import { createLandedFolders, createLandingDisk } from '../../host/disk/package-disk';
import { createLandedSongs } from '../landed-songs';
import { fullEntries, standardEntries, zipOf } from '../testing/pack';
import type { LandingDisk } from './disk';
import { createPackLanding } from './land-packs';

let root: string;
let folder: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'song-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  // Only a name so far: the first landing finds nothing to replace, and the refusals can check
  // that no folder was made.
  folder = join(root, 'song');
});

function pack(name: string, entries: Parameters<typeof zipOf>[0]): string {
  const path = join(root, name);
  writeFileSync(path, zipOf(entries));
  return path;
}
const standard = (changes = {}) => pack('standard.zip', { ...standardEntries(), ...changes });
const full = (changes = {}) => pack('full.zip', { ...fullEntries(), ...changes });
/**
 * Each call has its own queue of turns, so landings wait for one another only when they come from
 * the same call.
 */
const landing = (changes: Partial<LandingDisk> = {}) => createPackLanding({ ...createLandingDisk(), ...changes });
const { readLandedSong, songMember } = createLandedSongs(createLandedFolders());
const textOf = (id: string) => readFileSync(songMember(folder, id)?.path ?? '', 'utf8');

it('a song can be played once its pack has landed, and mixed once the second has', async () => {
  const { landStandard, landFull } = landing();
  expect(readLandedSong(folder)).toBeNull();
  const landed = await landStandard(standard(), folder);
  // The sum takes in the local record too, as `unpack` does: `{"recordingEndSec":0.25}` adds 24
  // bytes to those of the entries. It works only before the stems land, as a folder can't be read
  // as a file.
  const bytes = readdirSync(folder).reduce((sum, name) => sum + readFileSync(join(folder, name)).length, 0);
  expect(landed).toEqual({ songId: fullBandSong.id, bytes });
  expect(readLandedSong(folder)).toEqual({
    song: fullBandSong,
    mixes: { hasSimple: true, hasFull: false },
    recordingEndSec: 0.25,
  });
  expect(textOf('sum-drums')).toBe('sum-drums');
  expect(songMember(folder, 'kit')).toBeNull();

  await landFull(full(), join(folder, 'full'));
  expect(readLandedSong(folder)?.mixes).toEqual({ hasSimple: true, hasFull: true });
  expect(textOf('kit')).toBe('stem kit');
  // An id that is a path finds no member, even where it leads out of the folder and back in.
  expect(songMember(folder, '../song/kit')).toBeNull();
  expect(readdirSync(root).sort()).toEqual(['full.zip', 'song', 'standard.zip']);
});

it('a song that has lost its sounds can’t be played, unless the stems are there in their place', async () => {
  await landing().landStandard(standard(), folder);
  await landing().landFull(full(), join(folder, 'full'));
  // One lost sound is enough to lose the simple mix. The file has the extension that
  // `placeEntries` added to the id.
  rmSync(join(folder, 'sum-drums.m4a'));
  expect(readLandedSong(folder)?.mixes).toEqual({ hasSimple: false, hasFull: true });
  rmSync(join(folder, 'full'), { recursive: true });
  expect(readLandedSong(folder)).toBeNull();
});

it('a folder that the disk can’t read holds no song, and fails nobody who looks there', () => {
  // A link that points to itself makes the system give up on whatever goes through it.
  symlinkSync(folder, folder);
  expect([readLandedSong(folder), songMember(folder, 'kit')]).toEqual([null, null]);
});

describe('over a song that is here', () => {
  beforeEach(async () => {
    // This order is needed: `landFull` reads the manifest that `landStandard` has put in the
    // folder.
    await landing().landStandard(standard({ 'sum-drums': 'old' }), folder);
    await landing().landFull(full(), join(folder, 'full'));
  });

  it('a new pack takes its place, and the stems stay, also those that are still on their way', async () => {
    // `keepStems` looks for this very name, the stems folder's with `.tmp` behind it, and shares
    // it into `song.landing` before the swap.
    writeFileSync(join(folder, 'full.tmp'), 'half');
    await landing().landStandard(standard(), folder);
    expect([textOf('sum-drums'), textOf('kit')]).toEqual(['sum-drums', 'stem kit']);
    expect(readFileSync(join(folder, 'full.tmp'), 'utf8')).toBe('half');
    expect(readdirSync(root).filter((name) => name.startsWith('song'))).toEqual(['song']);
  });

  it('packs that arrive together land one after the other', async () => {
    const { landStandard, landFull } = landing();
    // All three queue under the song's folder, in the order of the calls. The last must carry over
    // the stems that the second has just landed; if it overlapped with that one, it could bring
    // back 'stem kit'.
    await Promise.all([
      landStandard(standard(), folder),
      landFull(full({ kit: 'new' }), join(folder, 'full')),
      landStandard(standard(), folder),
    ]);
    expect([textOf('sum-drums'), textOf('kit')]).toEqual(['sum-drums', 'new']);
  });

  it('the old one stays whole when the new one fails at any step', async () => {
    const disk = createLandingDisk();
    let steps = 0;
    // Makes a disk on which only the step numbered `last` fails, counted across all the wrapped
    // methods together. Later steps work again, so the rename that puts the old folder back can
    // succeed.
    const failAt = (last: number): LandingDisk => {
      steps = 0;
      const step =
        <Arguments extends unknown[], Answer>(run: (...all: Arguments) => Answer) =>
        (...all: Arguments) => {
          steps += 1;
          if (steps === last) throw new Error('stopped');
          return run(...all);
        };
      // `erase` works throughout and isn't counted: its last calls come when the new folder is
      // already in place.
      return {
        ...disk,
        rename: step(disk.rename),
        makeFolder: step(disk.makeFolder),
        writeText: step(disk.writeText),
        share: step(disk.share),
        copyRange: step(disk.copyRange),
      };
    };
    let last = 1;
    // Fails step 1, then step 2 and so on, until a landing has fewer steps than `last` and
    // succeeds. With n entries the steps are one folder, n copies, one share, one record and two
    // renames, so the loop ends at n + 6.
    for (; ; last += 1) {
      const result = await createPackLanding(failAt(last))
        .landStandard(standard(), folder)
        .catch(() => null);
      if (result) break;
      expect([textOf('sum-drums'), textOf('kit')]).toEqual(['old', 'stem kit']);
      expect(existsSync(`${folder}.landing`)).toBe(false);
    }
    // Without this the test would also pass if no step were counted: the first landing would
    // succeed and `last` would be 1.
    expect(last).toBeGreaterThan(5);
  });
});

describe('refuses', () => {
  // The rows follow the order of the checks: archive, manifest, members. The long manifest has
  // 2^20 letters and two quotes, 2 bytes over the limit. In the last row the added entry has the
  // name that the sound `sum-drums` gets in the folder.
  it.each([
    ['what is no zip', 'not-a-pack', () => Buffer.from('<html>')],
    ['a pack without its manifest', 'manifest-missing', () => zipOf({ a: '' })],
    ['a manifest that is none', 'manifest', () => zipOf({ 'song.json': '{}' })],
    [
      'a manifest that begins with a byte-order mark, and has no song once it lies in the folder',
      'manifest',
      () => zipOf({ ...standardEntries(), 'song.json': `\ufeff${JSON.stringify(fullBandSong)}` }),
    ],
    [
      'a manifest that would take a second to read',
      'manifest',
      () => zipOf({ 'song.json': `"${'x'.repeat(2 ** 20)}"` }),
    ],
    ['a file too many', 'membership', () => zipOf({ ...standardEntries(), stray: '' })],
    ['two files of one name', 'membership', () => zipOf({ ...standardEntries(), 'sum-drums.m4a': '' })],
  ])('%s', async (_, kind, bytes) => {
    const path = join(root, 'pack.zip');
    writeFileSync(path, bytes());
    await expect(landing().landStandard(path, folder)).rejects.toMatchObject({ name: 'SongPackRefusal', kind });
    // Each refusal comes before `unpack` is called, so nothing has been written yet.
    expect(existsSync(folder)).toBe(false);
  });

  it('stems without their song', async () => {
    const { landFull } = landing();
    await expect(landFull(full(), join(folder, 'full'))).rejects.toMatchObject({ kind: 'standard-missing' });
    // A manifest alone gets `landFull` past its first check; it doesn't ask for the song's sounds.
    // The stray entry is then what it refuses.
    mkdirSync(folder);
    writeFileSync(join(folder, 'song.json'), JSON.stringify(fullBandSong));
    await expect(landFull(full({ stray: '' }), join(folder, 'full'))).rejects.toMatchObject({ kind: 'membership' });
  });
});
