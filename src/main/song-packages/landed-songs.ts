import { join } from 'node:path';
import type { LandedSong } from '../../shared/playback/prepared-slide';
import { MANIFEST } from '../../shared/songs/package/pack-membership';
import { parse } from '../../shared/songs/package/reader';
import { numberOrNull, parseJson, recordOf } from '../../shared/values/json';
import { LOCAL_RECORD, MAX_MANIFEST_BYTES, soundFileOf, stemsFolderIn } from './package-folder';

/** The songs that are here, by the folders of their packages. Reading never fails: what isn't there is null. */
export interface LandedSongs {
  /** Null for a folder that holds no song that this version can play. */
  readLandedSong(folder: string): LandedSong | null;
  /** A sound of the song's by its id, from whichever pack brought it. */
  songMember(folder: string, id: string): { readonly path: string } | null;
}

export interface FolderDisk {
  /** Null where nothing is there. */
  changedMs(path: string): number | null;
  namesIn(folder: string): readonly string[];
  /** Null for a file that can't be read, or is longer. */
  readText(path: string, maxBytes: number): string | null;
}

/** What was found in a folder, good for as long as nothing in it changes: each landing makes it anew. */
interface FolderRecord {
  readonly stamp: string;
  readonly names: ReadonlySet<string>;
  readonly stems: ReadonlySet<string>;
  /** Read once it is asked for. */
  song?: LandedSong | null;
}

export function createLandedSongs(disk: FolderDisk): LandedSongs {
  const records = new Map<string, FolderRecord>();

  function recordOfFolder(folder: string): FolderRecord | null {
    const stems = stemsFolderIn(folder);
    const changedMs = disk.changedMs(folder);
    // Stems that come or go leave the folder around them as it was.
    const stamp = `${changedMs}:${disk.changedMs(stems)}`;
    const known = records.get(folder);
    if (known?.stamp === stamp) return known;
    records.delete(folder);
    if (changedMs === null) return null;
    const fresh = { stamp, names: new Set(disk.namesIn(folder)), stems: new Set(disk.namesIn(stems)) };
    records.set(folder, fresh);
    return fresh;
  }

  function read(folder: string, { names, stems }: FolderRecord): LandedSong | null {
    const manifest = disk.readText(join(folder, MANIFEST), MAX_MANIFEST_BYTES);
    const reading = manifest === null ? null : parse(manifest);
    if (!reading?.ok) return null;
    const { audio } = reading.pkg;
    const mixes = { hasSimple: isWhole(audio.coreTier, names), hasFull: isWhole(audio.fullStems ?? [], stems) };
    // One that is sold by its stems alone still waits for them.
    const hasLostSounds = audio.coreTier.length > 0 && !mixes.hasSimple && !mixes.hasFull;
    if (hasLostSounds) return null;
    const local = disk.readText(join(folder, LOCAL_RECORD), MAX_MANIFEST_BYTES) ?? '';
    return {
      song: reading.pkg,
      mixes,
      recordingEndSec: numberOrNull(recordOf(parseJson(local)).recordingEndSec),
    };
  }

  return {
    readLandedSong(folder) {
      const record = recordOfFolder(folder);
      if (!record) return null;
      if (record.song === undefined) record.song = read(folder, record);
      return record.song;
    },
    songMember(folder, id) {
      const record = recordOfFolder(folder);
      const name = soundFileOf(id);
      if (record?.names.has(name)) return { path: join(folder, name) };
      return record?.stems.has(name) ? { path: join(stemsFolderIn(folder), name) } : null;
    },
  };
}

const isWhole = (sounds: readonly { readonly file: string }[], names: ReadonlySet<string>) =>
  sounds.length > 0 && sounds.every(({ file }) => names.has(soundFileOf(file)));
