/*
 * Tests the layer in two ways. With frames advanced by hand and a player that merely notes what it
 * is asked, the order of calls and the opacity at a given millisecond are exact; with real frames
 * and a real bed, the recorded samples are judged instead. In the notes, `A out 2 1` is a fade-out
 * of 2 seconds after a delay of 1. Entering a new group gives `A built` and `A out 0 0`, since it
 * is mounted silent, and `A in` follows once the layer is told to show it.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { makeSteadySound } from '../testing/media-fixtures';
import { openRealPage, type RealPage } from '../testing/real-page';

let real: RealPage<typeof import('./testing/stage')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/stage.ts', import.meta.url));
  // One constant value, so that a dip, a restart or a click in the bed can be told from the
  // samples alone.
  await makeSteadySound(join(real.folder, 'steady.wav'), { value: 0.4, seconds: 20 });
});
afterAll(() => real.close());

it('keeps one background for a group, and lets it go with the crossfade that leaves', async () => {
  const seen = await real.module.evaluate(async ({ buildLayer }) => {
    const { layer, frames, mount, said, asked, enter } = buildLayer();
    const opacity = () =>
      mount.firstElementChild instanceof HTMLElement ? mount.firstElementChild.style.opacity : null;
    enter('A');
    layer.arrive(2);
    frames.advance(1000);
    const rising = opacity();
    frames.advance(1000);

    // Not awaited yet: the promise settles when the group is gone or called back, and the call
    // back is the next line. Awaiting it here would hang, as no frame comes by itself.
    const calledBack = layer.exitGroup(2);
    enter('A');
    await calledBack;
    const wasLeaving = layer.isLeaving;

    const gone = layer.exitGroup(3);
    // The fade ends 3000 ms from here, 1 second of delay and 2 of fading. The frames below add up
    // to 2000, 2900 and 3000, so the group is still mounted at 2900 and torn down by the last one.
    layer.leave({ seconds: 2, delaySeconds: 1, holdPicture: true });
    frames.advance(2000);
    const held = opacity();
    layer.hidePicture();
    frames.advance(900);
    const hidden = opacity();
    frames.advance(100);
    await gone;
    return { rising, wasLeaving, held, hidden, left: mount.childElementCount, asked, said: said() };
  });
  // Between `A in 2` and `A out 2 1` nothing is asked: calling back an exit whose fade never began
  // leaves the player alone.
  expect(seen).toEqual({
    rising: '0.5',
    wasLeaving: false,
    held: '1',
    hidden: '0',
    left: 0,
    asked: ['A built', 'A out 0 0', 'A in 2', 'A out 2 1', 'A stop', 'A teardown'],
    said: ['mounted A', 'exit-called-back A', 'torn-down A group exit fade complete'],
  });
});

it('is neither seen nor heard before its slide comes, and then at once at a cut', async () => {
  const seen = await real.module.evaluate(({ buildLayer }) => {
    const { layer, frames, mount, asked, enter } = buildLayer();
    const opacity = () => mount.querySelector<HTMLElement>('.qx-layer')?.style.opacity;
    enter('A');
    frames.advance(500);
    // `splice` empties the notes as it reads them, so `after` holds just what `settle` asks for.
    const before = [Number(opacity()) < 0.01, ...asked.splice(0)];
    // The layer is still silent, so its picture is set to full without a frame, while the sound
    // takes 0.05 seconds.
    layer.settle();
    return { before, after: [opacity(), ...asked] };
  });
  expect(seen).toEqual({ before: [true, 'A built', 'A out 0 0'], after: ['1', 'A in 0.05'] });
});

// Each row starts from the same swap: B is up and at full, A is parked and half faded. The notes
// begin after that, and `onScreen` names the group that is up, not one that is parked.
it.each<[what: string, act: string, asked: string[], onScreen: string]>([
  ['drops the old group at the landing', 'land', ['A stop', 'A teardown'], 'B'],
  ['brings the old group back when the swap is cancelled', 'cancel', ['B stop', 'B teardown', 'A in 0.05'], 'A'],
  ['goes back to the old group without building it anew', 'return', ['A in 0.05'], 'A'],
  ['gives up the first of three groups', 'third', ['A stop', 'A teardown', 'C built', 'C out 0 0', 'C in 0.05'], 'C'],
  [
    'keeps the old group, though the one after it is gone and a third comes',
    'replace',
    ['B stop', 'B teardown', 'C built', 'C out 0 0', 'C stop', 'C teardown', 'A in 0.05'],
    'A',
  ],
  ['drops both groups at a cut', 'cut', ['A stop', 'A teardown', 'B stop', 'B teardown'], ''],
])('%s', async (_, act, expected, onScreen) => {
  const seen = await real.module.evaluate(({ buildLayer }, act) => {
    const { layer, frames, asked, enter } = buildLayer();
    enter('A');
    layer.settle();
    enter('B');
    layer.fadeParked({ seconds: 2, delaySeconds: 0, holdPicture: false });
    layer.arrive(1);
    frames.advance(1000);
    // Clears the notes of the set-up in place; the players keep writing to this same array.
    asked.splice(0);
    if (act === 'land') layer.dropParked('group swap complete');
    if (act === 'cancel') layer.restoreParked();
    if (act === 'return') {
      // A is taken back from parking, so its factory isn't called. B is parked in its stead and
      // isn't torn down, which is why the row lists no `B stop`.
      enter('A');
      layer.settle();
    }
    if (act === 'third') {
      enter('C');
      layer.settle();
    }
    if (act === 'replace') {
      // Leaves no group up while A stays parked. C then has nothing to park, so A isn't dropped as
      // it is in the row with three groups, and can still be restored.
      layer.teardown('group exit fade complete');
      enter('C');
      layer.restoreParked();
    }
    // With 0 the method awaits nothing, so both groups are gone before the frame below.
    if (act === 'cut') void layer.exitGroup(0);
    // Just the 0.05 seconds that a settling fade takes. After it the layer is at rest, and a
    // further `settle` must ask for nothing.
    frames.advance(50);
    const calls = asked.length;
    layer.settle();
    return {
      asked,
      rests: asked.length === calls,
      onScreen: ['A', 'B', 'C'].filter((group) => layer.isMounted(group)).join(),
    };
  }, act);
  expect(seen).toEqual({ asked: expected, rests: true, onScreen });
});

it('calls back a fade that still waits out its delay', async () => {
  const asked = await real.module.evaluate(({ buildLayer }) => {
    const { layer, frames, asked, enter } = buildLayer();
    enter('A');
    layer.setFade(1);
    asked.splice(0);
    // After 1000 ms the bed is still at full, yet a fade is pending. `settle` has to replace it,
    // or the bed would fall silent once the 8 seconds are over.
    layer.leave({ seconds: 2, delaySeconds: 8, holdPicture: false });
    frames.advance(1000);
    layer.settle();
    return asked;
  });
  expect(asked).toEqual(['A out 2 8', 'A in 0.05']);
});

it('brings its bed in from silence, without a click where the fade is cut short', async () => {
  const { lowest, last, step } = await real.module.evaluate(async (stage) => {
    const { fadeTo, recordSound, summarise } = stage;
    const layer = stage.createPersistentLayer({
      ...stage.buildStack(),
      mount: document.body,
      eachFrame: stage.createEachFrame(window),
    });
    const context = new AudioContext();
    const master = new GainNode(context);
    await stage.playSteadySound(context, document.body, master);
    // Mounting calls `fadeOut` with 0 seconds, which silences the bed before the recording starts.
    layer.enterGroup('songs', () => ({
      fadeIn: (seconds) => fadeTo(context, master.gain, 1, seconds),
      fadeOut: (seconds, delaySec) => fadeTo(context, master.gain, 0, seconds, delaySec),
      stop: () => undefined,
      teardown: () => undefined,
    }));
    // What sounds before its group is entered is none of the layer's.
    const arriving = await recordSound(master);
    layer.arrive(2);
    await stage.wait(500);
    // Comes a quarter of the way into the two-second fade. The rest up to 0.4 has to be ramped, as
    // a bare jump would break the limit on the step.
    layer.setFade(1);
    await stage.wait(200);
    return summarise(await arriving.stop());
  });
  expect([lowest, last]).toEqual([expect.closeTo(0, 2), expect.closeTo(0.4, 3)]);
  expect(step).toBeLessThan(0.02);
});

it('plays its bed on across seams, and fades it while the page is busy', async () => {
  const { starts, steady, fading } = await real.module.evaluate(async (stage) => {
    const { fadeTo, recordSound, summarise } = stage;
    const { stack, log } = stage.buildStack();
    const eachFrame = stage.createEachFrame(window);
    const layer = stage.createPersistentLayer({ mount: stack.stageElement, eachFrame, log });
    const context = new AudioContext();
    const master = new GainNode(context);
    let starts = 0;
    const enter = () =>
      layer.enterGroup('songs', (mount) => {
        // Counts how often the factory runs. `enter` is called three times in all, and the two
        // calls at the seams have to find the group up.
        starts += 1;
        void stage.playSteadySound(context, mount, master);
        return {
          fadeIn: (seconds) => fadeTo(context, master.gain, 1, seconds),
          fadeOut: (seconds, delaySec) => fadeTo(context, master.gain, 0, seconds, delaySec),
          stop: () => undefined,
          teardown: () => undefined,
        };
      });
    enter();
    layer.settle();
    await stage.wait(500);

    const seams = await recordSound(master);
    for (const text of ['second', 'third']) {
      stack.prepareIncoming().append(text);
      enter();
      await stack.crossfadeTo(stage.plainCrossfade(null, { fadeInSec: 0.2, fadeOutSec: 0.2 }));
      layer.setFade(1);
    }
    const steady = summarise(await seams.stop());

    const leaving = await recordSound(master);
    const gone = layer.exitGroup(1);
    layer.leave({ seconds: 1, delaySeconds: 0, holdPicture: false });
    await stage.wait(100);
    // Blocks the page from about 0.1 to 0.6 seconds into the fade. A gain set frame by frame would
    // stand still and then drop by some 0.2 at once, ten times the limit below; a ramp on the
    // audio thread goes on.
    const busyUntil = performance.now() + 500;
    while (performance.now() < busyUntil);
    // The player's `stop` and `teardown` do nothing here, so the near silence at the end of the
    // recording is the work of the fade alone.
    await gone;
    return { starts, steady, fading: summarise(await leaving.stop()) };
  });
  expect(starts).toBe(1);
  // Lowest and highest are both 0.4: the bed neither dips nor swells across the two seams.
  expect([steady.lowest, steady.highest]).toEqual([expect.closeTo(0.4, 3), expect.closeTo(0.4, 3)]);
  expect(fading.highest).toBeCloseTo(0.4, 3);
  expect(fading.last).toBeLessThan(0.01);
  expect(fading.step).toBeLessThan(0.02);
});
