/*
 * Drives a crossfade stack inside a real browser page and compares what it does with fixed
 * numbers. The bodies given to `real.module.evaluate` run in the page, so they reach the helpers
 * through the module handed to them and pass back plain results, while `evaluateHandle` keeps live
 * objects for later steps. Order and state are checked on hand-driven frames, sound by recording
 * the bus both slides play into, and the picture by sampling the colours shown at one point. The
 * page is shared and keeps what earlier tests left in its body, so the tests that sample colours
 * empty it first.
 */
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { makeColourVideo, makeSteadySound } from '../testing/media-fixtures';
import { presentedColours } from '../testing/presented-colours';
import { openRealPage, type RealPage } from '../testing/real-page';

let real: RealPage<typeof import('./testing/stage')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/stage.ts', import.meta.url));
  // The value 0.4 comes back as the full level in the sound tests below, so the two must change
  // together.
  await makeSteadySound(join(real.folder, 'steady.wav'), { value: 0.4, seconds: 10 });
  await makeColourVideo(join(real.folder, 'lime.mp4'), { colour: 'lime', seconds: 5 });
});
afterAll(() => real.close());

describe('a crossfade', () => {
  it('moves both slides, takes the slider at once, and swaps the slots', async () => {
    const seen = await real.module.evaluate(async (stage) => {
      const frames = stage.createManualFrames();
      const { stack, told, log } = stage.buildStack(frames.eachFrame);
      const asked: string[] = [];
      stack.prepareIncoming().append('old');
      // Not awaited: the cut settles after 50 ms of frames, and these frames stand still until
      // advanced. The slots are swapped at once, and the next `prepareIncoming` ends the cut.
      void stack.cutTo(stage.tellingFader('old', asked));
      // Both slots are held here because `outgoingSlot` names the other element once the crossfade
      // has landed.
      const leaving = stack.outgoingSlot;
      const arriving = stack.prepareIncoming();
      arriving.append('new');
      const look = () => [leaving.style.opacity, arriving.style.opacity].map(Number);
      const fades = { fadeInSec: 2, fadeOutSec: 1 };
      const landed = stack.crossfadeTo(stage.plainCrossfade(stage.tellingFader('new', asked), fades));
      const looks = [look()];
      // At 1.5 s of a 2 s fade the new slide stands at 1.5 / 2 = 0.75. The further 500 ms reach
      // the full 2 s, and that very frame lands the crossfade.
      frames.advance(1500);
      looks.push(look());
      const taken = stack.setLiveLevel(0.5);
      frames.advance(500);
      looks.push(look());
      await landed;
      return {
        asked,
        looks,
        taken,
        after: [stack.outgoingSlot === arriving, stack.stageElement.textContent, stack.isTransitioning],
        idle: stack.setLiveLevel(0.3),
        told,
        lines: log.lines,
      };
    });
    // The order in `asked` matters: both levels are set before any fade starts, and the new sound
    // is put to 0 before it rises. The old one waits 1 s, so that its 1 s fade ends together with
    // the 2 s fade in.
    expect(seen).toEqual({
      asked: [
        ...['old at 1', 'new at 1'],
        ...['new to 0 in 0 after 0', 'new to 1 in 2 after 0', 'old to 0 in 1 after 1'],
        ...['old at 0.5', 'new at 0.5'],
      ],
      // The opacity of the old slide and of the new one.
      looks: [
        [1, 0],
        [1, 0.75],
        [0, 1],
      ],
      taken: true,
      after: [true, 'new', false],
      idle: false,
      told: ['complete'],
      lines: [],
    });
  });

  it.each([
    ['lands when told to', 'finishCrossfade', 'new', 'engine.crossfade.finished-early', ['complete']],
    ['gives way to the slide on screen', 'cancelCrossfade', 'old', 'engine.crossfade.cancelled', []],
  ] as const)('%s', async (_, end, text, line, said) => {
    const seen = await real.module.evaluate(async (stage, end) => {
      const frames = stage.createManualFrames();
      const { stack, told, log } = stage.buildStack(frames.eachFrame);
      // With no crossfade running, either call must pass without a log line or a completion; the
      // single entry expected in `lines` would show one.
      stack[end]();
      const asked: string[] = [];
      stack.prepareIncoming().append('old');
      void stack.cutTo(stage.tellingFader('old', asked));
      stack.prepareIncoming().append('new');
      const fades = { fadeInSec: 1, fadeOutSec: 3 };
      const settled = stack.crossfadeTo(stage.plainCrossfade(stage.tellingFader('new', asked), fades));
      frames.advance(400);
      stack[end]();
      await settled;
      // Goes well past the length of the fade. Had the early end left its frames running, the
      // crossfade would land now, and `told` would hold one `complete` too many.
      frames.advance(5000);
      return {
        asked,
        text: stack.outgoingSlot.textContent,
        opacity: stack.outgoingSlot.style.opacity,
        stage: stack.stageElement.textContent,
        lines: log.lines.map(({ name }) => name),
        told,
      };
    }, end);
    // The slide that stays, new or old, is brought to full sound over the short soft edge rather
    // than in one step, which would click.
    expect(seen).toEqual({
      asked: expect.arrayContaining([`${text} to 1 in 0.01 after 0`]),
      ...{ text, opacity: '1', stage: text, lines: [line], told: said },
    });
  });

  it('fades a sound on while the page stands still', async () => {
    const { last, jump } = await real.module.evaluate(async (stage) => {
      const { stack } = stage.buildStack();
      const context = new AudioContext();
      const bus = new GainNode(context);
      const { fader } = await stage.playSteadySound(context, stack.prepareIncoming(), bus);
      // Silences the sound before the recording begins, so that the recording holds nothing but
      // the fade.
      fader.fadeTo(0, 0);
      await stage.wait(100);
      const arriving = await stage.recordSound(bus);
      const landed = stack.crossfadeTo(stage.plainCrossfade(fader, { fadeInSec: 1, fadeOutSec: 1 }));
      await stage.wait(200);
      const busyUntil = performance.now() + 500;
      // Blocks the page from about 200 ms to 700 ms of the 1 s fade, so no frame can run. A fade
      // moved by frames would stall and then leap by about half of 0.4, far over the 0.02 allowed.
      while (performance.now() < busyUntil);
      await landed;
      await stage.wait(100);
      return stage.summarise(await arriving.stop());
    });
    expect(last).toBeCloseTo(0.4, 3);
    expect(jump).toBeLessThan(0.02);
  });

  it('keeps the sum of both sounds steady while the session repeats its level, and silences both at once', async () => {
    const seen = await real.module.evaluate(async (stage) => {
      const { stack } = stage.buildStack();
      const context = new AudioContext();
      const bus = new GainNode(context);
      const play = async (slot: HTMLElement) => (await stage.playSteadySound(context, slot, bus)).fader;
      const fades = { fadeInSec: 1, fadeOutSec: 1 };

      void stack.cutTo(await play(stack.prepareIncoming()));
      const next = await play(stack.prepareIncoming());
      next.fadeTo(0, 0);
      await stage.wait(100);
      const crossing = await stage.recordSound(bus);
      // Repeats the unchanged level about twelve times during the fade of 1 s. Each push sets the
      // level of both faders and must leave their running fades alone.
      const pushes = setInterval(() => stack.setLiveLevel(1), 80);
      // Equal lengths make the two shares add up to one: a quarter of the way in, 0.1 from the new
      // sound and 0.3 from the old give 0.4.
      await stack.crossfadeTo(stage.plainCrossfade(next, fades));
      clearInterval(pushes);
      const crossed = stage.summarise(await crossing.stop());

      const last = await play(stack.prepareIncoming());
      const muting = await stage.recordSound(bus);
      void stack.crossfadeTo(stage.plainCrossfade(last, fades));
      await stage.wait(300);
      stack.setLiveLevel(0);
      await stage.wait(200);
      // Keeps just the tail, which lies after the level went to 0: at 48 kHz, 5000 samples are
      // about 104 ms of the 200 ms waited.
      return { crossed, muted: stage.summarise((await muting.stop()).slice(-5000)) };
    });
    // The audio thread may take one of the two a moment before the other.
    expect(seen.crossed.lowest).toBeGreaterThan(0.4 - 0.02);
    expect(seen.crossed.highest).toBeLessThan(0.4 + 0.02);
    expect(seen.muted).toMatchObject({ lowest: 0, highest: 0 });
  });
});

