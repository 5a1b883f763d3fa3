import { pathToFileURL } from 'node:url';
import { openRealPage } from '../src/engine/testing/real-page';

// The mean share of the audio thread's time that a song on 16 channels takes with its key moved by two semitones. The
// shifting itself has threads of its own.
const ROUNDS = 20;

const page = await openRealPage<{ songLoadOf(semitones: number): Promise<number> }>(
  pathToFileURL('src/engine/song/testing/song-load.ts'),
);

// The quickest round, which the machine's other work held up least.
let share = Number.POSITIVE_INFINITY;
for (let round = 0; round < ROUNDS; round += 1) {
  share = Math.min(share, await page.module.evaluate(({ songLoadOf }) => songLoadOf(2)));
}
await page.close();

console.log(`song ratio ${share.toFixed(3)}`);
