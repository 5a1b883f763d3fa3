/*
 * Draws a song's words in a real browser page and reads back what only layout and animation can
 * tell: places, computed opacity and running fades. Each test opens its own stage inside
 * `evaluate`, moves it to moments of the plan and returns plain values, which are compared outside
 * the page. Tests that wait for a fade let one more task pass after its promise, because the old
 * element is removed in a finish handler.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { fullBandSong } from '../../shared/songs/package/fixtures/full-band';
import { openRealPage, type RealPage } from '../testing/real-page';

let real: RealPage<typeof import('./testing/lyric-stage')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/lyric-stage.ts', import.meta.url));
});
afterAll(() => real.close());

/** Intro 0 to 8, Verse 1 to 28, Chorus to 38. */
const song = { song: fullBandSong, order: ['intro', 'verse-1', 'chorus'] };

it('fills the stage with words in the same picture at any size', async () => {
  const shapes = await real.module.evaluate(async ({ openLyricStage }, song) => {
    const stage = openLyricStage({ ...song, size: [1920, 1080] });
    stage.draw(30);
    await document.fonts.load('600 1em Inter');
    // The layer waits for the face itself and then draws again; one more task lets that happen
    // before anything is measured.
    await new Promise((resolve) => setTimeout(resolve));
    return [1920, 640, 308].map((width) => {
      stage.resize(width, (width * 9) / 16);
      const rows = [...stage.host.querySelectorAll('.qx-lyric-main .qx-lyric-line')];
      return rows.flatMap((row) => {
        const { top, height } = row.getBoundingClientRect();
        const words = row.firstElementChild?.getBoundingClientRect() ?? new DOMRect();
        // Percent of the stage's width, so that the three sizes can be compared with each other.
        return [words.left, words.right, top, height].map((length) => (100 * length) / width);
      });
    });
  }, song);
  const [large = [], ...smaller] = shapes;
  // Each row gives four numbers, so index 6 is the second row's top. Equal margins left and right
  // add up to 100. The space above the first row equals that below the second when the other sum
  // is 56.25, the height of a 16:9 stage.
  const [left = 0, right = 0, top = 0, height = 0, , , secondTop = 0] = large;
  expect([left + right, top + secondTop + height]).toEqual([expect.closeTo(100, 0), expect.closeTo(56.25, 0)]);
  // The widest row may take 84 percent, which leaves 8 on each side. With no digits, `closeTo`
  // accepts less than 0.5 either way.
  expect([left, height]).toEqual([expect.closeTo(8, 0), expect.closeTo(7.4, 0)]);
  for (const shape of smaller) expect(shape).toEqual(large.map((length) => expect.closeTo(length, 0)));
});

it('fades one page into the next, and leaves alone what stays', async () => {
  const told = await real.module.evaluate(async ({ openLyricStage }, song) => {
    const { host, layer, draw } = openLyricStage(song);
    const pages = () => [...host.querySelectorAll('.qx-lyric-page')].map((page) => page.textContent?.slice(0, 5));
    const fades = () => host.getAnimations({ subtree: true }).length;
    draw(9);
    await document.fonts.load('600 1em Inter');
    await new Promise((resolve) => setTimeout(resolve));
    const first = [pages(), fades()];
    const page = host.querySelector('.qx-lyric-page');
    // Still on the first page, so its key is unchanged and the element must be the very same.
    draw(10);
    const same = page === host.querySelector('.qx-lyric-page');
    draw(18);
    // The leaving page stays in the document until its fade ends, so there are two pages and two
    // animations.
    const turning = [pages(), fades()];
    await Promise.all(host.getAnimations({ subtree: true }).map(({ finished }) => finished));
    await new Promise((resolve) => setTimeout(resolve));
    const turned = pages();
    layer.dispose();
    return { first, same, turning, turned, left: host.childElementCount };
  }, song);
  expect(told).toEqual({
    first: [['Every'], 0],
    same: true,
    turning: [['Every', 'And t'], 2],
    turned: ['And t'],
    left: 0,
  });
});

it('keeps a pinned page up until it is let go, and follows the song while it plays', async () => {
  const told = await real.module.evaluate(async ({ openLyricStage }, song) => {
    const { host, layer, draw, sourceAt } = openLyricStage(song);
    // A leaving block stays in the document before the new one, so the last is the one that
    // counts.
    const last = () => [...host.querySelectorAll('.qx-lyric-main')].at(-1)?.textContent?.slice(0, 10);
    const pinned = { id: 'chorus-0', sectionId: 'chorus', lineIndices: [0], isInstrumental: false };
    draw(2);
    const shown = [last()];
    layer.pin(pinned);
    shown.push(last());
    draw(9);
    shown.push(last());
    // Letting go draws the last source again, the one at 9 seconds, without a new call to `draw`.
    layer.pin(null);
    shown.push(last());

    const source = { ...sourceAt(9) };
    layer.start(source);
    // The layer keeps this very object and reads it at its next look, so changing it in place
    // moves the song. The wait of 100 ms is longer than the 45 ms between looks.
    Object.assign(source, sourceAt(18));
    await new Promise((resolve) => setTimeout(resolve, 100));
    shown.push(last());
    layer.stop();
    Object.assign(source, sourceAt(30));
    await new Promise((resolve) => setTimeout(resolve, 100));
    shown.push(last());
    return shown;
  }, song);
  expect(told).toEqual(['Morning Ha', 'We will ho', 'We will ho', 'Every colo', 'And the qu', 'And the qu']);
});