describe('the picture', () => {
  const middle = [320, 180] as const;

  it('never turns black, neither at a cut to a video decoded ahead nor in the crossfade after it', async () => {
    await real.page.evaluate(() => document.body.replaceChildren());
    const stage = await real.module.evaluateHandle(async ({ buildStack }) => {
      const { stack } = buildStack();
      const red = document.createElement('div');
      red.style.background = 'red';
      stack.outgoingSlot.append(red);
      const ahead = document.createElement('div');
      ahead.className = 'qx-slot';
      const video = document.createElement('video');
      video.muted = true;
      video.src = '/lime.mp4';
      ahead.append(video);
      stack.preload(ahead);
      // The cut must not start before the video is decoded, or a black frame would tell of loading
      // and not of the cut.
      await new Promise((resolve) => video.addEventListener('canplaythrough', resolve));
      return { stack, ahead, video };
    });

    const colours = await presentedColours(real.page, middle, async () => {
      await real.page.waitForTimeout(100);
      await stage.evaluate(({ stack, ahead, video }) => {
        stack.prepareIncoming().append(ahead);
        void video.play();
        // Returning the promise makes the caller wait until the old slide no longer has to lie
        // beneath the video.
        return stack.cutTo(null);
      });
      await real.page.waitForTimeout(300);
      await real.module.evaluate(({ plainCrossfade }, { stack }) => {
        const red = document.createElement('div');
        red.style.background = 'red';
        stack.prepareIncoming().append(red);
        return stack.crossfadeTo(plainCrossfade(null, { fadeInSec: 0.5, fadeOutSec: 0.5 }));
      }, stage);
      await real.page.waitForTimeout(100);
    });
    // The minimum of an empty list is Infinity and would pass the last check, so enough frames
    // must have been seen first.
    expect(colours.length).toBeGreaterThan(10);
    expect(colours.some(([red, green]) => red < 10 && green > 200)).toBe(true);
    // Red and lime each give a sum of about 255, and so does an even mix of 128 and 127. Black
    // gives 0, so a dark frame pulls the minimum down.
    expect(Math.min(...colours.map(([red, green]) => red + green))).toBeGreaterThan(200);
  });

  it('never turns black at a cut to a video, though the page stands still in that moment', async () => {
    const browser = await real.page.context().browser()?.newBrowserCDPSession();
    const { processInfo = [] } = (await browser?.send('SystemInfo.getProcessInfo')) ?? {};
    const pages = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id);
    // Stops or resumes whole renderer processes, so that not even their compositing goes on, which
    // a busy loop in the page would not ensure.
    const signal = (name: NodeJS.Signals) => pages.forEach((id) => void process.kill(id, name));
    await real.page.evaluate(() => document.body.replaceChildren());
    const stage = await real.module.evaluateHandle(({ buildStack }) => {
      const { stack } = buildStack();
      const cutTo = (...shown: Element[]) => {
        stack.prepareIncoming().append(...shown);
        return stack.cutTo(null);
      };
      return {
        async cutToRed() {
          const red = document.createElement('div');
          red.style.background = 'red';
          await cutTo(red);
        },
        async haveReady() {
          const video = document.createElement('video');
          video.src = '/lime.mp4';
          stack.preload(video);
          await new Promise((resolve) => video.addEventListener('canplaythrough', resolve));
          return () => cutTo(video);
        },
      };
    });
    const colours = await presentedColours(real.page, middle, async () => {
      for (let cut = 0; cut < 10; cut += 1) {
        await stage.evaluate(({ cutToRed }) => cutToRed());
        const ready = await stage.evaluateHandle(({ haveReady }) => haveReady());
        await real.page.waitForTimeout(50);
        // Left pending on purpose, as the stop has to fall into the middle of the cut.
        const shown = ready.evaluate((show) => show());
        // Waits 3, 6 and 9 ms in turn, so that the stop meets the cut at different moments.
        await pause(3 + (cut % 3) * 3);
        signal('SIGSTOP');
        // Longer than the 50 ms for which the old slide stays beneath. The processes must be
        // resumed before `shown` is awaited, since it cannot settle while they stand still.
        await pause(110);
        signal('SIGCONT');
        await shown;
      }
    });
    expect(colours.some(([, green]) => green > 200)).toBe(true);
    // Frames before the first red one still show the emptied page and say nothing about a cut.
    const first = colours.findIndex(([red]) => red > 200);
    expect(Math.min(...colours.slice(first).map(([red, green]) => red + green))).toBeGreaterThan(200);
  });

  it.each([
    [1, 2],
    [2, 1],
  ])(
    'shows no jump at the landing where the arriving slide is empty (%d s in, %d s out)',
    async (fadeInSec, fadeOutSec) => {
      await real.page.evaluate(() => document.body.replaceChildren());
      const frames = await real.module.evaluateHandle(
        ({ buildStack, createManualFrames, plainCrossfade }, fades) => {
          const frames = createManualFrames();
          const { stack } = buildStack(frames.eachFrame);
          const red = document.createElement('div');
          red.style.background = 'red';
          stack.outgoingSlot.append(red);
          stack.prepareIncoming();
          void stack.crossfadeTo(plainCrossfade(null, fades));
          frames.advance(1000);
          return frames;
        },
        { fadeInSec, fadeOutSec },
      );
      // Gives undefined when no frame was presented in the 50 ms; the polls below then simply ask
      // again.
      const red = async () => {
        const [colour] = await presentedColours(real.page, middle, () => real.page.waitForTimeout(50));
        return colour?.[0];
      };
      // Both pairs last 2 s, so 1 s is halfway and half of 255 remains. A precision of -1 allows a
      // difference of less than 5.
      await expect.poll(red).toBeCloseTo(128, -1);
      // At 1.98 s about 1 % of the red is left, some 3 of 255. More than that would vanish in one
      // visible step at the landing.
      await frames.evaluate((frames) => frames.advance(980));
      await expect.poll(red).toBeLessThan(10);
      await frames.evaluate((frames) => frames.advance(20));
      await expect.poll(red).toBe(0);
    },
  );

  // The stage is the largest 16:9 box in the host: a width of 1000 gives 1000 × 9 / 16 = 562.5,
  // while a height of 500 limits the width to 500 × 16 / 9 = 888.89.
  it.each([
    [1000, 1000, 1000, 562.5],
    [2000, 500, 888.89, 500],
    [300, 900, 300, 168.75],
  ])('fits a host of %d × %d', async (width, height, stageWidth, stageHeight) => {
    const seen = await real.module.evaluate(
      ({ buildStack }, { width, height }) => {
        // Carries the stage's class names without being part of a stage; it must stay `static`, so
        // the styles may not reach it.
        const namesake = document.createElement('div');
        namesake.className = 'qx-stage qx-slot';
        document.body.append(namesake);
        const { host, stack } = buildStack();
        // A second stack must not add a second style sheet, and disposing of it must not take away
        // the one still in use.
        buildStack().stack.dispose();
        host.style.width = `${width}px`;
        host.style.height = `${height}px`;
        const outer = host.getBoundingClientRect();
        const box = stack.stageElement.getBoundingClientRect();
        return {
          size: [box.width, box.height],
          bands: [box.left - outer.left - (outer.right - box.right), box.top - outer.top - (outer.bottom - box.bottom)],
          sheets: document.querySelectorAll('#qx-engine-stage-style').length,
          namesake: getComputedStyle(namesake).position,
        };
      },
      { width, height },
    );
    expect(seen.size[0]).toBeCloseTo(stageWidth, 1);
    expect(seen.size[1]).toBeCloseTo(stageHeight, 1);
    // Each difference is one band less the opposite one, so zero means centred: 218.75 above and
    // below in the square host.
    for (const difference of seen.bands) expect(Math.abs(difference)).toBeLessThan(0.1);
    expect([seen.sheets, seen.namesake]).toEqual([1, 'static']);
  });
});
