/*
 * Renders one performance to a stereo WAV file in two steps: fluidsynth plays a temporary MIDI
 * file into raw sound, then ffmpeg sets its level, length and tone. recordPart derives the
 * performance and level from a song, while record accepts any performance.
 */
import { rm, writeFile } from 'node:fs/promises';
import { ffmpeg, run } from '../../programs';
import type { Part } from '../playing/band';
import { midiOf } from '../playing/midi';
import { type Performance, perform } from '../playing/perform';
import type { Song } from '../score';

const SOUND_FONT = '/usr/share/sounds/sf2/FluidR3_GM.sf2';
export const RATE = 48_000;
const FADE_SEC = 1.2;

/** One room for the whole band. */
const SETTINGS = {
  'synth.reverb.room-size': 0.68,
  'synth.reverb.damp': 0.4,
  'synth.reverb.width': 0.9,
  'synth.reverb.level': 0.75,
  'synth.chorus.active': 0,
  'synth.polyphony': 256,
};

/** Plays one part of a song into a WAV file as long as the song. */
export function recordPart(song: Song, part: Part, path: string, signal: AbortSignal): Promise<void> {
  // A part without a level of its own plays at 0 dB, unchanged.
  return record(perform(song, part), { level: song.score.levels?.[part] ?? 0, seconds: song.seconds }, path, signal);
}

export async function record(
  performance: Performance,
  { level, seconds }: { level: number; seconds: number },
  path: string,
  signal: AbortSignal,
): Promise<void> {
  const [notes, sound] = [`${path}.mid`, `${path}.raw`];
  const settings = Object.entries(SETTINGS).flatMap(([name, value]) => ['-o', `${name}=${value}`]);
  const output = ['-F', sound, '-T', 'raw', '-O', 's16', '-E', 'little', '-r', RATE, '-g', 0.5];
  const { lowCut, tone = [], ceiling } = performance.player;
  // The filters run in this order: padding and trimming fix the exact length before the fade is
  // placed at its end, and the limiter comes last so that it also catches what the equalizers
  // raise.
  const filters = [
    `volume=${level}dB`,
    `apad,atrim=end_sample=${Math.round(seconds * RATE)}`,
    `afade=t=out:st=${seconds - FADE_SEC}:d=${FADE_SEC}`,
    `highpass=f=${lowCut}`,
    ...tone.map(([hertz, gain]) => `equalizer=f=${hertz}:t=q:w=1:g=${gain}`),
    ...(ceiling ? [limit(ceiling)] : []),
  ];
  try {
    await writeFile(notes, midiOf(performance, seconds));
    await run('fluidsynth', ['-niq', ...output, ...settings, SOUND_FONT, notes], signal);
    // Raw sound has no header, so format, rate and channels are stated again and must agree with
    // what fluidsynth was told to write.
    const input = ['-f', 's16le', '-ar', RATE, '-ac', 2, '-i', sound];
    await ffmpeg([...input, '-af', filters.join(','), '-f', 'wav', path], signal);
  } finally {
    // With force, a file that was never made raises no error here that would hide the first one.
    await Promise.all([notes, sound].map((file) => rm(file, { force: true })));
  }
}

/** Turns down, just ahead of it, whatever would rise above the ceiling. */
export const limit = (ceiling: number): string => `alimiter=limit=${ceiling}:attack=4:release=90:level=0:latency=1`;
