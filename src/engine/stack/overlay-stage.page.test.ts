/*
 * Runs the overlay in a real page, where computed opacity, label animations and the gain's value
 * can be read while they change. One page serves all the tests, but each builds an overlay and
 * passes plain values back to be compared outside the page. Where sound is judged, a file of
 * constant samples plays through the gain that the overlay ramps, so a recorded sample is 0.4
 * times the gain of that moment, and a click shows up as a large step between neighbouring
 * samples.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { makeSteadySound } from '../testing/media-fixtures';
import { openRealPage, type RealPage } from '../testing/real-page';

let real: RealPage<typeof import('./testing/stage')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/stage.ts', import.meta.url));
  // The page has to be open first, as the file goes into its folder, from where `playSteadySound`
  // loads it. Ten seconds outlast a test's waits, so the file doesn't run out in the middle of a
  // recording.
  await makeSteadySound(join(real.folder, 'steady.wav'), { value: 0.4, seconds: 10 });
});
afterAll(() => real.close());

it('fades picture and sound to nothing, on from a fade already running, and ends the session without a click', async () => {
  const seen = await real.module.evaluate(async ({ buildOverlay, playSteadySound, recordSound, summarise, wait }) => {
    const context = new AudioContext();
    const pauseFadeGain = new GainNode(context);
    const { overlay, stack, log, black } = buildOverlay({ context, pauseFadeGain });
    const { element } = await playSteadySound(context, stack.outgoingSlot, pauseFadeGain);
    // A level set long ago: a ramp that counted from then would begin with a jump.
    pauseFadeGain.gain.value = 1;
    await wait(300);

    const recording = await recordSound(pauseFadeGain);
    overlay.pauseFade(1);
    await wait(500);
    const halfway = black();
    // Starts from the opacity computed at this moment, about 0.5, and not from 0. The second fade
    // lasts 0.25 seconds, so it is over within the 400 ms below.
    overlay.pauseFade(0.25);
    const carriedOn = black();
    await wait(400);
    // Sends the gain back to 1 only after 0.1 seconds, so the player has to be paused within that
    // time. If it still sounded, the recording would leap from 0 to 0.4.
    overlay.endSession();
    element.pause();
    const ended = black();
    await wait(300);
    const sound = summarise(await recording.stop());
    const restored = pauseFadeGain.gain.value;
    overlay.cancelPauseFade();
    return { halfway, carriedOn, ended, next: black(), sound, restored, lines: log.lines };
  });
  // Half of a one-second fade should give about 0.5; the wide bounds allow for timers that come
  // late.
  expect(seen.halfway).toBeGreaterThan(0.4);
  expect(seen.halfway).toBeLessThan(0.95);
  expect(seen.carriedOn).toBeCloseTo(seen.halfway, 1);
  // The black outlasts the end of the session and goes with `cancelPauseFade`, while the gain is
  // back at 1 before that call.
  expect([seen.ended, seen.next, seen.restored]).toEqual([1, 0, 1]);
  expect(seen.sound).toMatchObject({ highest: expect.closeTo(0.4, 3), last: 0 });
  // The audio thread may be a few milliseconds ahead of the page when a ramp begins.
  expect(seen.sound.step).toBeLessThan(0.02);
  expect(seen.lines).toEqual([
    { level: 'event', name: 'engine.pause-fade.start', payload: { seconds: 1, elements: 1 } },
    { level: 'event', name: 'engine.pause-fade.start', payload: { seconds: 0.25, elements: 1 } },
  ]);
});

it('brings the sound back without a click from the middle of a fade', async () => {
  const sound = await real.module.evaluate(async ({ buildOverlay, playSteadySound, recordSound, summarise, wait }) => {
    const context = new AudioContext();
    const pauseFadeGain = new GainNode(context);
    const { overlay, stack } = buildOverlay({ context, pauseFadeGain });
    await playSteadySound(context, stack.outgoingSlot, pauseFadeGain);
    const recording = await recordSound(pauseFadeGain);
    overlay.pauseFade(1);
    await wait(500);
    overlay.cancelPauseFade();
    await wait(200);
    return summarise(await recording.stop());
  });
  // The last sample shows that the way back to full was finished within the 200 ms. The limit on
  // the step is a twentieth of the full 0.4, which a bare jump from the middle of the fade would
  // exceed.
  expect(sound.last).toBeCloseTo(0.4, 3);
  expect(sound.step).toBeLessThan(0.02);
});

it('is black and silent at once when the fade has no length, and back at once for the next slide', async () => {
  const seen = await real.module.evaluate(async ({ buildOverlay, wait }) => {
    const context = new AudioContext();
    const pauseFadeGain = new GainNode(context);
    // No player feeds this gain, so the test itself leads it to the device, as `playSteadySound`
    // does elsewhere.
    pauseFadeGain.connect(context.destination);
    const { overlay, black } = buildOverlay({ context, pauseFadeGain });
    const look = async () => {
      await wait(100);
      return [black(), pauseFadeGain.gain.value];
    };
    await wait(200);
    overlay.pauseFade(0);
    const faded = await look();
    // The session fades out once more when it ends on black.
    overlay.pauseFade(0.5);
    // Read right after the new fade has begun: one that started from 0 would let the slide flash
    // up here.
    faded.push(black());
    overlay.cancelPauseFade();
    const back = await look();
    overlay.pauseFade(4);
    await wait(200);
    overlay.cancelPauseFade();
    return [faded, back, await look()];
  });
  expect(seen).toEqual([
    [1, 0, 1],
    [0, 1],
    [0, 1],
  ]);
});

it('shows the licence number for four seconds, once at a time', async () => {
  const seen = await real.module.evaluate(async ({ buildOverlay }) => {
    const frame = () => new Promise(requestAnimationFrame);
    const { overlay, stack } = buildOverlay();
    const labels = () => [...stack.stageElement.querySelectorAll('.qx-ccli')];
    overlay.showCcli('CCLI # 1');
    // Follows in the same turn, so the first number has to make way without having had a frame.
    overlay.showCcli('CCLI # 2');
    await frame();
    await frame();
    const [label] = labels();
    const [showing] = label?.getAnimations() ?? [];
    if (!label || !showing) throw new Error('no label is up');
    const { left, fontSize } = getComputedStyle(label);
    // Moves the label's own animation to chosen times instead of waiting four seconds. Rounding
    // leaves just the side of one half that the opacity is on: hidden at 0, shown at 300 and 2999,
    // nearly gone at 3999.
    const opacities = [0, 300, 2999, 3999].map((at) => {
      showing.currentTime = at;
      return Math.round(Number(getComputedStyle(label).opacity));
    });
    const texts = labels().map(({ textContent }) => textContent);
    showing.currentTime = 4000;
    await showing.finished;
    await frame();
    await frame();
    const afterwards = labels().length;

    overlay.showCcli('CCLI # 3');
    // Null takes away the number shown just before, and the count is read without waiting for a
    // frame.
    overlay.showCcli(null);
    const without = labels().length;
    const mirror = buildOverlay({ ccli: false });
    mirror.overlay.showCcli('CCLI # 4');
    return { left, fontSize, opacities, texts, afterwards, without, mirrored: mirror.stack.stageElement.textContent };
  });
  expect(seen).toEqual({
    left: '77px',
    fontSize: '10px',
    opacities: [0, 1, 1, 0],
    texts: ['CCLI # 2'],
    afterwards: 0,
    without: 0,
    mirrored: '',
  });
});
