import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { manifestOf } from '../../../service/content/songs/manifest';
import { audioOf } from '../../../service/content/songs/mixer';
import { writeStandardPack } from '../../../service/content/songs/packages';
import { recordSong } from '../../../service/content/songs/recording/record-song';
import { layOut, type Score } from '../../../service/content/songs/score';
import { createLandingDisk } from '../../../src/main/host/disk/package-disk';
import type { Repositories } from '../../../src/main/shell/compose/application/repositories';
import { createPackLanding } from '../../../src/main/song-packages/landing/land-packs';
import type { SongPackage } from '../../../src/shared/songs/package/manifest';

/** A song of the store's that has been downloaded. */
export interface LandedSong {
  readonly manifest: SongPackage;
  /** Its package on disk. */
  readonly folder: string;
  /** What the band plays, by itself: a sum for each part of the Simple mix. */
  readonly sums: readonly string[];
}

/** Records a song and lands it as a download does. */
export async function landSong(folder: string, score: Score): Promise<LandedSong> {
  const song = layOut(score);
  const recorded = join(folder, 'recorded');
  await mkdir(recorded, { recursive: true });
  await recordSong(song, recorded, new AbortController().signal);
  const manifest = manifestOf(song, { id: 'whole-song', background: 'none', audio: audioOf(song) });
  const members = Object.fromEntries(
    manifest.audio.coreTier.map(({ file }) => [file, join(recorded, `${file}.m4a`)] as const),
  );
  const pack = join(folder, 'whole-song-standard.zip');
  await writeStandardPack(pack, manifest, members);
  const landed = join(folder, 'whole-song');
  await createPackLanding(createLandingDisk()).landStandard(pack, landed);
  return { manifest, folder: landed, sums: Object.values(members) };
}

/** Answers the package's file id. */
export function addLandedSong({ files }: Repositories, { folder }: LandedSong): string {
  const fileId = 'whole-song-standard';
  const landed = { status: 'completed', mediaType: 'multitrack', extension: 'zip', localPath: folder } as const;
  files.add({ fileId, productId: 'whole-song', accessType: 'store', filename: `${fileId}.zip`, ...landed });
  return fileId;
}
