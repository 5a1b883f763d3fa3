/*
 * Plays through a window's outputs in a real page and records what arrives at an eight-channel
 * device of a sound server. The tests share one server and one page, but each makes a context of
 * its own in that page. A recording runs from `recordOutputs` until the function it answers is
 * called, so it begins before the change that it should hold.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openRealPage, type RealPage } from '../testing/real-page';
import { recordOutputs } from '../testing/record-outputs';
import { type SoundServer, startSoundServer } from '../testing/sound-server';

let server: SoundServer;
let real: RealPage<typeof import('./testing/outputs-page')>;

beforeAll(async () => {
  server = await startSoundServer();
  // The order that `CHANNEL_OF_OUTPUT` leads to: front, rear, side, then the low effects and the
  // centre. With another one, the levels would be recorded at the wrong outputs.
  const channels = 'front-left,front-right,rear-left,rear-right,side-left,side-right,lfe,front-center';
  await server.plugIn(
    'sink_name=desk',
    'channels=8',
    `channel_map=${channels}`,
    'sink_properties=device.description=Desk',
  );
  real = await openRealPage(new URL('./testing/outputs-page.ts', import.meta.url), server);
  // A page is told the names of devices only then, as the application's are.
  await real.page.context().grantPermissions(['microphone']);
});
afterAll(async () => {
  await real.close();
  await server.close();
});

async function heardFor(ms: number): Promise<readonly Float32Array[]> {
  const stop = await recordOutputs(server.env, 'desk');
  await pause(ms);
  return stop();
}

/** What each output plays near the end. */
const lastLevels = (outputs: readonly Float32Array[]) => outputs.map((samples) => samples.at(-2400) ?? Number.NaN);

it('reaches eight outputs one by one, and changes its way to them, back and ends without a click', async () => {
  const sounding = await real.module.evaluateHandle(({ soundOnAll }) => soundOnAll('Desk'));
  // The first sound of a browser begins up to a second after it was asked for.
  await expect.poll(async () => lastLevels(await heardFor(200))[0], { timeout: 10_000 }).toBeGreaterThan(0.05);
  const wider = await recordOutputs(server.env, 'desk');
  await pause(300);
  const isOpen = await sounding.evaluate(({ outputs }) => {
    outputs.open(8);
    return outputs.whenOpen();
  });
  expect(isOpen).toBe(true);
  await pause(1000);
  const wide = await wider();
  // Output n was given n / 10, so swapped channels differ by at least 0.1, far more than the 0.005
  // that `closeTo` allows with two digits.
  expect(lastLevels(wide)).toEqual([1, 2, 3, 4, 5, 6, 7, 8].map((level) => expect.closeTo(level / 10, 2)));

  const narrower = await recordOutputs(server.env, 'desk');
  await pause(300);
  await sounding.evaluate(({ outputs }) => outputs.open(2));
  await pause(1000);
  const narrow = await narrower();
  expect(lastLevels(narrow).slice(0, 2)).toEqual([expect.closeTo(0.1, 2), expect.closeTo(0.2, 2)]);

  await sounding.evaluate(({ outputs }) => {
    outputs.open(8);
    return outputs.whenOpen();
  });
  await pause(500);
  const ending = await recordOutputs(server.env, 'desk');
  await pause(300);
  await sounding.evaluate(({ outputs }) => outputs.close());
  await pause(1000);
  const ended = await ending();
  // A first sample other than 0 proves that the recording began while there was sound; the 0 near
  // its end, that closing silenced it.
  expect(ended.map((samples) => [samples[0] !== 0, samples.at(-2400)])).toEqual(ended.map(() => [true, 0]));
  for (const samples of [...wide, ...narrow, ...ended]) {
    // From each sample to the next. The quietest output stands at 0.1, so even its hard cut would
    // be five times the limit of 0.02.
    const steps = samples.subarray(1).map((sample, at) => Math.abs(sample - (samples[at] ?? 0)));
    expect(steps.reduce((most, step) => Math.max(most, step), 0)).toBeLessThan(0.02);
  }
});

it('tries one far output alone', async () => {
  const stop = await recordOutputs(server.env, 'desk');
  const tried = await real.module.evaluateHandle(({ tryOutput }) => tryOutput('Desk', 7));
  expect(await tried.evaluate(({ answer }) => answer)).toBe('played');
  await pause(1500);
  await tried.evaluate(({ close }) => close());
  const loudest = (await stop()).map((samples) => samples.reduce((most, one) => Math.max(most, Math.abs(one)), 0));
  // Outputs are counted from 1: number 7 is the entry at index 6.
  expect(loudest.map((level) => level > 0.01)).toEqual([false, false, false, false, false, false, true, false]);
});

it('stays on the first two when the system has no way to the others', async () => {
  const heard = await real.module.evaluate(async ({ soundOnAll }) => {
    const { outputs, lost } = await soundOnAll('Nowhere');
    outputs.open(8);
    const isOpen = await outputs.whenOpen();
    return { isOpen, opened: outputs.opened, lost: lost.length };
  });
  // No device has that name, so `openWideWay` throws; `goWide` then answers false, calls `onLost`
  // and lets `opened` fall back to the graph's own 2.
  expect(heard).toEqual({ isOpen: false, opened: 2, lost: 1 });
});
