import type { SongMix } from '../../../shared/playback/song-on-air';
import { type LoadedStem, stemsFor } from '../../../shared/songs/mix/mix-files';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { type ByteSource, StemFileError } from '../../../shared/stem-audio/byte-source';
import { openStemFile } from './open-stem-file';
import type { StemFile } from './stem-file';

/** Everything that a mix plays, open. */
export interface MixFiles {
  readonly stems: readonly LoadedStem[];
  /** One a stem, in the same order. */
  readonly files: readonly StemFile[];
  /** The sample rate of them all. */
  readonly rate: number;
}

/**
 * Opens every stem of a mix, or none: what played before may go on until all of the new set is there. `open` answers the
 * bytes of a file of the package.
 */
export async function openMixFiles(
  song: SongPackage,
  on: SongMix,
  open: (file: string) => Promise<ByteSource>,
): Promise<MixFiles> {
  const stems = stemsFor(song, on);
  if (stems.length === 0) throw new StemFileError(`${song.id} has no stems to play on the ${on} mix`);

  const files = await openAll(
    stems.map(
      ({ file }) =>
        async () =>
          openStemFile(await open(file)),
    ),
  );
  const rate = files[0]?.sampleRate ?? 0;
  if (files.some(({ sampleRate }) => sampleRate !== rate)) {
    closeAll(files);
    throw new StemFileError(`${song.id}'s stems are not all at one rate`);
  }
  return { stems, files, rate };
}

export function closeMixFiles({ files }: MixFiles): void {
  closeAll(files);
}

/** Opens all at once. When any fails, the others are closed and the first failure in the list's order is passed on. */
export async function openAll<File extends { close(): void }>(
  opens: readonly (() => Promise<File>)[],
): Promise<File[]> {
  const settled = await Promise.allSettled(opens.map((open) => open()));
  const files = settled.flatMap((result) => (result.status === 'fulfilled' ? [result.value] : []));
  const failed = settled.find((result) => result.status === 'rejected');
  if (!failed) return files;
  closeAll(files);
  throw failed.reason;
}

function closeAll(files: readonly { close(): void }[]): void {
  for (const file of files) file.close();
}
