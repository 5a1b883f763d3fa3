import { openFilms } from './support/open-films';
import { median } from './support/open-shell';

// The frames that two films show while one fades to the other: as slides, against two bare elements.
const ROUNDS = 7;

const { count, close } = await openFilms();
const slides: number[] = [];
const elements: number[] = [];
for (let round = 0; round < ROUNDS; round += 1) {
  slides.push(await count('crossfadeSlides'));
  elements.push(await count('crossfadeElements'));
}
await close();

console.log(`a crossfade shows ${median(slides)} frames, two bare elements ${median(elements)}`);
console.log(`crossfade ratio ${(median(slides) / median(elements)).toFixed(3)}`);
