/*
 * Opens small archives from a real file and checks what is listed, copied and refused. Sound
 * archives come from the zip library; the broken ones are mostly the same two-entry archive with
 * one field overwritten, so that a single check has to answer. The offsets used here are those of
 * the zip records, counted from each record's signature.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { zipSync } from 'fflate';
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { createLandingDisk } from '../host/disk/package-disk';
import { openStoredZip } from './stored-zip';
import { zipOf } from './testing/pack';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zip-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
});

const disk = createLandingDisk();
/**
 * Each archive goes to the same path. An opened zip keeps the path and reads the file anew for
 * each entry, so what is written there later is what it gets.
 */
function open(bytes: Uint8Array) {
  const path = join(folder, 'pack.zip');
  writeFileSync(path, bytes);
  return openStoredZip(disk, path);
}

const two = zipOf({ 'a.txt': 'first', 'b.txt': '' });
/**
 * Signatures as they lie in the file, lowest byte first: 0x02014b50 begins with 0x50.
 */
const CENTRAL = Buffer.from([0x50, 0x4b, 1, 2]);
const END = Buffer.from([0x50, 0x4b, 5, 6]);

/** The archive with one number changed, at an offset from the first record of a kind. */
function changed(record: Buffer | null, at: number, value: number, width: 2 | 4 = 2): Uint8Array {
  const bytes = Buffer.from(two);
  // The first match is the record of `a.txt`; without a record the offset counts from the
  // archive's start, where that entry's own header lies.
  bytes.writeUIntLE(value, (record ? bytes.indexOf(record) : 0) + at, width);
  return bytes;
}

it('copies each entry out, also an empty one', async () => {
  const zip = await open(two);
  expect(zip.entries.map(({ name, size }) => [name, size])).toEqual([
    ['a.txt', 5],
    ['b.txt', 0],
  ]);
  const out = join(folder, 'out');
  // Bytes of this text would remain behind 'first' if the copy didn't empty the file.
  writeFileSync(out, 'longer than what comes');
  for (const [entry, text] of [
    [zip.entry('a.txt'), 'first'],
    [zip.entry('b.txt'), ''],
  ] as const) {
    if (!entry) throw new Error('missing');
    await zip.extract(entry, out);
    expect(readFileSync(out, 'utf8')).toBe(text);
    expect(Buffer.from(await zip.read(entry)).toString()).toBe(text);
  }
  expect(zip.entry('A.txt')).toBeNull();
});

it('opens an archive behind the longest comment, and one without entries', async () => {
  const bytes = Buffer.concat([two, Buffer.alloc(0xffff, 'x')]);
  // The end record gives its comment's length at offset 20. With 65535 bytes behind it, the record
  // lies at the very start of the tail that is searched, so the search has to go down to 0.
  bytes.writeUInt16LE(0xffff, bytes.indexOf(END) + 20);
  expect((await open(bytes)).entries).toHaveLength(2);
  expect((await open(zipOf({}))).entries).toEqual([]);
});

/** Its second entry names the bytes of the first. */
function sharing(): Uint8Array {
  // The size matters: both entries claim 1000 bytes, 2000 together, in an archive of 1194. Each
  // passes alone, and only the sum gives them away.
  const bytes = Buffer.from(zipOf({ 'a.txt': 'x'.repeat(1000), 'b.txt': '' }));
  const second = bytes.lastIndexOf(CENTRAL);
  for (const [at, value] of [
    [20, 1000],
    [24, 1000],
    [42, 0],
  ] as const)
    bytes.writeUInt32LE(value, second + at);
  return bytes;
}

// A third entry that isn't there is looked for behind the directory's last byte, hence 'truncated'
// without a name. The doubled name is as long as the one it replaces, so no offset shifts, and
// latin1 keeps each byte as it is.
it.each([
  ['what is no archive', Buffer.alloc(21), 'not-a-zip'],
  ['what only looks long enough', Buffer.alloc(100), 'not-a-zip'],
  ['a larger kind of archive', changed(END, 10, 0xffff), 'zip64'],
  ['an entry of such an archive', changed(CENTRAL, 24, 0xffffffff, 4), 'zip64 (a.txt)'],
  ['more entries than there are', changed(END, 10, 3), 'truncated'],
  ['a directory past the end', changed(END, 16, two.length, 4), 'truncated'],
  ['an entry past the end', changed(CENTRAL, 42, two.length - 10, 4), 'truncated (a.txt)'],
  ['an entry without a header of its own', changed(null, 0, 0), 'truncated (a.txt)'],
  ['an encrypted entry', changed(CENTRAL, 8, 1), 'encrypted (a.txt)'],
  ['a packed entry', zipSync({ 'a.txt': Buffer.alloc(99) }), 'not-stored (a.txt)'],
  ['two sizes', changed(CENTRAL, 24, 4, 4), 'not-stored (a.txt)'],
  [
    'a name twice',
    Buffer.from(Buffer.from(two).toString('latin1').replaceAll('b.txt', 'a.txt'), 'latin1'),
    'duplicate (a.txt)',
  ],
  ['more than the archive holds', sharing(), 'shared-bytes'],
  ['a name that leads out', zipOf({ '../a': '' }), 'bad-name (../a)'],
  ['a folder', zipOf({ 'a/': '' }), 'bad-name (a/)'],
  ['a name of another disk', zipOf({ 'c:a': '' }), 'bad-name (c:a)'],
  ['a name that is no name', zipOf({ '..': '' }), 'bad-name (..)'],
])('refuses %s', async (_, bytes, problem) => {
  // The text need only occur in the message, so the name in brackets is what ties a refusal to its
  // entry.
  await expect(open(bytes)).rejects.toThrow(`stored zip: ${problem}`);
});

it('tells of an archive that gets shorter while it is read', async () => {
  const zip = await open(two);
  const [first] = zip.entries;
  // The bytes of `a.txt` begin at 35, behind 30 of header and 5 of name, so 3 of its 5 are left.
  // `extract` notices by the count copied and names the entry; `read` fails without a name.
  writeFileSync(join(folder, 'pack.zip'), two.subarray(0, 38));
  if (!first) throw new Error('missing');
  await expect(zip.extract(first, join(folder, 'out'))).rejects.toThrow('truncated (a.txt)');
  await expect(zip.read(first)).rejects.toThrow('truncated');
});
