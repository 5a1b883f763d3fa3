import { openFilms } from './support/open-films';
import { median } from './support/open-shell';

// How many display frames it takes to cut to a film that was told ahead.
const ROUNDS = 15;

const { count, close } = await openFilms();
const frames: number[] = [];
for (let round = 0; round < ROUNDS; round += 1) frames.push(await count('framesToCut'));
await close();

console.log(`cut ratio ${median(frames)}`);
