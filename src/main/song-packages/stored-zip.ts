import type { ByteSource } from '../../shared/stem-audio/byte-source';

/**
 * A zip whose entries are all stored as they are, each a plain file name that occurs once. Anything else refuses the whole
 * archive: an archive that isn't what the store publishes is trusted in no part.
 */
export interface StoredZip {
  /** In the order of the archive's directory. */
  readonly entries: readonly ZipEntry[];
  entry(name: string): ZipEntry | null;
  /** The entry whole, for small ones. */
  read(entry: ZipEntry): Promise<Uint8Array>;
  /** Copies the entry into a file, which is made or emptied; one that is cut short is left there. */
  extract(entry: ZipEntry, destination: string): Promise<void>;
}

export interface ZipEntry {
  readonly name: string;
  readonly size: number;
  /** Where its bytes begin in the archive. */
  readonly dataOffset: number;
}

export interface ZipDisk {
  /** Opens the file for as long as it is used. */
  withBytes<Answer>(path: string, use: (source: ByteSource) => Promise<Answer>): Promise<Answer>;
  /** Answers how many bytes there were to copy. */
  copyRange(from: string, range: { readonly offset: number; readonly length: number }, to: string): Promise<number>;
}

export type ZipProblem =
  'not-a-zip' | 'zip64' | 'truncated' | 'bad-name' | 'duplicate' | 'encrypted' | 'not-stored' | 'shared-bytes';

export class StoredZipError extends Error {
  override readonly name = 'StoredZipError';
  readonly problem: ZipProblem;
  /** Null where the archive as a whole is refused. */
  readonly entry: string | null;

  constructor(problem: ZipProblem, entry: string | null = null) {
    super(`stored zip: ${problem}${entry === null ? '' : ` (${entry})`}`);
    this.problem = problem;
    this.entry = entry;
  }
}

/** Rejects with a `StoredZipError`, or with the disk's own failure. */
export async function openStoredZip(disk: ZipDisk, path: string): Promise<StoredZip> {
  const entries = await disk.withBytes(path, readEntries);
  return {
    entries,
    entry: (name) => entries.find((entry) => entry.name === name) ?? null,
    read: ({ dataOffset, size }) => disk.withBytes(path, (archive) => readExactly(archive, dataOffset, size)),
    async extract({ name, dataOffset, size }, destination) {
      const copied = await disk.copyRange(path, { offset: dataOffset, length: size }, destination);
      if (copied !== size) throw new StoredZipError('truncated', name);
    },
  };
}

/** The records of a zip, by the offsets of their fields; every number is little-endian. */
const END_RECORD = { signature: 0x06054b50, bytes: 22, count: 10, directorySize: 12, directoryOffset: 16 };
const HEADER = {
  signature: 0x02014b50,
  bytes: 46,
  flags: 8,
  method: 10,
  packedSize: 20,
  size: 24,
  nameLength: 28,
  extraLength: 30,
  commentLength: 32,
  localOffset: 42,
};
const LOCAL_HEADER = { signature: 0x04034b50, bytes: 30, nameLength: 26, extraLength: 28 };

const LONGEST_COMMENT = 0xffff;
const IS_ENCRYPTED = 1;
const STORED = 0;
/** In place of a number that stands in the records of a larger kind of zip. */
const ELSEWHERE_16 = 0xffff;
const ELSEWHERE_32 = 0xffffffff;

async function readEntries(archive: ByteSource): Promise<ZipEntry[]> {
  const { count, offset, size } = await findDirectory(archive);
  const directory = await readExactly(archive, offset, size);
  const names = new Set<string>();
  const entries: ZipEntry[] = [];
  let at = 0;
  for (let index = 0; index < count; index += 1) {
    const header = readHeader(directory.subarray(at));
    const { name } = header;
    if (names.has(name)) throw new StoredZipError('duplicate', name);
    names.add(name);
    refuseUnlessStored(header);
    entries.push({ name, size: header.size, dataOffset: await findData(archive, header) });
    at += header.bytes;
  }
  // Entries that share their bytes would fill the disk out of a small archive.
  const unpacked = entries.reduce((sum, entry) => sum + entry.size, 0);
  if (unpacked > archive.size) throw new StoredZipError('shared-bytes');
  return entries;
}

