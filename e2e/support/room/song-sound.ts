import { execFileSync } from 'node:child_process';
import type { SongPackage } from '../../../src/shared/songs/package/manifest';
import { type PlannedItem, plan } from '../../../src/shared/songs/plan/song-plan';

export const RATE = 48_000;
const WINDOW_SEC = 0.1;

/** The files of a song's mix, all at once and in one channel. */
export function mixOf(files: readonly string[]): Float32Array {
  const inputs = files.flatMap((file) => ['-i', file]);
  const mono = `amix=inputs=${files.length}:normalize=0,pan=mono|c0=0.5*c0+0.5*c1`;
  const wanted = ['-filter_complex', mono, '-f', 'f32le', '-ar', String(RATE), '-'];
  const bytes = execFileSync('ffmpeg', ['-v', 'error', ...inputs, ...wanted], { maxBuffer: 2 ** 30 });
  return new Float32Array(bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.length));
}

/** What a recording sounds like in an order of its sections, and the seconds at which it jumps. */
export function inOrder(mix: Float32Array, song: SongPackage, items: readonly PlannedItem[]) {
  const { entries } = plan(song, items, mix.length / RATE);
  const frames = (sec: number) => Math.round(sec * RATE);
  const sound = new Float32Array(frames(entries.reduce((total, { durationSec }) => total + durationSec, 0)));
  for (const { recordingStartSec, planStartSec, durationSec } of entries) {
    const start = frames(recordingStartSec);
    sound.set(
      mix.subarray(start, start + frames(durationSec)).subarray(0, sound.length - frames(planStartSec)),
      frames(planStartSec),
    );
  }
  const jumps = entries.filter(({ recordingStartSec }, index) => {
    const before = entries[index - 1];
    return before && Math.abs(before.recordingStartSec + before.durationSec - recordingStartSec) > 0.001;
  });
  return { sound, jumpsAtSec: jumps.map(({ planStartSec }) => planStartSec) };
}

/** The frame of `heard` on which `sound` begins, near to a frame; its first second decides. */
export function beginningOf(sound: Float32Array, heard: Float32Array, near: number): number {
  let best = { at: near, power: Number.POSITIVE_INFINITY };
  for (let at = near - RATE / 20; at < near + RATE / 20; at += 1) {
    let power = 0;
    for (let frame = 0; frame < RATE && power < best.power; frame += 1) {
      power += ((heard[at + frame] ?? 0) - (sound[frame] ?? 0)) ** 2;
    }
    if (power < best.power) best = { at, power };
  }
  return best.at;
}

/** The seconds in which two sounds differ by more than codecs do. */
export function differingSec(sound: Float32Array, heard: Float32Array): number[] {
  const size = WINDOW_SEC * RATE;
  const differing: number[] = [];
  for (let from = 0; from + size <= Math.min(sound.length, heard.length); from += size) {
    const [expected, played] = [sound.subarray(from, from + size), heard.subarray(from, from + size)];
    const off = levelOf(played.map((sample, at) => sample - (expected[at] ?? 0)));
    if (off > 0.001 + 0.1 * levelOf(expected)) differing.push(from / RATE);
  }
  return differing;
}

/** The level of the quietest fiftieth of a second. */
export function quietestOf(samples: Float32Array): number {
  const size = RATE / 50;
  const parts = Array.from({ length: Math.floor(samples.length / size) }, (_, at) => at * size);
  return Math.min(...parts.map((from) => levelOf(samples.subarray(from, from + size))));
}

function levelOf(samples: Float32Array): number {
  return Math.sqrt(samples.reduce((power, sample) => power + sample ** 2, 0) / samples.length);
}

/** The frames on which a sound sets in after silence. */
export function onsetsOf(samples: Float32Array): number[] {
  const onsets: number[] = [];
  let quiet = RATE;
  for (const [frame, sample] of samples.entries()) {
    if (Math.abs(sample) < 0.02) quiet += 1;
    else {
      if (quiet > RATE / 40) onsets.push(frame);
      quiet = 0;
    }
  }
  return onsets;
}

/** By how many semitones a sound is higher than another, from how strong each of the twelve notes is in them. */
export function semitonesBetween(sound: Float32Array, heard: Float32Array): number {
  const [notes, heardNotes] = [notesOf(sound), notesOf(heard)];
  const likeness = (up: number) =>
    notes.reduce((sum, power, note) => sum + power * (heardNotes[(note + up) % 12] ?? 0), 0);
  const shifts = Array.from({ length: 12 }, (_, up) => up);
  return shifts.sort((one, other) => likeness(other) - likeness(one))[0] ?? 0;
}

function notesOf(samples: Float32Array): number[] {
  const notes = new Array<number>(12).fill(0);
  const size = RATE / 4;
  for (let from = 0; from + size <= samples.length; from += size) {
    const part = samples.subarray(from, from + size);
    for (let midi = 48; midi < 84; midi += 1) {
      const step = (2 * Math.PI * 440 * 2 ** ((midi - 69) / 12)) / RATE;
      let [cosine, sine] = [0, 0];
      for (const [at, sample] of part.entries()) {
        cosine += sample * Math.cos(step * at);
        sine += sample * Math.sin(step * at);
      }
      notes[midi % 12] = (notes[midi % 12] ?? 0) + Math.hypot(cosine, sine);
    }
  }
  const mean = notes.reduce((sum, power) => sum + power, 0) / 12;
  return notes.map((power) => power - mean);
}
