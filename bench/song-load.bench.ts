import { execFileSync } from 'node:child_process';
import { copyFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { openRealPage } from '../src/engine/testing/real-page';

// The time from opening a song of 12 stems, five minutes each, to its first sound, against reading the same files once.
const ROUNDS = 10;

interface SongStart {
  startSong(files: readonly string[]): Promise<number>;
  readFiles(files: readonly string[]): Promise<number>;
}

const page = await openRealPage<SongStart>(pathToFileURL('src/engine/song/testing/song-start.ts'));
const files = Array.from({ length: 12 }, (_, stem) => `stem-${stem}.m4a`);
const noise = ['-f', 'lavfi', '-i', 'anoisesrc=r=44100:d=300:a=0.3', '-ac', '2', '-b:a', '192k'];
const first = join(page.folder, 'noise.m4a');
execFileSync('ffmpeg', ['-v', 'error', ...noise, first]);
for (const file of files) await copyFile(first, join(page.folder, file));

// The quickest round of each, which the machine's other work held up least.
let started = Number.POSITIVE_INFINITY;
let read = Number.POSITIVE_INFINITY;
for (let round = 0; round < ROUNDS; round += 1) {
  started = Math.min(started, await page.module.evaluate(({ startSong }, stems) => startSong(stems), files));
  read = Math.min(read, await page.module.evaluate(({ readFiles }, stems) => readFiles(stems), files));
}
await page.close();

console.log(`first sound after ${started.toFixed(0)} ms, all files read in ${read.toFixed(0)} ms`);
console.log(`song-load ratio ${(started / read).toFixed(2)}`);