async function findDirectory(archive: ByteSource): Promise<{ count: number; offset: number; size: number }> {
  if (archive.size < END_RECORD.bytes) throw new StoredZipError('not-a-zip');
  const tailSize = Math.min(archive.size, END_RECORD.bytes + LONGEST_COMMENT);
  const tail = await readExactly(archive, archive.size - tailSize, tailSize);
  let at = tailSize - END_RECORD.bytes;
  while (at >= 0 && tail.readUInt32LE(at) !== END_RECORD.signature) at -= 1;
  if (at < 0) throw new StoredZipError('not-a-zip');

  const count = tail.readUInt16LE(at + END_RECORD.count);
  const size = tail.readUInt32LE(at + END_RECORD.directorySize);
  const offset = tail.readUInt32LE(at + END_RECORD.directoryOffset);
  if (count === ELSEWHERE_16 || size === ELSEWHERE_32 || offset === ELSEWHERE_32) throw new StoredZipError('zip64');
  if (offset + size > archive.size) throw new StoredZipError('truncated');
  return { count, offset, size };
}

type Header = ReturnType<typeof readHeader>;

function readHeader(directory: Buffer) {
  const isWhole = directory.length >= HEADER.bytes && directory.readUInt32LE(0) === HEADER.signature;
  if (!isWhole) throw new StoredZipError('truncated');
  const nameEnd = HEADER.bytes + directory.readUInt16LE(HEADER.nameLength);
  if (nameEnd > directory.length) throw new StoredZipError('truncated');
  const name = directory.toString('utf8', HEADER.bytes, nameEnd);
  // It becomes the name of a file, and must never lead out of its folder.
  if (['', '.', '..'].includes(name) || /[/\\:\0]/.test(name)) throw new StoredZipError('bad-name', name);
  return {
    name,
    flags: directory.readUInt16LE(HEADER.flags),
    method: directory.readUInt16LE(HEADER.method),
    packedSize: directory.readUInt32LE(HEADER.packedSize),
    size: directory.readUInt32LE(HEADER.size),
    localOffset: directory.readUInt32LE(HEADER.localOffset),
    bytes: nameEnd + directory.readUInt16LE(HEADER.extraLength) + directory.readUInt16LE(HEADER.commentLength),
  };
}

function refuseUnlessStored({ name, flags, method, packedSize, size, localOffset }: Header): void {
  if ([packedSize, size, localOffset].includes(ELSEWHERE_32)) throw new StoredZipError('zip64', name);
  if (flags & IS_ENCRYPTED) throw new StoredZipError('encrypted', name);
  if (method !== STORED || packedSize !== size) throw new StoredZipError('not-stored', name);
}

/** The entry's own header tells where its bytes begin: what stands between may differ from the directory's. */
async function findData(archive: ByteSource, { name, localOffset, size }: Header): Promise<number> {
  if (localOffset + LOCAL_HEADER.bytes > archive.size) throw new StoredZipError('truncated', name);
  const local = await readExactly(archive, localOffset, LOCAL_HEADER.bytes);
  if (local.readUInt32LE(0) !== LOCAL_HEADER.signature) throw new StoredZipError('truncated', name);
  const between = local.readUInt16LE(LOCAL_HEADER.nameLength) + local.readUInt16LE(LOCAL_HEADER.extraLength);
  const dataOffset = localOffset + LOCAL_HEADER.bytes + between;
  if (dataOffset + size > archive.size) throw new StoredZipError('truncated', name);
  return dataOffset;
}

async function readExactly(archive: ByteSource, offset: number, length: number): Promise<Buffer> {
  const { buffer, byteOffset, length: read } = await archive.read(offset, length);
  if (read !== length) throw new StoredZipError('truncated');
  return Buffer.from(buffer, byteOffset, read);
}
