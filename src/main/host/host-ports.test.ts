/*
 * Tests the disk ports and the media probe on real files in one temporary folder, which is filled
 * before the first test and removed after the last. The tests share its files `five` and `dir`,
 * and count on `none` never being made. What they mostly pin down is how each port treats a
 * missing or unsuitable path: some throw, others answer null, an empty list or zero.
 */
import { createHash } from 'node:crypto';
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { createGatheringDisk, createGpuGuardFs, freeSpaceBytes } from './disk/forgiving-ports';
import { createMyMediaCopyDisk, createUserMediaDisk } from './disk/my-media-disks';
import { createNodeFsPort } from './disk/node-ports';
import { sha256OfFile, uploadSource } from './disk/one-file/file-bytes';
import { readFileOrNull } from './disk/one-file/read-file';
import { removeUnfinishedFiles } from './disk/unfinished-files';
import { createFfprobePort } from './ffprobe';

const folder = mkdtempSync(join(tmpdir(), 'host-'));
const at = (name: string) => join(folder, name);

beforeAll(() => {
  writeFileSync(at('five'), 'abcde');
  mkdirSync(at('dir'));
  symlinkSync(at('five'), at('link'));
});
afterAll(() => rmSync(folder, { recursive: true }));

it('the strict disk fails where a wrong answer would cost a download', () => {
  const fs = createNodeFsPort();
  expect(fs.size(at('five'))).toBe(5);
  expect([fs.exists(at('none')), fs.isDirectory(at('none')), fs.isDirectory(at('dir'))]).toEqual([false, false, true]);
  // Unlike the two questions above, these throw for a missing path, so that absence can't pass for
  // a size, a time or an empty folder.
  for (const operation of [fs.size, fs.mtimeMs, fs.unlink, fs.readDir, fs.removeDir]) {
    expect(() => operation(at('none'))).toThrow('ENOENT');
  }
  fs.mkdirRecursive(at('tree/a/b'));
  expect(() => fs.removeDir(at('tree'))).toThrow('ENOTEMPTY');
  fs.removeTree(at('tree'));
  // Removing a tree that is already gone is no failure, whereas `removeDir` takes neither a
  // missing folder nor a full one.
  fs.removeTree(at('tree'));
  expect(fs.exists(at('tree'))).toBe(false);
});

it('what a power cut left half fetched goes, and nothing else', async () => {
  const nowMs = Date.now();
  mkdirSync(at('clips/item'), { recursive: true });
  // Stands in sorted order, because the last check compares it with a sorted listing.
  const kept = ['clip.mp4', 'clip.parts', 'running.part1'];
  for (const name of [...kept, 'clip.mp4.part2', 'picture.part.part17']) {
    const path = join(at('clips/item'), name);
    writeFileSync(path, '');
    // `utimesSync` takes seconds. An age of 3601 s is just past the limit of 3,600,000 ms, while
    // `running.part1` has an age of 0 and stays in spite of its name.
    const agedSec = nowMs / 1000 - (name.startsWith('running') ? 0 : 3601);
    utimesSync(path, agedSec, agedSec);
  }
  // The missing folder comes first, to show that it counts as empty and doesn't keep the next one
  // from being cleared.
  await removeUnfinishedFiles([at('none'), at('clips')], nowMs);
  expect(readdirSync(at('clips/item')).sort()).toEqual(kept);
});

it('the forgiving disks answer null where nothing can be read', async () => {
  const disk = createGatheringDisk();
  expect(await Promise.all([disk.list(at('none')), disk.sizeOf(at('none')), disk.sizeOf(at('dir'))])).toEqual([
    null,
    null,
    null,
  ]);
  expect(await disk.sizeOf(at('five'))).toBe(5);
  expect(await disk.read(at('five'))).toEqual(Buffer.from('abcde'));
  expect(readFileOrNull(at('dir'))).toBeNull();
  expect(freeSpaceBytes(at('none'))).toBeNull();
  expect(freeSpaceBytes(folder)).toBeGreaterThan(0);
  // Passes by not throwing: deleting a missing file is accepted here.
  createGpuGuardFs().deleteFile(at('none'));
});

