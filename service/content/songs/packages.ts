import { readFile, writeFile } from 'node:fs/promises';
import { zipSync } from 'fflate';
import type { SongPackage } from '../../../src/shared/songs/package/manifest';

/** The song's files by the names that its manifest gives them. */
export type Members = Readonly<Record<string, string>>;

/** Writes the Standard pack: the manifest and the sums of the Simple mix. */
export async function writeStandardPack(path: string, manifest: SongPackage, members: Members): Promise<void> {
  const files = manifest.audio.coreTier.map(({ file }) => file);
  await writePack(path, { 'song.json': Buffer.from(JSON.stringify(manifest)), ...(await read(files, members)) });
}

/** Writes the Full pack: every stem. */
export async function writeFullPack(path: string, { audio }: SongPackage, members: Members): Promise<void> {
  await writePack(
    path,
    await read(
      (audio.fullStems ?? []).map(({ file }) => file),
      members,
    ),
  );
}

async function read(files: readonly string[], members: Members): Promise<Record<string, Uint8Array>> {
  return Object.fromEntries(
    await Promise.all(files.map(async (file) => [`${file}.m4a`, await readFile(members[file] ?? '')] as const)),
  );
}

/** Sound is packed already, and the application unpacks nothing: level 0 stores. */
const writePack = (path: string, files: Record<string, Uint8Array>) => writeFile(path, zipSync(files, { level: 0 }));
