/*
 * Loads a real page with a steady sound, a video and four small drawings, three of which the
 * server hands over late. One test jumps through three slides while the page's presented colours
 * are gathered for the whole run and the sound is measured separately for each jump. A picture or
 * music that changes ahead of its late slide then leaves an extra colour or a wrong stretch of
 * sound behind.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { makeColourVideo, makeSteadySound } from '../testing/media-fixtures';
import { type Colour, presentedColours } from '../testing/presented-colours';
import { openRealPage, type RealPage } from '../testing/real-page';

/** Long enough to be seen and heard, if anything changes before its slide. */
const SLIDE_TAKES_MS = 200;

let real: RealPage<typeof import('./testing/pushed-show')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/pushed-show.ts', import.meta.url));
  await makeSteadySound(join(real.folder, 'steady.wav'), { value: 0.4, seconds: 20 });
  await makeColourVideo(join(real.folder, 'green.mp4'), { colour: 'lime', seconds: 20 });
  await Promise.all([
    draw('red', 'red'),
    draw('blue-veil', 'blue', 0.5),
    draw('white-veil', 'white', 0.5),
    draw('white', 'white'),
  ]);
  // The red drawing and the green video aren't held back. A backdrop that didn't wait for its
  // slide would thus be seen alone, and red would add a step '4,0,0'.
  for (const name of ['white', 'white-veil', 'blue-veil']) {
    await real.page.route(`**/${name}.svg`, async (route) => {
      await new Promise((resolve) => setTimeout(resolve, SLIDE_TAKES_MS));
      await route.continue();
    });
  }
});
afterAll(() => real.close());

/**
 * Needs `real.folder`, so the page must be open first. An opacity of 0.5 lets half of the backdrop
 * through, which tells slide and backdrop apart in one colour.
 */
function draw(name: string, fill: string, opacity = 1) {
  const rect = `<rect width="16" height="9" fill="${fill}" opacity="${opacity}"/>`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="16" height="9">${rect}</svg>`;
  return writeFile(join(real.folder, `${name}.svg`), svg);
}

it('changes a slideshow’s picture and music in the same frame as its slide, however long the slide takes', async () => {
  const show = await real.module.evaluateHandle(({ openPushedShow }) => openPushedShow());
  const heard: { readonly inFullSec: number; readonly elseSec: number }[] = [];
  const colours = await presentedColours(real.page, [640, 360], async () => {
    for (const jump of ['into a slideshow', 'to another', 'out of it'] as const) {
      const sound = await real.module.evaluate(
        async ({ picture, inSlideshow }, { show, jump }) => {
          const slide = {
            'into a slideshow': picture('blue-veil', inSlideshow('red', 'image', 'red.svg')),
            'to another': picture('white-veil', inSlideshow('green', 'video', 'green.mp4')),
            'out of it': picture('white'),
          }[jump];
          // Listening begins before the jump, so the wait for the late slide counts in what was
          // heard.
          const stopListening = await show.listen();
          show.jump(slide, jump === 'out of it' ? 0.5 : 1);
          await show.shows(slide);
          return stopListening();
        },
        { show, jump },
      );
      heard.push(sound);
    }
  });
  // Half blue over red gives about 128, 0, 128, and 128 / 64 rounds to 2; half white over lime
  // gives 128, 255, 128, hence '2,4,2'.
  const [purple, paleGreen] = ['2,0,2', '2,4,2'];
  expect(stepsOf(colours)).toEqual(['0,0,0', purple, paleGreen, '4,4,4']);
  const [into, toAnother, outOfIt] = heard;
  expect(into?.elseSec).toBeGreaterThan(0.15);
  expect(toAnother?.elseSec).toBeLessThan(0.02);
  expect(outOfIt?.inFullSec).toBeGreaterThan(0.15);
});

/** The colours one after the other, each once, in quarters of the full light. */
function stepsOf(colours: readonly Colour[]): string[] {
  const names = colours.map((colour) => colour.map((light) => Math.round(light / 64)).join());
  // Drops a name only if it equals the one just before it, so a colour that comes back later
  // counts as a step again and fails the test.
  return names.filter((name, at) => name !== names[at - 1]);
}