it('parts, heads and hashes come from the bytes asked for', async () => {
  writeFileSync(at('empty'), '');
  // Reads the stream to its end, so that the announced size can be held against the bytes that
  // really come.
  const read = async (...asked: Parameters<typeof uploadSource>) => {
    const { size, open } = await uploadSource(...asked);
    return [size, await text(open())];
  };
  expect(await read(at('five'))).toEqual([5, 'abcde']);
  // Both ends are included: bytes 1 to 2 of `abcde` are the two bytes `bc`.
  expect(await read(at('five'), { start: 1, end: 2 })).toEqual([2, 'bc']);
  expect(await read(at('empty'))).toEqual([0, '']);
  const tooLong = 'the file is shorter than the part being uploaded';
  // The last byte of `five` is at 4, so a part that ends at 5 is refused before anything is sent.
  await expect(read(at('five'), { start: 0, end: 5 })).rejects.toThrow(tooLong);

  const disk = createUserMediaDisk();
  // A file shorter than the head asked for is filled up with zeros: five bytes and three zeros
  // make eight.
  expect(await disk.readHead(at('five'), 8)).toEqual(Buffer.from('abcde\0\0\0'));
  expect(await disk.stat(at('dir'))).toMatchObject({ isFile: false });
  expect(await sha256OfFile(at('five'))).toBe(createHash('sha256').update('abcde').digest('hex'));
  await expect(sha256OfFile(at('none'))).rejects.toThrow('ENOENT');
});

it("keeps and lists copies of the operator's files", async () => {
  const disk = createMyMediaCopyDisk();
  disk.ensureDir(at('copies/inner'));
  await disk.copyFile(at('five'), at('copies/a'));
  symlinkSync(at('five'), at('copies/link'));
  // Neither the folder `inner` nor the link is listed, although the link leads to a file.
  expect(disk.listFiles(at('copies'))).toEqual([at('copies/a')]);
  expect(disk.listFiles(at('none'))).toEqual([]);
  expect(await disk.sizeOf(at('none'))).toBeNull();
  expect([disk.writtenMs(at('copies/a')) > Date.now() - 60_000, disk.writtenMs(at('none'))]).toEqual([true, 0]);
  disk.removeFile(at('copies/a'));
  disk.removeFile(at('copies/a'));

  // The folder `posters` doesn't exist yet, so the call has to make it.
  createUserMediaDisk().writePoster(at('posters'), at('posters/a.jpg'), Buffer.from('x'));
  expect(readFileSync(at('posters/a.jpg'), 'utf8')).toBe('x');
});

describe('the media length', () => {
  it.each([
    ['183.456', 183.456],
    ['N/A', null],
    ['0.000000', null],
  ])('of a probe that says %s is %s', async (said, seconds) => {
    // The slash of `N/A` would point into another folder, so it is left out of the program's name.
    const program = at(`probe-${said.replace('/', '')}`);
    // The file's path is the last argument, on its own.
    writeFileSync(program, `#!/bin/sh\nshift 6\n[ "$*" = "/a b.mp4" ] && echo '${said}'\n`);
    chmodSync(program, 0o755);
    const log = createRecordingLog();
    expect(await createFfprobePort(log, program).duration('/a b.mp4')).toBe(seconds);
    // An answer without a usable length is no failure: it gives null with no warning, unlike a
    // probe that can't run.
    expect(log.lines).toEqual([]);
  });

  it('without the program is unknown, and said once', async () => {
    const log = createRecordingLog();
    expect(await createFfprobePort(log, at('none')).duration('/a')).toBeNull();
    expect(log.lines.map(({ name }) => name)).toEqual(['probe.duration.failed']);
  });
});
