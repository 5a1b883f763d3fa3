import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { makeColourVideo, makeSteadySound } from '../testing/media-fixtures';
import { presentedFrames } from '../testing/presented-colours';
import { openRealPage, type RealPage } from '../testing/real-page';

/** Long enough to be seen and heard, if anything changes before its slide. */
const SLIDE_TAKES_MS = 200;
/** A wrong picture or a gap in the music this short passes for part of the change. */
const NOTICED_MS = 100;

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
  for (const name of ['white', 'white-veil', 'blue-veil']) {
    await real.page.route(`**/${name}.svg`, async (route) => {
      await new Promise((resolve) => setTimeout(resolve, SLIDE_TAKES_MS));
      await route.continue();
    });
  }
});
afterAll(() => real.close());

function draw(name: string, fill: string, opacity = 1) {
  const rect = `<rect width="16" height="9" fill="${fill}" opacity="${opacity}"/>`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="16" height="9">${rect}</svg>`;
  return writeFile(join(real.folder, `${name}.svg`), svg);
}

it('changes a slideshow’s picture and music together with its slide, however long the slide takes', async () => {
  const show = await real.module.evaluateHandle(({ openPushedShow }) => openPushedShow());
  const looks: string[][] = [];
  const heard: { readonly inFullSec: number; readonly elseSec: number }[] = [];
  const frames = await presentedFrames(real.page, [640, 360], async () => {
    for (const jump of ['into a slideshow', 'to another', 'out of it'] as const) {
      const told = await real.module.evaluate(
        async ({ picture, inSlideshow }, { show, jump }) => {
          const slide = {
            'into a slideshow': picture('blue-veil', inSlideshow('red', 'image', 'red.svg')),
            'to another': picture('white-veil', inSlideshow('green', 'video', 'green.mp4')),
            'out of it': picture('white'),
          }[jump];
          const stopListening = await show.listen();
          const stopWatching = show.watch();
          show.jump(slide, jump === 'out of it' ? 0.5 : 1);
          await show.shows(slide);
          return { looks: stopWatching(), sound: await stopListening() };
        },
        { show, jump },
      );
      looks.push(told.looks);
      heard.push(told.sound);
    }
  });
  // In the page's own frames, both change at once: no other load on the computer reaches these.
  expect(looks).toEqual([
    ['', 'blue-veil over red'],
    ['blue-veil over red', 'white-veil over green'],
    ['white-veil over green', 'white'],
  ]);
  const [purple, paleGreen] = ['2,0,2', '2,4,2'];
  expect(noticedSteps(frames)).toEqual(['0,0,0', purple, paleGreen, '4,4,4']);
  const [into, toAnother, outOfIt] = heard;
  expect(into?.elseSec).toBeGreaterThan(0.15);
  expect(toAnother?.elseSec).toBeLessThan(NOTICED_MS / 1000);
  expect(outOfIt?.inFullSec).toBeGreaterThan(0.15);
});

/**
 * The colours one after the other, each once, in quarters of the full light. On a busy computer a frame may lack for a
 * moment what is still on its way to the screen, and the first ones may be older than the stage.
 */
function noticedSteps(frames: Awaited<ReturnType<typeof presentedFrames>>): string[] {
  const runs: { name: string; shownMs: number }[] = [];
  for (const { colour, shownMs } of frames) {
    const name = colour.map((light) => Math.round(light / 64)).join();
    const last = runs.at(-1);
    if (last?.name === name) last.shownMs += shownMs;
    else runs.push({ name, shownMs });
  }
  const onStage = runs.slice(runs.findIndex(({ name }) => name === '0,0,0'));
  const names = onStage.filter(({ shownMs }) => shownMs >= NOTICED_MS).map(({ name }) => name);
  return names.filter((name, at) => name !== names[at - 1]);
}
