import { dirname, join } from 'node:path';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import {
  checkPackMembership,
  type DeliveredEntries,
  MANIFEST,
  packMembership,
} from '../../../shared/songs/package/pack-membership';
import { describeRefusal, parse } from '../../../shared/songs/package/reader';
import { readStemAudio, recordingLengthSec } from '../../../shared/stem-audio/stem-audio';
import { MAX_MANIFEST_BYTES, soundFileOf, stemsFolderIn } from '../package-folder';
import { openStoredZip, type StoredZip, StoredZipError } from '../stored-zip';
import type { LandingDisk } from './disk';
import { SongPackRefusal } from './refusal';
import { placeEntries, unpack } from './unpack';

/**
 * Makes playable folders of delivered packs. A pack is read, checked and unpacked whole before anything changes at its
 * place; a copy that stood there stays when the new one is refused, and also when the process ends in between. Rejects with
 * a `SongPackRefusal`, or with the disk's own failure.
 */
export interface PackLanding {
  /** The stems of a Full mix that is here stay in the song's folder. */
  landStandard(zipPath: string, folder: string): Promise<{ readonly songId: string; readonly bytes: number }>;
  landFull(zipPath: string, stemsFolder: string): Promise<{ readonly bytes: number }>;
}

export function createPackLanding(disk: LandingDisk): PackLanding {
  const takeTurn = createTurns();

  async function landStandard(zipPath: string, folder: string) {
    const zip = await openPack(zipPath);
    const song = readManifest(await manifestOf(zip));
    refuseStrangers(song, { standard: namesIn(zip), full: null });
    const placed = placeEntries(zip, soundIdsOf(song));
    const bytes = await unpack(disk, {
      zip,
      placed,
      folder,
      async finish(staging) {
        const recordingEndSec = await measureRecording(staging, song);
        await keepStems(folder, staging);
        return recordingEndSec === null ? {} : { recordingEndSec };
      },
    });
    return { songId: song.id, bytes };
  }

  async function landFull(zipPath: string, stemsFolder: string) {
    const text = await disk.readText(join(dirname(stemsFolder), MANIFEST)).catch(() => {
      throw new SongPackRefusal('standard-missing', MANIFEST);
    });
    const song = readManifest(text);
    const zip = await openPack(zipPath);
    refuseStrangers(song, { standard: packMembership(song).standard, full: namesIn(zip) });
    const stemIds = (song.audio.fullStems ?? []).map(({ file }) => file);
    return { bytes: await unpack(disk, { zip, placed: placeEntries(zip, stemIds), folder: stemsFolder }) };
  }

  const openPack = (path: string): Promise<StoredZip> =>
    openStoredZip(disk, path).catch((failure) => {
      throw failure instanceof StoredZipError ? new SongPackRefusal('not-a-pack', failure.message) : failure;
    });

  /** How long the song's recording lasts; null where no sound tells, and the song then has no end of its own. */
  function measureRecording(folder: string, { audio }: SongPackage): Promise<number | null> {
    const measured = audio.coreTier[0] ?? audio.fullStems?.find(({ cueOnly }) => !cueOnly);
    if (!measured) return Promise.resolve(null);
    return disk
      .withBytes(join(folder, soundFileOf(measured.file)), async (source) =>
        recordingLengthSec(await readStemAudio(source)),
      )
      .catch(() => null);
  }

  /** They are in the old folder and in the new one, so that either is whole; one that is still being fetched goes on. */
  async function keepStems(folder: string, staging: string): Promise<void> {
    const stems = stemsFolderIn(folder);
    for (const path of [stems, `${stems}.tmp`]) {
      if (disk.exists(path)) await disk.share(path, join(staging, path.slice(folder.length)));
    }
  }

  return {
    landStandard: (zipPath, folder) => takeTurn(folder, () => landStandard(zipPath, folder)),
    landFull: (zipPath, stemsFolder) => takeTurn(dirname(stemsFolder), () => landFull(zipPath, stemsFolder)),
  };
}

const namesIn = ({ entries }: StoredZip) => entries.map(({ name }) => name);

const soundIdsOf = ({ audio }: SongPackage) => [...audio.coreTier, ...(audio.fullStems ?? [])].map(({ file }) => file);

async function manifestOf(zip: StoredZip): Promise<string> {
  const entry = zip.entry(MANIFEST);
  if (!entry) throw new SongPackRefusal('manifest-missing', MANIFEST);
  if (entry.size > MAX_MANIFEST_BYTES) throw new SongPackRefusal('manifest', `${entry.size} bytes`);
  // A byte-order mark is kept, as by whoever reads the folder: it makes the text no JSON.
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(await zip.read(entry));
}

function readManifest(text: string): SongPackage {
  const reading = parse(text);
  if (!reading.ok) throw new SongPackRefusal('manifest', describeRefusal('?', reading));
  return reading.pkg;
}

function refuseStrangers(song: SongPackage, entries: DeliveredEntries): void {
  const check = checkPackMembership(song, entries);
  if (!check.ok) throw new SongPackRefusal('membership', describeRefusal(song.id, check));
}

/** Packs of one song land one after the other: the second may need what the first has put there. */
function createTurns() {
  const last = new Map<string, Promise<unknown>>();
  return <Answer>(name: string, work: () => Promise<Answer>): Promise<Answer> => {
    const turn = (last.get(name) ?? Promise.resolve()).then(work);
    const done = turn.then(
      () => undefined,
      () => undefined,
    );
    last.set(name, done);
    void done.then(() => last.get(name) === done && last.delete(name));
    return turn;
  };
}
