/*
 * Plays a different steady level on each of eight outputs in a real page, and records what arrives
 * at a sound server's device. One test widens the outputs from two to eight and back, the other
 * asks for a device that the server doesn't have. Both share one server and one page, set up once.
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
  // The page goes first, as it plays to the server.
  await real.close();
  await server.close();
});

/** What each output plays in the middle of its last half second. */
const lastLevels = (outputs: readonly Float32Array[]) => outputs.map((samples) => samples.at(-12_000) ?? Number.NaN);

it('reaches eight outputs one by one, and changes its way to them and back without a click', async () => {
  const sounding = await real.module.evaluateHandle(({ soundOnAll }) => soundOnAll('Desk'));
  await pause(1000);
  // Recording begins before the switch, so that the switch itself lies within the samples checked
  // for clicks below.
  const wider = await recordOutputs(server.env, 'desk');
  await pause(300);
  const isOpen = await sounding.evaluate(({ outputs }) => {
    outputs.open(8);
    return outputs.whenOpen();
  });
  expect(isOpen).toBe(true);
  await pause(1000);
  const wide = await wider();
  // The third output, for example, carries 0.3; a level that landed on another output would miss
  // by at least 0.1, far beyond the tolerance.
  expect(lastLevels(wide)).toEqual([1, 2, 3, 4, 5, 6, 7, 8].map((level) => expect.closeTo(level / 10, 2)));

  const narrower = await recordOutputs(server.env, 'desk');
  await pause(300);
  await sounding.evaluate(({ outputs }) => outputs.open(2));
  await pause(1000);
  const narrow = await narrower();
  expect(lastLevels(narrow).slice(0, 2)).toEqual([expect.closeTo(0.1, 2), expect.closeTo(0.2, 2)]);
  for (const samples of [...wide, ...narrow]) {
    // The subarray starts one sample later, so the same index in samples is the sample before. A
    // jump from 0.1 to 0.3 gives a step of 0.2 and fails the limit of 0.02.
    const steps = samples.subarray(1).map((sample, at) => Math.abs(sample - (samples[at] ?? 0)));
    expect(steps.reduce((most, step) => Math.max(most, step), 0)).toBeLessThan(0.02);
  }
});

it('stays on the first two when the system has no way to the others', async () => {
  const heard = await real.module.evaluate(async ({ soundOnAll }) => {
    const { outputs, lost } = await soundOnAll('Nowhere');
    outputs.open(8);
    const isOpen = await outputs.whenOpen();
    return { isOpen, opened: outputs.opened, lost: lost.length };
  });
  // A failed opening resolves to false instead of rejecting, leaves two outputs open and is told
  // once.
  expect(heard).toEqual({ isOpen: false, opened: 2, lost: 1 });
});
