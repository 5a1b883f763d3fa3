import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as pause } from 'node:timers/promises';

/** How long this process stands still at most while the work is done. */
export async function longestStandstillMs(during: () => Promise<unknown>): Promise<number> {
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  // It measures from one tick to the next: there has to be one before the work, and one after it.
  await pause(20);
  await during();
  await pause(20);
  delay.disable();
  return delay.max / 1e6;
}
