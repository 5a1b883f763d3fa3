/*
 * Opens real output engines in a browser page and checks which of them report on their click.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openRealPage, type RealPage } from '../testing/real-page';

let real: RealPage<typeof import('./testing/output-engine')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/output-engine.ts', import.meta.url));
});
afterAll(() => real.close());

it('tells of its click once the device is known, and nothing when it has gone by then', async () => {
  const told = await real.module.evaluate(async ({ openOutputEngine, wait }) => {
    const gone: boolean[] = [];
    const stays: boolean[] = [];
    // Disposed in the same turn as it is opened, before a device can be reported to it.
    openOutputEngine(({ plays }) => gone.push(plays)).dispose();
    const { whenRouted } = openOutputEngine(({ plays }) => stays.push(plays));
    await whenRouted;
    // Leaves time for a late report, without which an empty `gone` would prove little.
    await wait(100);
    return { gone, stays };
  });
  expect(told).toEqual({ gone: [], stays: [false] });
});
