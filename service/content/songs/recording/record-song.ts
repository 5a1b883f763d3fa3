/*
 * Records songs by rendering the parts to temporary WAV files and mixing those into AAC files.
 * withParts owns the WAV files: it makes them in parallel, lends them to a callback and removes
 * them once the callback's promise has settled successfully. recordSong uses them for a folder of
 * sums, single parts, mix and cues, recordMix for one file.
 */
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { ffmpeg } from '../../programs';
import { PARTS, type Part } from '../playing/band';
import { partsOf, type Song } from '../score';
import { recordCues } from './record-cues';
import { limit, RATE, recordPart } from './record-part';

/** The sums are turned down together, so that none of them clips. */
export const SUM_GAIN = 0.7;

/**
 * The keys become file names in the song's folder.
 */
export const SUMS = {
  'sum-vocals': ['lead', 'choir'],
  'sum-drums': ['drums'],
  'sum-pitched': ['piano', 'guitar', 'strings', 'organ', 'pad', 'bass'],
} as const satisfies Readonly<Record<string, readonly Part[]>>;

/** Files of a recorded song that are no parts. */
export const MIX = 'mix';
export const CUES = 'cues';

/** Records a song into a folder: each part, the sums, the mix and the cue track, all equally long. */
export async function recordSong(song: Song, folder: string, signal: AbortSignal): Promise<void> {
  const fileOf = (name: string) => join(folder, `${name}.m4a`);
  const cues = join(folder, 'cues.raw');
  await mkdir(folder, { recursive: true });
  await withParts(song, partsOf(song.score), folder, signal, async (recorded) => {
    // Parts that this song does not have are left out, so a sum holds only what was recorded.
    const only = (parts: readonly Part[]) => parts.flatMap((part) => recorded.get(part) ?? []);
    const sums = Object.entries(SUMS).map(([name, parts]) =>
      mix(only(parts), fileOf(name), `volume=${SUM_GAIN}`, signal),
    );
    const parts = [...recorded].map(([part, path]) => mix([path], fileOf(part), 'anull', signal));
    await recordCues(song, cues, signal);
    await ffmpeg(['-f', 's16le', '-ar', RATE, '-ac', 1, '-i', cues, ...AAC, fileOf(CUES)], signal);
    // The sums and parts were started above but must be awaited inside this callback, because
    // withParts deletes their inputs as soon as it returns. The mix is made from the parts
    // themselves, not from the lowered sums.
    await Promise.all([...sums, ...parts, mix(only(PARTS), fileOf(MIX), limit(0.8), signal)]);
  });
  await rm(cues);
}

/** Records some parts of a song into one file. */
export async function recordMix(song: Song, parts: readonly Part[], path: string, signal: AbortSignal): Promise<void> {
  const folder = `${path}.parts`;
  await mkdir(folder, { recursive: true });
  await withParts(song, parts, folder, signal, (recorded) => mix([...recorded.values()], path, limit(0.8), signal));
  await rm(folder, { recursive: true });
}

/**
 * The callback must return a promise that lasts until it has finished reading the files.
 */
async function withParts(
  song: Song,
  parts: readonly Part[],
  folder: string,
  signal: AbortSignal,
  use: (recorded: ReadonlyMap<Part, string>) => Promise<unknown>,
): Promise<void> {
  const recorded = new Map(parts.map((part) => [part, join(folder, `${part}.wav`)]));
  await Promise.all([...recorded].map(([part, path]) => recordPart(song, part, path, signal)));
  await use(recorded);
  await Promise.all([...recorded.values()].map((path) => rm(path)));
}

/**
 * The faststart flag puts the index at the front of the file, so playing can begin before all of
 * it has arrived.
 */
export const AAC = ['-c:a', 'aac', '-b:a', '128k', '-movflags', '+faststart', '-f', 'mp4'];

async function mix(from: readonly string[], to: string, filter: string, signal: AbortSignal): Promise<void> {
  const inputs = from.flatMap((path) => ['-i', path]);
  // Without normalize=0, amix would scale the inputs down by their number and the levels set for
  // each part would be lost.
  const sum = `amix=inputs=${from.length}:normalize=0,${filter}`;
  await ffmpeg([...inputs, '-filter_complex', sum, ...AAC, to], signal);
}