it('lifts the cue over the credits, and shows the credits at both ends of the song', async () => {
  const told = await real.module.evaluate(({ openLyricStage }, song) => {
    const credits = { logoSrc: null, licenceLine: 'CCLI # 123' };
    const { host, draw } = openLyricStage({ ...song, order: ['tag', 'chorus'], size: [1920, 1080], credits });
    const read = (planSec: number) => {
      draw(planSec);
      // The layer itself only sets a custom property, so the opacity has to be read as computed.
      const shown = host.querySelector('.qx-lyric-credits');
      const cue = host.querySelector('.qx-lyric-cue')?.getBoundingClientRect();
      return [Number(shown && getComputedStyle(shown).opacity), cue && Math.round(1080 - cue.bottom)];
    };
    return {
      early: read(1),
      later: read(2.4),
      fading: read(3.5),
      text: host.querySelector('.qx-lyric-credits')?.textContent,
    };
  }, song);
  // The cue's lift follows the credits' opacity: 43.2 + 99.6 = 142.8 rounds to 143 px at full
  // strength, and half the lift at 3.5 seconds gives 43.2 + 49.8 = 93. `textContent` joins the
  // licence and the details without a space.
  expect(told).toEqual({
    early: [1, Math.round(43.2 + 99.6)],
    later: [1, Math.round(43.2 + 99.6)],
    fading: [0.5, Math.round(43.2 + 99.6 / 2)],
    text: 'CCLI # 123CCLI Song # 1234567\n© 2024 A. Writer',
  });
});

it('turns the musicians’ pages: the next one moves up as the last one leaves', async () => {
  const told = await real.module.evaluate(async ({ openLyricStage }, song) => {
    const { host, draw } = openLyricStage({ ...song, chords: 'corner', musiciansView: 'pageTurn' });
    const pages = () =>
      [...host.querySelectorAll<HTMLElement>('.qx-panel-page')].map((page) => {
        const { opacity } = getComputedStyle(page);
        return `${page.dataset.page} ${Number(opacity).toFixed(1)}`;
      });
    draw(12.5);
    const waiting = pages();
    const before = host.querySelectorAll('.qx-panel-page')[1]?.getBoundingClientRect().top ?? 0;
    draw(17.5);
    const turning = pages();
    // The waiting page is second before the turn and first after it. Its move has to start where
    // it stood, so the difference is nearly 0.
    const jump = (host.querySelector('.qx-panel-page')?.getBoundingClientRect().top ?? 0) - before;
    await Promise.all(host.getAnimations({ subtree: true }).map(({ finished }) => finished));
    await new Promise((resolve) => setTimeout(resolve));
    const turned = pages();
    // While a pad holds, the scene has no panel, and the layer clears the one that was up.
    draw(12.5, { isHoldingPad: true });
    return { waiting, turning, jump, turned, held: host.querySelectorAll('.qx-corner-panel').length };
  }, song);
  expect(told).toEqual({
    waiting: ['verse-1-0 1.0', 'verse-1-2 0.5'],
    turning: ['verse-1-2 0.5', 'verse-1-0 1.0'],
    jump: expect.closeTo(0, 0),
    turned: ['verse-1-2 1.0'],
    held: 0,
  });
});

it('scrolls the line being sung to a third of the panel', async () => {
  const places = await real.module.evaluate(({ openLyricStage }, song) => {
    const { host, draw } = openLyricStage({ ...song, chords: 'corner', musiciansView: 'scrolling' });
    // Verse 1 begins at 8 and its lines start 0, 4 and 10 seconds into it, so each moment is the
    // beginning of a line.
    return [8, 12, 18].map((planSec) => {
      draw(planSec);
      const view = host.querySelector('.qx-panel-view')?.getBoundingClientRect() ?? new DOMRect();
      const line = host.querySelector('.qx-panel-now');
      // Read right after drawing, as a share of the panel's height; two digits accept less than
      // 0.005 either way.
      return [
        line?.querySelector('.qx-lyric-word')?.textContent?.slice(0, 5),
        ((line?.getBoundingClientRect().top ?? 0) - view.top) / view.height,
      ];
    });
  }, song);
  expect(places).toEqual([
    ['Every', expect.closeTo(1 / 3, 2)],
    ['Rests', expect.closeTo(1 / 3, 2)],
    ['And t', expect.closeTo(1 / 3, 2)],
  ]);
});
