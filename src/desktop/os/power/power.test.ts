/*
 * Checks the verdict on battery or mains from plain facts, then the events that createPower sends.
 * For the events, a temporary folder plays the kernel's supplies, and a map keeps the listeners
 * handed to the bus. A signal carries no state that is used: it prompts a new reading of the
 * files, so the file must change before the listener is called.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Bus } from '../d-bus/bus';
import { createPower, isOnBattery } from './power';

const supply = (facts: Partial<Parameters<typeof isOnBattery>[0][number]>) => ({
  type: 'Battery',
  online: '',
  status: '',
  scope: '',
  ...facts,
});
const mains = (online: string) => supply({ type: 'Mains', online });

test.each([
  ['a desktop computer', [], false],
  ['a laptop on its battery', [mains('0'), supply({ status: 'Discharging' })], true],
  ['a laptop on mains', [mains('1'), supply({ status: 'Charging' })], false],
  [
    'a laptop whose charger is too weak',
    [supply({ type: 'USB', online: '1' }), supply({ status: 'Discharging' })],
    false,
  ],
  ['a mouse with a battery', [supply({ scope: 'Device', status: 'Discharging' })], false],
])('%s: on battery %s', (_what, supplies, answer) => {
  // A supply other than a battery that is online settles it first, so the weak USB charger gives
  // false although the battery is discharging.
  expect(isOnBattery(supplies)).toBe(answer);
});

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'power-'));
  mkdirSync(join(folder, 'BAT0'));
  writeFileSync(join(folder, 'BAT0/type'), 'Battery\n');
});
afterEach(() => rmSync(folder, { recursive: true }));

test('tells each change once, and when the computer sleeps', async () => {
  const signals = new Map<string, (values: readonly unknown[]) => void>();
  // Listeners are kept by member name alone, which is enough because the two signals that are
  // asked for have different ones.
  const bus: Partial<Bus> = { onSignal: async ({ member }, listener) => void signals.set(member, listener) };
  const setStatus = (status: string) => {
    writeFileSync(join(folder, 'BAT0/status'), `${status}\n`);
    signals.get('PropertiesChanged')?.(['org.freedesktop.UPower.Device', [], []]);
  };
  const power = createPower({
    suppliesFolder: folder,
    zonesFolder: folder,
    systemBus: async () => bus as Bus,
    keepAwake: [],
    report: (error) => expect.fail(String(error)),
  });
  const heard: string[] = [];
  // The first `on` starts the listening and the others share it; a second start would subscribe to
  // the bus again.
  for (const name of ['battery', 'mains', 'suspend', 'resume'] as const) power.on(name, () => heard.push(name));
  // Subscribing takes several awaited steps. They must be over before the first signal, or the map
  // would still be empty and the optional call would do nothing.
  await new Promise(setImmediate);

  setStatus('Discharging');
  // The same status again gives the same verdict, so `battery` is heard once.
  setStatus('Discharging');
  expect(power.onBattery()).toBe(true);
  setStatus('Charging');
  signals.get('PrepareForSleep')?.([true]);
  signals.get('PrepareForSleep')?.([false]);
  expect(heard).toEqual(['battery', 'mains', 'suspend', 'resume']);
});
