import { join } from 'node:path';
import { attempt } from '../../../shared/values/attempt';
import { LOCAL_RECORD, RESERVED_NAMES, soundFileOf } from '../package-folder';
import type { StoredZip, ZipEntry } from '../stored-zip';
import type { LandingDisk } from './disk';
import { SongPackRefusal } from './refusal';

export interface PlacedEntry {
  readonly entry: ZipEntry;
  /** Its file in the folder. */
  readonly name: string;
}

/** The sounds that the manifest names by id get its extension; everything else keeps its name. */
export function placeEntries({ entries }: StoredZip, soundIds: readonly string[]): readonly PlacedEntry[] {
  const ids = new Set(soundIds);
  const placed = entries.map((entry) => ({ entry, name: ids.has(entry.name) ? soundFileOf(entry.name) : entry.name }));
  const names = [...RESERVED_NAMES, ...placed.map(({ name }) => name)];
  if (new Set(names).size < names.length) throw new SongPackRefusal('membership', 'two members land under one name');
  return placed;
}

export interface Unpacking {
  readonly zip: StoredZip;
  readonly placed: readonly PlacedEntry[];
  /** Where the pack belongs. What stands there stays until the new one is whole. */
  readonly folder: string;
  /** For what is found out of the unpacked files; answers the folder's local record. */
  finish?(staging: string): Promise<Readonly<Record<string, unknown>>>;
}

/** Unpacks beside the folder and swaps the new one in whole; answers how many bytes it holds. */
export async function unpack(disk: LandingDisk, { zip, placed, folder, finish }: Unpacking): Promise<number> {
  const staging = `${folder}.landing`;
  try {
    await disk.erase(staging);
    await disk.makeFolder(staging);
    for (const { entry, name } of placed) await zip.extract(entry, join(staging, name));
    const local = JSON.stringify((await finish?.(staging)) ?? {});
    await disk.writeText(join(staging, LOCAL_RECORD), local);
    await swapIn(disk, staging, folder);
    return placed.reduce((sum, { entry }) => sum + entry.size, local.length);
  } finally {
    await disk.erase(staging);
  }
}

async function swapIn(disk: LandingDisk, staging: string, folder: string): Promise<void> {
  const aside = `${folder}.old`;
  // While nothing stands at the folder, what stands aside is the only copy.
  const isReplaced = disk.exists(folder);
  if (isReplaced) {
    await disk.erase(aside);
    disk.rename(folder, aside);
  }
  try {
    disk.rename(staging, folder);
  } catch (failure) {
    if (isReplaced) attempt(() => disk.rename(aside, folder), undefined);
    throw failure;
  }
  await disk.erase(aside);
}
