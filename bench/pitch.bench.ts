import { pathToFileURL } from 'node:url';
import { openRealPage } from '../src/engine/testing/real-page';

// The share of the audio thread's time that a stereo slide takes whose key is moved by two semitones, beyond a plain one.
const ROUNDS = 20;

const page = await openRealPage<{ loadOf(semitones: number): Promise<number> }>(
  pathToFileURL('src/engine/pitch/testing/pitch-load.ts'),
);
const load = (semitones: number) => page.module.evaluate(({ loadOf }, moved) => loadOf(moved), semitones);

// The quickest round of each, which the machine's other work held up least.
let moved = Number.POSITIVE_INFINITY;
let plain = Number.POSITIVE_INFINITY;
for (let round = 0; round < ROUNDS; round += 1) {
  moved = Math.min(moved, await load(2));
  plain = Math.min(plain, await load(0));
}
await page.close();

console.log(`a second of sound: moved ${(moved * 1000).toFixed(1)} ms, plain ${(plain * 1000).toFixed(1)} ms`);
console.log(`pitch ratio ${(moved - plain).toFixed(3)}`);
